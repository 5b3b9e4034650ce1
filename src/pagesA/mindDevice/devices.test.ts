/*
 * Runs the pages for doors, locks and meters in a simulated app with a service behind it. Each
 * test opens a page, taps and types by the visible text, and then checks the screen, the toast or
 * the request that was sent last to an API function. An answer set for an API function replaces
 * that of the service until the same call without an answer lifts it. Some tests prepare data
 * through the API or the phone storage first, so the order of these steps matters. Dates in the
 * assertions assume that the app starts on 2026-12-22 at about 09:00.
 */
import { expect, test } from 'vitest'
import { accessApplyApi } from '@/api/accessApplyApi'
import { appApi } from '@/api/appApi'
import { deviceApi } from '@/api/deviceApi'
import { leaseApi } from '@/api/leaseApi'
import { loginApi } from '@/api/loginApi'
import { mobileApi } from '@/api/mobileApi'
import { workOvertimeApi } from '@/api/workOvertimeApi'
import { phoneStorage } from '@/platform/storage'
import type { LoginAnswer } from '@/records/account'
import { surfaces } from '@/shell/feedback'
import { relaunch, topPage } from '@/shell/stack'
import { sampleLogins, samplePassword } from '../../../service/kernel/sample'
import { openApp } from '../../../tests/app'
import { signLease } from '../../../tests/lease'

test('a device can be found, opened, changed and deleted from the overview', async () => {
  const app = await openApp('pagesA/mindDevice/index')
  expect(app.request(appApi.configAllList)).toMatchObject({ fkCompanyName: '公司', fkHousingName: '房源', status: '1' })
  // The line break at the end submits the search, and the total follows the filter: one device is
  // left.
  await app.type('请输入关键字搜索', '1210\n')
  expect(app.screen()).toContain('总设备数\n1\n')
  await app.tap('开门')
  expect(app.screen()).toMatch(/是否打开".*1210"/)
  await app.tap('确定')
  expect(app.request(appApi.entranceguardOpen)).toEqual({ sn: 'MJ20260301' })

  // The taps run one after another because each text appears only once the tap before it has been
  // handled.
  for (const text of ['1210门禁', '管理', '修改设备']) await app.tap(text)
  expect(app.title).toBe('智能设备-修改')
  await app.type('设备名称', '1210新门禁')
  for (const text of ['保 存', '确定']) await app.tap(text)
  expect(app.path).toBe('pagesA/mindDevice/index') // past the page that shows the old name
  // The device page is opened while its request fails, and the answer is restored only afterwards.
  // Deleting must still work from there, with the right number of cards in the warning.
  app.answer(deviceApi.deviceDetail, { code: 500, msg: '系统繁忙' })
  await app.tap('1210新门禁')
  app.answer(deviceApi.deviceDetail)
  for (const text of ['管理', '删除设备']) await app.tap(text)
  expect(app.screen()).toMatch(/3张门卡将失效，仍需使用的请重新添加。是否确认删除设备/)
  await app.tap('确定')
  // The search for 1210 still applies after the return, so the total drops from 1 to 0.
  expect([app.path, app.screen().includes('总设备数\n0\n')]).toEqual(['pagesA/mindDevice/index', true])
})

test('a door changed from the list of doors returns there, and a new device needs all its fields', async () => {
  const app = await openApp('pages/index/index')
  await app.open('/pagesA/mindDevice/doorIndex')
  // Saving without a change is enough here. The same form led back to the overview in the test
  // above, so the way back depends on where it was opened.
  for (const text of ['1210门禁', '保 存', '确定']) await app.tap(text)
  expect(app.path).toBe('pagesA/mindDevice/doorIndex')
  for (const text of ['新增', '门禁', '保 存']) await app.tap(text)
  expect(surfaces.toast?.text).toBe('请填写设备序列号')
})

test('a lock can be activated with its code, and then held open', async () => {
  const app = await openApp('pagesA/mindDevice/index')
  for (const text of ['103门锁', '管理', '获取激活密码']) await app.tap(text)
  // The code is shown only in the toast, so it has to be read before a later step replaces that
  // toast.
  const code = surfaces.toast!.text
  for (const text of ['管理', '微门禁激活']) await app.tap(text)
  await app.type('请输入5位数的激活码', code)
  await app.tap('确定')
  expect([code.length, surfaces.toast?.text]).toEqual([5, '设置成功'])
  for (const text of ['管理', '设置门锁常开', '确定', '管理']) await app.tap(text)
  // The last tap above opened the menu again, which must now offer the opposite action.
  expect(app.request(deviceApi.setnoncVtwo)).toEqual({ device_sn: 'MS20260302', type: 0 })
  expect(app.screen()).toContain('设置门锁常闭')
  await app.back()
  await app.back()
  for (const text of ['常开', '管理']) await app.tap(text)
  // The pattern [^]* also matches line breaks, so this checks that both texts appear, in this
  // order, anywhere on the screen.
  expect(app.screen()).toMatch(/在线常开[^]*设置门锁常闭/)
})

test('a tap on a count lists the devices that it counts', async () => {
  const app = await openApp('pagesA/mindDevice/index')
  await app.tap('离线设备数')
  expect(app.screen()).toMatch(/门 禁\(1\)[^]*储藏室门锁[^]*电表\(1\)[^]*备用电表/)
  await app.tap('预警设备')
  // All three devices with a warning are meters, so the tab for doors counts 0 and the one for
  // meters 3.
  expect(app.screen()).toMatch(/预警设备\s+3[^]*门 禁\(0\)[^]*电表\(3\)/)
  await app.tap('清空')
  expect(app.screen()).toContain('门 禁(6)')
  for (const text of ['楼盘', '东城国际广场', '房源']) await app.tap(text)
  // The id of the building is taken from the request for the list, so the test only demands that
  // the choice of rooms is limited to the same building.
  const { buildId } = app.request(appApi.configAllList)
  expect(app.request(leaseApi.getOptionListRentHousingByDevice)).toMatchObject({ fkBuildingId: buildId })
})

// Both kinds of meter send the same request, and only the wording differs between electricity and
// water.
test.each([
  ['101电表', 'DB20260300', '停电', '断闸'],
  ['101水表', 'SB20260300', '停水', '关阀'],
])('the switch of %s asks for confirmation before it cuts off the supply', async (name, device, without, off) => {
  const app = await openApp('pagesA/mindDevice/index')
  await app.tap(name)
  // The switch has no text to tap, so it is found by its role. A plain click does not wait for the
  // app, hence the call to settle.
  const touch = () => {
    document.querySelector<HTMLElement>('[role=switch]')!.click()
    return app.settle()
  }
  await touch()
  expect(app.screen()).toContain(`将${without}，是否确认${off}？`)
  await app.tap('取消')
  // Undefined means that no such request was sent: cancelling must leave the supply alone.
  expect(app.request(deviceApi.ammeterSwitch)).toBeUndefined()
  await touch()
  await app.tap('确定')
  expect(app.request(deviceApi.ammeterSwitch)).toEqual({ device, aswitch: 'OFF' })
  expect(surfaces.toast?.text).toBe(`已${off}`)
  // Switching on needs no confirmation, so the request follows from the touch alone.
  await touch()
  expect(app.request(deviceApi.ammeterSwitch).aswitch).toBe('ON')
})

test('without the platform of the maker, devices can be stored, but show no state', async () => {
  const app = await openApp('pages/index/index')
  const team = { fullName: '云山公寓', simpleName: '云山', registerDate: '2026-12-01', fkAreaName: '440106' }
  // The new team starts without the sample devices. It owns just the door and the meter stored
  // next, which gives the total of 2 below.
  await mobileApi.enterpriseAdd({ ...team, chargePeople: '林晓', mobile: sampleLogins.admin.phone })
  await appApi.entranceguardRegister({ sn: 'MJ1', name: '大门', money: '1', type: 1 })
  await deviceApi.ammeterInstall({ device: 'DB1', deviceName: '电表', money: '1' })
  await app.open('/pagesA/mindDevice/index')
  expect(app.screen()).toMatch(/总设备数\n2\n[^]*设备平台未接入/)
  for (const text of ['开门', '确定']) await app.tap(text)
  expect(surfaces.toast?.text).toBe('设备平台未接入')
  await app.tap('大门')
  expect(app.screen()).toContain('设备平台未接入')
  // The missing platform yields an empty list of records here, not an error.
  expect((await deviceApi.lockRecord({ sn: 'MJ1' })).data).toEqual([])
  for (const text of ['管理', '添加门卡', '提 交', '确定']) await app.tap(text)
  // The card is stored, but nothing reaches the door, so the user is told to repeat the step
  // there. The deletions below are announced in the same way.
  expect(surfaces.toast?.text).toBe('门卡已保存，请在设备上同样操作')
  await app.back()
  for (const text of ['管理', '门卡列表', '删除', '确定']) await app.tap(text)
  expect(surfaces.toast?.text).toBe('操作成功，请在设备上同样操作')
  await deviceApi.pwdaddVtwo({ device_sn: 'MJ1', pwd: '1001', start_time: '', end_time: '' })
  await app.open('/pagesA/mindDevice/wmj/lockPwdList', { sn: 'MJ1' })
  for (const text of ['设备密码：1001', '删除', '确定']) await app.tap(text)
  expect(surfaces.toast?.text).toBe('删除成功，请在设备上同样操作')
  // Leaves the list of codes, the list of cards and the page of the door, which lie on top of the
  // overview.
  for (let page = 0; page < 3; page++) await app.back()
  await app.tap('序列号:DB1')
  expect(app.screen()).toContain('设备平台未接入')
  // Nothing is known about the meter, so neither a connection, a voltage nor a switch position may
  // be shown, not even a default.
  expect(app.screen()).not.toMatch(/在线|离线|电压|ON|OFF/)
})

test('the settings of a door start with the stored values', async () => {
  const app = await openApp('pagesA/mindDevice/index')
  for (const text of ['1210门禁', '管理', '参数设置']) await app.tap(text)
  await app.type('锁名称', '大门')
  // The label picks this switch among those on the form. One click turns the stored value off,
  // which is the false expected below.
  document.querySelector<HTMLElement>('[role=switch][aria-label=是否启用]')!.click()
  for (const text of ['提 交', '确定']) await app.tap(text)
  expect(app.request(deviceApi.addcard)).toMatchObject({ sn: 'MJ20260301', distance: 0, isManage2: false })
  expect(app.screen()).toContain('已停用')
  // The form is submitted again without typing. The name and the disabled state in the second
  // request can therefore only come from what was stored by the first.
  for (const text of ['管理', '参数设置', '提 交', '确定']) await app.tap(text)
  expect(app.request(deviceApi.addcard)).toMatchObject({ lockName: '大门', isManage2: false })
})

test('codes can be added to a lock one after another, and are not stored on the phone', async () => {
  const app = await openApp('pages/index/index')
  await app.open('/pagesA/mindDevice/wmj/lockPwdList', { sn: 'MS20260302' })
  await app.tap('添加密码')
  await app.tap('保 存')
  expect(surfaces.toast?.text).toBe('请输入密码')
  await app.type('密码', '730915')
  for (const text of ['保 存', '确定']) await app.tap(text)
  // The comparison is exact, so an additional field would fail. The start is the current time, of
  // which the minutes are left open.
  expect(app.request(deviceApi.pwdaddVtwo)).toEqual({
    device_sn: 'MS20260302',
    pwd: '730915',
    start_time: expect.stringMatching(/^2026-12-22 09:/),
    end_time: '2027-08-26 23:59:59', // with the lease
  })
  // The form stays open after saving, ready for the next code.
  expect(app.path).toBe('pagesA/mindDevice/wmj/pwdLockAdd')
  await app.back()
  await app.tap('设备密码：730915')
  // Makes the document look hidden, as when the user leaves the app. The own property covers the
  // getter of the prototype, and deleting it brings the getter back. The event comes in between,
  // so that its listeners see the hidden state.
  Object.defineProperty(document, 'hidden', { value: true, configurable: true })
  document.dispatchEvent(new Event('visibilitychange'))
  Reflect.deleteProperty(document, 'hidden')
  // Typed input is kept in this part of the storage, and a door code must not be among it.
  expect(JSON.stringify(phoneStorage.typed)).not.toContain('730915')

  await app.back()
  // The search matches nothing, and clearing an empty list must be refused without a request.
  await app.type('请输入关键字搜索', '没有\n')
  await app.tap('清空密码')
  expect([surfaces.toast?.text, app.request(deviceApi.pwdclrVtwo)]).toEqual(['暂无密码信息', undefined])
})

test('a code without an end is shown as unlimited in the list, and has no end in its form', async () => {
  const app = await openApp('pages/index/index')
  const device_sn = 'MJ20260311'
  await deviceApi.pwdaddVtwo({ device_sn, pwd: '1001', start_time: '2026-12-22 09:00', end_time: '' })
  await app.open('/pagesA/mindDevice/wmj/lockPwdList', { sn: device_sn })
  // The empty end becomes a word in the list only. In the form that word would stand where a date
  // belongs, so it must not appear there.
  expect(app.screen()).toMatch(/1001\s+有效时间：2026-12-22 09:00\s+~ 长期/)
  await app.tap('设备密码：1001')
  expect(app.screen()).not.toContain('长期')
})

test('a key for a room with a next tenant is for one of the two, and gets the days of their lease', async () => {
  const app = await openApp('pages/index/index')
  const { data: room } = await leaseApi.detailHouse({ reqId: app.service.sample('room.vacant') })
  const { id, fkCompanyId } = room
  const housingFormList = [{ id, fkHousingId: id, fkHousingName: room.houseNo, fkHousingSize: room.houseSize }]
  // The second lease begins on the day after the first ends, so the room has a current and a next
  // tenant. The start date doubles as the tenant id, which only has to differ between the two.
  for (const [fkTenantName, begDate, endDate] of [
    ['孟晚', '2026-12-01', '2027-01-31'],
    ['谢云', '2027-02-01', '2027-12-31'],
  ] as const)
    await signLease({ fkCompanyId, housingFormList, fkTenantId: begDate, fkTenantName, begDate, endDate })
  await app.open('/pagesA/mindDevice/wmj/shareKey', { sn: 'MJ20260301' })
  // Today, 2026-12-22, lies in the first lease, so its tenant is preset and the key ends with the
  // last second of 2027-01-31.
  expect(app.screen()).toMatch(/孟晚[^]*2027-01-31 23:59:59/)
  for (const text of ['开始时间', '确认', '结束时间', '02月', '确认']) await app.tap(text)
  expect(app.screen()).not.toMatch(/孟晚|谢云/) // from the days of one into those of the other
  // Choosing the tenant replaces the dates picked above with the whole span of that lease, from
  // the first second to the last.
  for (const text of ['租客', '谢云', '生成钥匙', '确定']) await app.tap(text)
  expect(app.request(deviceApi.keycreate)).toMatchObject({
    starttime: '2027-02-01 00:00:00',
    endtime: '2027-12-31 23:59:59',
  })
})

test('a room keeps devices hidden by a search, and cannot be saved before its devices have loaded', async () => {
  const app = await openApp('pages/index/index')
  const id = app.service.sample('room.vacant')
  // This card is the one that the warning counts when the door is added to the room.
  await deviceApi.addcard({ sn: 'MJ20260311', cardsn: 'A1', endtime: '' })
  app.answer(workOvertimeApi.getdeviceByHouseBind, { code: 500, msg: '系统繁忙' })
  await app.open('/pagesB/rentHouse/contactDevice', { id })
  // Saving now would send a selection that lacks the devices already bound to the room, so the
  // button is missing until they have loaded.
  expect(app.screen()).not.toContain('确认选择')
  app.answer(workOvertimeApi.getdeviceByHouseBind)
  await app.tap('加载失败，点击重试')
  await app.tap('门禁(6)')
  expect(app.screen()).toContain('共选择1个设备')
  await app.type('请输入关键字搜索', '园区\n')
  await app.tap('园区北门')
  await app.tap('确认选择')
  expect(app.screen()).toContain('“园区北门”的1张门卡在关联后也能打开该房源的门')
  await app.tap('确定')
  const { deviceIds, deviceType } = app.request(workOvertimeApi.deviceBindHousing)
  // Two ids are expected: the door that was bound before but hidden by the search, and the one
  // just tapped.
  expect([deviceType, deviceIds.length]).toEqual([3, 2])
})

test('the QR code of a door opens only this door, and only after a tap', async () => {
  const link = (sn: string) => ({ q: `http://localhost/door?sn=${sn}` })
  const app = await openApp('pagesA/wmj/login', link('MJ20260301'))
  await app.tap('去授权')
  expect(app.request(accessApplyApi.lcdopen)).toEqual({ token: phoneStorage.wmjTokenList![0] })
  // Counts the requests to open a door, since the last request alone cannot tell one opening from
  // two.
  const opened = () => app.sent.filter(({ name }) => name === 'lcdopen').length
  await app.open('/pagesA/wmj/login', link('MJ20260301'))
  // The token is stored by now, so the page offers the button at once. The count stays at 1
  // because loading the page must not open the door.
  expect([opened(), app.screen().includes('开门')]).toEqual([1, true])
  app.answer(accessApplyApi.lcdopen, { code: 500, msg: '您没有该门的有效钥匙，请先申请' })
  app.answer(accessApplyApi.isApplyRight, { msg: '0' })
  await app.tap('开门') // a user whose key was withdrawn meanwhile can ask for another one
  expect(app.screen()).toContain('立即申请')
  // This serial number is the beginning of the one used before. The stored token must not count
  // for it, so access has to be requested anew.
  await app.open('/pagesA/wmj/login', link('MJ2026030'))
  expect(app.screen()).toContain('去授权')
  // A lone percent sign is no valid URL encoding and makes decoding throw, which has to end in a
  // message.
  await app.open('/pagesA/wmj/login', { q: 'http://localhost/%' })
  expect(app.screen()).toContain('二维码中没有门禁信息')
})

test('a visitor without a key can sign in at the door and request one', async () => {
  const app = await openApp('pagesA/wmj/login', { q: 'http://localhost/door?sn=MJ20260301' }, { as: null })
  await app.tap('去授权')
  await app.type('请输入手机号', sampleLogins.member.phone)
  await app.type('请输入密码', samplePassword)
  await app.tap('我已阅读并同意')
  await app.tap('登 录')
  // The login leads back to the door page without going on by itself, so the button is tapped a
  // second time.
  await app.tap('去授权')
  await app.type('姓名', '周敏')
  await app.tap('立即申请')
  expect(app.request(accessApplyApi.applyAdd)).toEqual({ name: '周敏', memo: '', sn: 'MJ20260301' })
  expect(surfaces.toast?.text).toBe('申请已提交，请等待审核')
})

test.each([
  ['has signed out', undefined, 0],
  ['only tries the app', { token: 'trial' }, 1],
  ['has a login that has ended', { token: 'old' }, 0],
])('a guest who %s accepts a key after the login, and opens the door with another tap', async (_, login, freeInter) => {
  const app = await openApp('pages/index/index')
  const sn = 'MJ20260301'
  // The key is created under the login that openApp provides, before the storage is switched to
  // the member who will accept it.
  const { data: key } = await deviceApi.keycreate<string>({ sn, isAudit: true })
  const { phone } = sampleLogins.member
  phoneStorage.mobileInfo = (await loginApi.appLogin<LoginAnswer>({ phone, passWord: samplePassword })).data
  phoneStorage.wmjTokenList = [(await accessApplyApi.lcdopenpre<{ token: string }>({ sn })).data.token] // from before the key
  // Comes last because the calls above need the login of the member. From here on the phone holds
  // a token for the door, but no valid login.
  Object.assign(phoneStorage, { mobileInfo: login, freeInter })

  relaunch('pagesA/wmj/login', { q: `http://localhost/door?sn=${sn}&key=${key}` })
  await app.settle()
  expect(topPage.value!.query).toEqual({ sn, key })
  await app.tap('去授权')
  await app.wait(2000)
  await app.type('请输入手机号', phone)
  await app.type('请输入密码', samplePassword)
  for (const text of ['我已阅读并同意', '登 录']) await app.tap(text)
  await app.wait(1000)
  // The key has left the query after the login, so it is not accepted twice, and no request to
  // open the door has been sent yet.
  expect([topPage.value!.query, app.request(accessApplyApi.lcdopen)]).toEqual([{ sn }, undefined])
  await app.tap('开门')
  expect(surfaces.toast?.text).toBe('开门成功')
})

test('a shared key has the limits that are shown', async () => {
  const app = await openApp('pagesA/mindDevice/wmj/shareKey', { sn: 'MJ20260301' })
  for (const text of ['生成钥匙', '确定']) await app.tap(text)
  expect(app.screen()).toContain('立即分享')
  await app.type('可开次数', '3')
  // A changed limit no longer fits the key that was generated, so sharing is withdrawn until a new
  // one exists.
  expect(app.screen()).not.toContain('立即分享')
  for (const text of ['生成钥匙', '确定']) await app.tap(text)
  expect([app.request(deviceApi.keycreate).openNum, app.screen()]).toEqual(['3', expect.stringContaining('立即分享')])
})
