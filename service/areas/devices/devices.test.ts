/*
 * Runs the device endpoints against a service with sample data and checks what users get to see.
 * Each test opens its own service, so changes to doors, cards and keys don't reach the next one.
 * Requests go through ask, which hands over the result, or through answer where the message or
 * code matters, mostly for refusals. Rows are read or changed directly through w where no endpoint
 * fits, and such changes are wrapped in does or a transaction. Signing in as another sample user
 * gives a second person with their own requests.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { accessApplyApi } from '@/api/accessApplyApi'
import { appApi } from '@/api/appApi'
import { deviceApi } from '@/api/deviceApi'
import { workOvertimeApi } from '@/api/workOvertimeApi'
import { leaseApi } from '@/api/leaseApi'
import { loginApi } from '@/api/loginApi'
import { mobileApi } from '@/api/mobileApi'
import { openService } from '../../../tests/service'
import { sampleLogins, samplePassword } from '../../kernel/sample'
import { endMembership } from '../../model/membership'

/**
 * door is the entrance device “1210门禁”, lock is “103门锁” in the sublet room, and offline is a lock
 * that refuses commands because it isn't connected.
 */
const [door, lock, offline] = ['MJ20260301', 'MS20260302', 'MS20260317']

test('the overview of devices counts the rows of its lists, whichever filter is set', async () => {
  const { ask, answer, id } = await openService()
  const room = ask(leaseApi.detailHouse, { reqId: id('room.let') })
  for (const filter of [{}, { houseId: room.id }, { buildId: room.fkBuildingId }, { keyword: '门锁' }]) {
    const counted = ask(appApi.configAllList, { ...filter, status: '1' })
    // A page holds 4 rows, so recordCount has to count beyond the page for the sums to agree.
    const listed = (asked: object) =>
      [appApi.entranceguardList, appApi.allZbsdqList]
        .map((list) => answer(list, { ...filter, ...asked, pageSize: 4 }).recordCount)
        .reduce((sum, count) => sum + count)
    expect(counted).toEqual({
      total: listed({}),
      onLine: listed({ status: 1 }),
      notOnLine: listed({ status: 0 }),
      lowBalance: listed({ lowBalance: 1 }),
    })
    // Without this, an overview and lists that are all empty would pass as equal.
    expect(counted.total).toBeGreaterThan(0)
  }
})

test('a serial number belongs to one team, and deleting a device deletes its cards and codes', async () => {
  const { ask, answer, w } = await openService()
  // The leading space and small letters show that the serial number is normalised before it is
  // compared.
  const device = { sn: ` ${door.toLowerCase()}`, name: '冒用', money: '1', type: 1 }
  expect(answer(appApi.entranceguardRegister, device).msg).toBe('该设备序列号已登记')
  ask(appApi.entranceguardDelete, { sn: door })
  expect(answer(appApi.entranceguardOpen, { sn: door }).msg).toBe('设备不存在或已删除')
  // The one card left belongs to another device.
  expect(w.all('DoorCard').map(({ cardsn }) => cardsn)).toEqual(['77D0A13C'])
  expect(answer(appApi.entranceguardRegister, device).code).toBe(200)
})

test('a replaced device keeps only the phone keys, and starts without cards, codes and fingerprints', async () => {
  const { ask, answer, w } = await openService()
  // Looked up by name each time, because the serial number changes during the test.
  const broken = () => w.by('Device', 'name', '103门锁')[0]!
  // Moves nonc away from 1, so that the 1 expected after the replacement proves a reset.
  ask(deviceApi.setnoncVtwo, { device_sn: lock, type: 0 })
  ask(deviceApi.keycreate, { sn: door, isAudit: true })
  for (const [id, enrolled] of [
    [broken().id, '2个指纹、1张门卡、2个密码'],
    [w.by('Device', 'sn', door)[0]!.id, '3张门卡、1把未领取的钥匙'],
  ] as const) {
    const read = () => ask(deviceApi.deviceDetail, { id })
    const { sn, nonc, fkHousingId } = read()
    // The same serial number in small letters is no replacement, so everything enrolled stays.
    ask(appApi.entranceguardModify, { ...read(), sn: sn.toLowerCase() })
    expect(read()).toMatchObject({ enrolled, nonc })
    // Takes the device offline first, so the status of 1 after the replacement can't be a
    // leftover.
    w.store.transaction(() => w.put('Device', id, { status: 0 }))
    ask(appApi.entranceguardModify, { ...read(), sn: `NEU${sn}` })
    expect(read()).toMatchObject({ enrolled: '', status: 1, nonc: 1, fkHousingId })
  }
  // The two phone keys survive under the new serial number, while the cards are gone.
  expect(answer(deviceApi.applyList, { sn: `NEU${door}`, status: 1 }).total).toBe(2)
  expect(answer(deviceApi.lockRecord, { sn: `neu${lock}` }).data[0].notes).toContain(` → NEU${lock}`)
  // The old serial number is free again. The empty id makes this a registration rather than a
  // change.
  expect(answer(appApi.entranceguardRegister, { ...broken(), id: '', sn: lock }).code).toBe(200)
})

test('a door that is switched off cannot be opened until it is switched on', async () => {
  const { ask, answer } = await openService()
  // The pass is obtained while the door is on and used throughout, so the later refusal must come
  // from the opening itself.
  const { token } = ask(accessApplyApi.lcdopenpre, { sn: door })
  const tries = () => [
    answer(appApi.entranceguardOpen, { sn: door }).msg,
    answer(accessApplyApi.lcdopen, { token }).msg,
  ]
  // Called without an argument, isManage2 is undefined, which must leave the door switched on.
  const set = (isManage2?: boolean) => ask(deviceApi.addcard, { sn: door, distance: 0, isManage2 })
  set()
  expect(tries()).toEqual(['开门成功', '开门成功'])
  set(false)
  expect(tries()).toEqual([expect.stringContaining('已停用'), expect.stringContaining('已停用')])
  set(true)
  expect(tries()).toEqual(['开门成功', '开门成功'])
})

test('the QR code of a door is always the same picture, however its address was copied from a browser', async () => {
  // Registered before anything is stubbed, so the environment is restored even if an expectation
  // fails.
  onTestFinished(() => void vi.unstubAllEnvs())
  const { answer, w } = await openService()
  const code = (path: string) => {
    vi.stubEnv('APP_URL', `https://marbeck.example${path}`)
    return answer(appApi.getCodeSharePicPath, { sn: door })
  }
  const first = code('/#/pages/index/index')
  // The route copied from the browser is dropped and the link gets its own path after the host.
  expect(w.by('Device', 'sn', door)[0]!.qr.link).toMatch(/^https:\/\/marbeck\.example\/#\/pagesA\//)
  expect([code('/'), code('')]).toEqual([first, first])
})

test('a room cannot take a device of another room, and releases devices that are no longer ticked', async () => {
  const { ask, answer, id } = await openService()
  const at = (name: string) => ask(workOvertimeApi.getdeviceByHouseBind, { reqId: id(name) })
  // The request replaces the room's devices of type 3 alone, and an empty list therefore releases
  // all of that type.
  const bind = (name: string, deviceIds: string[]) =>
    answer(workOvertimeApi.deviceBindHousing, { deviceType: 3, mbkHousingId: id(name), deviceIds })
  const [own] = at('room.vacant')[0].itemList
  expect(bind('room.let', [own.id]).msg).toContain('已关联其他房源')
  expect(at('room.let').map(({ listSize }: any) => listSize)).toEqual([1, 1, 1]) // nothing of the request is kept
  expect(bind('room.vacant', []).code).toBe(200)
  expect(at('room.vacant')).toEqual([])
  // The same request that was refused above succeeds now that the vacant room has released the
  // device.
  expect(bind('room.let', [own.id]).code).toBe(200)
  // Groups are sorted by type, so the third one is meant. toMatchObject also compares the length
  // of arrays, so the door must be the only device in it.
  expect(at('room.let')[2].itemList).toMatchObject([{ sn: door }])
})

test('a gate for which tenants have keys cannot be bound to a room', async () => {
  const { answer, ask, does, w, id } = await openService()
  const gate = w.by('Device', 'sn', 'MJ20260311')[0]!
  const deviceIds = [gate.id]
  const mbkHousingId = id('room.vacant')
  const bind = () => answer(workOvertimeApi.deviceBindHousing, { deviceType: 3, mbkHousingId, deviceIds })
  const tenants = w.all('RentAgreement').filter(({ status }) => status === 2)
  // A tenant may have several agreements, so the numbers are made unique first. Two different ones
  // give the “2把” in the message.
  const phones = [...new Set(tenants.map(({ fkTenantTel }) => fkTenantTel))].slice(0, 2)
  for (const phone of phones) {
    // The key is stored as a request with status 0 and then granted through the endpoint, as a
    // real one would be.
    const key = does(() => w.add('DoorKey', { name: phone, phone, status: 0, fkDeviceId: gate.id }))
    ask(deviceApi.addcard, { ...key, sn: gate.sn, isAudit: true })
  }
  const devices = ask(workOvertimeApi.getdeviceByHouse, { mbkHousingId }).flatMap(({ itemList }: any) => itemList)
  expect(devices.find(({ sn }: any) => sn === gate.sn).opensAlready).toBe('')
  expect(bind().msg).toBe('“园区北门”有其他房源租客的2把手机钥匙，不能关联。改用于该房源的请先删除。')
  for (const { id } of w.by('DoorKey', 'fkDeviceId', gate.id)) ask(deviceApi.wmjDeleteUser, { id })
  // With the keys deleted, a card is added to show that it doesn't stop the binding as the keys
  // did.
  ask(deviceApi.addcard, { sn: gate.sn, cardsn: 'A1', cardholder: '保洁' })
  expect(bind().code).toBe(200)
})

test('removing a lock from a room asks about access that ends, and leaves what a colleague has changed meanwhile', async () => {
  const { ask, w, id } = await openService()
  const locks = () => ask(workOvertimeApi.getdeviceByHouseBind, { reqId: id('room.sublet') }).at(-1).itemList as any[]
  const [own] = locks()
  expect(own.staysOpen).toBe('“103门锁”的2个指纹、1张门卡、2个密码将失效，仍需使用的请重新添加。')
  // Kept as the form had it when it was opened. All three requests below send this same list, even
  // after the room has changed.
  const boundIds = [own.id]
  const bind = (...deviceIds: string[]) =>
    ask(workOvertimeApi.deviceBindHousing, { deviceType: 3, mbkHousingId: id('room.sublet'), deviceIds, boundIds })
  const added = w.by('Device', 'sn', offline)[0]!
  // Plays the colleague's part: the room now has a lock that boundIds doesn't know.
  bind(own.id, added.id)
  // No lock is ticked. The room's own one is in boundIds and is released; the added one isn't, so
  // it stays.
  bind()
  // The own lock is ticked again, but as boundIds contains it, it counts as unchanged and isn't
  // bound anew. The added lock remains alone.
  bind(own.id)
  expect(locks().map((one) => one.id)).toEqual([added.id])
})

test('a device names the keys and cards that end when it is deleted', async () => {
  const { ask, does, w } = await openService()
  const { id } = w.by('Device', 'sn', door)[0]!
  const named = () => ask(deviceApi.deviceDetail, { id }).staysOpen
  expect(named()).toBe('“1210门禁”的2把手机钥匙、3张门卡将失效，仍需使用的请重新添加。')
  // While the device is offline, its cards can't be deleted from it, so the text for cards changes
  // while the phone keys still end.
  does(() => w.put('Device', id, { status: 0 }))
  expect(named()).toMatch(/^“1210门禁”的2把手机钥匙将失效，.*“1210门禁”的3张门卡不会自动失效，请到设备中处理。$/)
})

test('only roles with the function can control doors, and only while the devices are online', async () => {
  const { ask, answer, signIn } = await openService()
  // This sample member has a role without the function, so even reading a lock's codes is refused.
  const member = signIn('member')
  for (const [endpoint, body] of [
    [appApi.entranceguardOpen, { sn: door }],
    [deviceApi.pwdListVtwo, { device_sn: lock }],
    [deviceApi.addcard, { sn: door, cardsn: 'A1' }],
    [deviceApi.wmjDeleteUser, { id: '1' }],
  ] as const)
    expect(member.answer(endpoint, body).msg).toBe('您没有管理智能设备的权限')
  expect(answer(deviceApi.lockoplock, { device_sn: offline }).msg).toContain('设备已离线')
  // A meter that is online is chosen, so that the refusal is due to its kind and not to its
  // connection.
  const meter = ask(appApi.allZbsdqList, {}).find(({ status }: any) => status === 1)
  expect(answer(appApi.entranceguardOpen, { sn: meter.sn }).msg).toBe('该设备不能开门')
  expect(answer(deviceApi.lockoplock, { device_sn: lock }).msg).toBe('开门成功')
  // The search text ends in a space, which must not keep the record from being found.
  expect(answer(deviceApi.lockRecord, { sn: lock, username: '林晓 ' }).data[0]).toMatchObject({ notes: '远程开门' })
})

test('a key that is requested at the door and granted opens this door only, as often as allowed', async () => {
  const { answer, ask, signIn } = await openService()
  const guest = signIn('member')
  // Scanning without a key gives a token for this door and tells whether the guest may open it
  // yet.
  const pass = (sn = door, key?: string) => guest.ask(accessApplyApi.lcdopenpre, { sn, key })
  const { token, isOpen } = pass()
  expect([isOpen, guest.answer(accessApplyApi.isApplyRight, { token }).msg]).toEqual([0, '2'])
  expect(guest.answer(accessApplyApi.lcdopen, { token }).msg).toContain('请先申请')
  expect(guest.answer(accessApplyApi.applyAdd, { name: '周敏', sn: door }).code).toBe(200)
  expect(guest.answer(accessApplyApi.applyAdd, { name: '周敏', sn: door }).msg).toContain('已提交过申请')

  const [key] = ask(deviceApi.applyList, { sn: door, username: '周敏' })
  // An openNum that isn't a number is refused, and the request stays open for the next line to
  // grant.
  expect(answer(deviceApi.addcard, { ...key, isAudit: true, openNum: '.' }).msg).toContain('可开次数不正确')
  // One opening is allowed: the first lcdopen uses it up and the second is refused, although the
  // token is the same.
  ask(deviceApi.addcard, { ...key, isAudit: true, openNum: '1' })
  expect(guest.answer(accessApplyApi.lcdopen, { token }).msg).toBe('开门成功')
  expect(guest.answer(accessApplyApi.lcdopen, { token }).msg).toContain('请先申请')
  // The key was granted for one door, so a pass for another one doesn't open.
  expect(pass('MJ20260311').isOpen).toBe(0)
  expect(answer(accessApplyApi.lcdopen, { token }).msg).toBe('授权已失效，请重新授权') // somebody else's pass
})

test('holders who registered without a name are called as the team calls their number', async () => {
  const { answer, ask, does, signIn, w } = await openService()
  const guest = signIn('operator')
  const { id, phone } = guest.w.user
  const [name, both] = ['用户0001', '陈国强、李秀英']
  does(() => {
    // The guest must be an outsider here, since a member would be known to the team by their
    // member name.
    endMembership(w.root, w.team, guest.w.member!)
    w.root.put('User', id, { name })
    // Two tenants share the number, so both names are expected, joined by “、”. Each tel also holds
    // a landline after a space, so the number has to be found within the text.
    for (const one of both.split('、')) w.add('RentTenant', { name: one, tel: `${phone} 021-55556666`, status: 1 })
    // a card that was given before
    w.add('DoorCard', { cardsn: 'A1', cardholder: name, phone, fkDeviceId: w.by('Device', 'sn', door)[0]!.id })
  })
  const { token } = guest.ask(accessApplyApi.lcdopenpre, { sn: door })
  guest.ask(accessApplyApi.applyAdd, { sn: door })
  expect(w.all('Message').at(-1)!.message).toBe(`${both}申请“1210门禁”的钥匙`)
  const [key] = ask(deviceApi.applyList, { sn: door, username: '李秀英' })
  expect(key).toMatchObject({ name: both, owner: both })

  ask(deviceApi.addcard, { ...key, isAudit: true })
  guest.ask(accessApplyApi.lcdopen, { token })
  expect(ask(deviceApi.lockRecord, { sn: door, username: '李秀英' })).toMatchObject([{ fkWmjUsername: both }])
  // The key itself keeps the registered name. The team's names are put in its place when it is
  // shown.
  expect(w.by('DoorKey', 'phone', phone)).toMatchObject([{ name }])

  const given = (username: string) => ask(deviceApi.applyList, { sn: door, status: 1, username })[0]
  const save = (row: object) => answer(deviceApi.addcard, { ...row, sn: door, cardsn: 'A1' }).msg
  // The row carries the shown name while the stored card has the registered one, and both must
  // count as the same holder.
  expect(save(given('李秀英'))).toBe('门卡已保存')
  expect(save(ask(deviceApi.cardList, { sn: door, username: '李秀英' })[0])).toBe('门卡已保存')
  // A different name for the same card is refused, and the message uses the team's names too.
  expect(save({ cardholder: '保洁' })).toBe(`该门卡的持有人是${both}，如需更换请在门卡列表中发卡`)
  // a new card keeps the name that was shown, even if that is corrected later
  ask(deviceApi.addcard, { ...given('李秀英'), cardsn: 'B1' })
  does(() => w.put('RentTenant', w.by('RentTenant', 'name', '李秀英')[0]!.id, { name: '李秀瑛' }))
  // The card was stored with the name before its correction, yet saving it with the corrected one
  // isn't taken for a change of holder.
  expect(answer(deviceApi.addcard, { ...given('李秀瑛'), cardsn: 'B1' }).msg).toBe('门卡已保存')
})

test('a shared key can be taken by one person only', async () => {
  const { ask, signIn } = await openService()
  const key = ask(deviceApi.keycreate, { sn: door, isAudit: true, endtime: '2027-12-22 08:00:00' })
  const [member, operator] = [signIn('member'), signIn('operator')]
  expect(member.ask(accessApplyApi.lcdopenpre, { sn: door, key }).isOpen).toBe(1)
  // Opening the link again must not count as a second taking, or its owner would be locked out.
  expect(member.ask(accessApplyApi.lcdopenpre, { sn: door, key }).isOpen).toBe(1)
  expect(operator.answer(accessApplyApi.lcdopenpre, { sn: door, key }).msg).toBe('钥匙已被领取')
  const [given, ...others] = ask(deviceApi.applyList, { sn: door, status: 1, username: '周敏' })
  expect(others).toEqual([])
  ask(deviceApi.wmjDeleteUser, { id: given.id })
  // Once the taken key is deleted, the link can't be used to get it back.
  expect(member.ask(accessApplyApi.lcdopenpre, { sn: door, key }).isOpen).toBe(0)
})

test.each([
  [{ shareNum: '2', isShare: false }, 2],
  [{ shareNum: '2', isShare: true }, 2],
  [{ isShare: false }, 1],
  [{ shareNum: '0', isShare: true }, 3],
])('a shared key with %o can be taken %i times', async (terms, times) => {
  const { ask, signIn } = await openService()
  const key = ask(deviceApi.keycreate, { sn: door, isAudit: true, ...terms })
  // There are three guests, so a result of 3 stands for no limit. A shareNum of “0” gives this, a
  // missing one allows a single taking, and isShare makes no difference.
  const guests = (['admin', 'member', 'operator'] as const).map(signIn)
  const taken = guests.filter(({ answer }) => answer(accessApplyApi.lcdopenpre, { sn: door, key }).code === 200)
  expect(taken).toHaveLength(times)
})

test('access begins at once if its beginning was left to a phone whose clock is ahead', async () => {
  const { ask, w } = await openService()
  // The first time has seconds, as a clock fills them in; the second has none, as when a user
  // picks it. The seconds tell them apart.
  const [ahead, picked] = ['2026-12-23 09:00:07', '2026-12-23 09:00']
  const moved = '2027-01-05 00:00:00' // the first day of a future tenant, whose lease was changed meanwhile
  for (const starttime of [ahead, picked, moved]) ask(deviceApi.keycreate, { sn: door, isAudit: true, starttime })
  // The first start has been moved back to now or earlier. The others lie in the future and are
  // kept.
  expect(w.all('SharedKey').map(({ starttime }) => starttime <= w.now)).toEqual([true, false, false])
  const begin = (pwd: string, start_time: string) =>
    ask(deviceApi.pwdaddVtwo, { device_sn: lock, pwd, start_time, end_time: '' })
  begin('730915', ahead)
  begin('730916', picked)
  const starts = w
    .all('LockCode')
    .slice(-2)
    .map(({ startTime }) => startTime)
  // Codes follow the same rule as shared keys: the time from the phone becomes one of today, the
  // picked one is stored as sent.
  expect(starts).toEqual([expect.stringContaining(w.today), picked])
})

test('without the platform of the maker nobody sends or requests a key, but codes can be noted', async () => {
  const { answer, ask, does, signIn, w } = await openService()
  // Deleting the team's SampleKey rows puts the service into the state without the platform.
  does(() => w.root.by('SampleKey', 'value', w.team).forEach(({ id }) => w.root.remove('SampleKey', id)))
  const guest = signIn('member')
  expect([
    answer(deviceApi.keycreate, { sn: door }).msg,
    guest.answer(accessApplyApi.lcdopenpre, { sn: door }).msg,
    guest.answer(accessApplyApi.applyAdd, { sn: door }).msg,
  ]).toEqual(Array(3).fill('设备平台未接入'))
  expect(answer(deviceApi.addcard, { sn: door, distance: 0, isManage2: false }).msg).toBe('设备平台未接入')
  // A code can be typed in at the lock by hand, so noting it is still useful and isn't refused.
  ask(deviceApi.pwdaddVtwo, { device_sn: lock, pwd: '730915', start_time: '', end_time: '' })
  expect(w.all('LockCode').at(-1)).toMatchObject({ pwd: '730915' })
})

test('without the platform of the maker, answers about codes, cards, fingerprints and faces ask to do the same at the device', async () => {
  const { answer, does, w } = await openService()
  does(() => w.root.by('SampleKey', 'value', w.team).forEach(({ id }) => w.root.remove('SampleKey', id)))
  // Two different codes are needed, as one is edited and the other deleted before the rest is
  // cleared.
  const [code, other] = answer(deviceApi.pwdListVtwo, { device_sn: lock }).data
  const card = { sn: door, cardsn: 'A1', cardholder: '保洁' }
  const face = { device_sn: 'RL20260300', sname: '周敏', picURI: 'a.png', itype: 0 }
  // The order matters: the answers are compared by position with the messages below, and every one
  // must end with the same request.
  expect(
    [
      answer(deviceApi.fpaddVtwo, { device_sn: lock, name: '周敏' }),
      answer(deviceApi.pwdeditVtwo, { ...code, device_sn: lock }),
      answer(deviceApi.pwddelVtwo, { ...other, device_sn: lock }),
      answer(deviceApi.pwdclrVtwo, { device_sn: lock }),
      answer(deviceApi.addcard, card),
      answer(deviceApi.delcard, card),
      answer(deviceApi.addFace, face),
    ].map(({ msg }) => msg),
  ).toEqual(
    ['添加成功', '保存成功', '删除成功', '操作成功', '门卡已保存', '操作成功', '添加成功'].map(
      (done) => `${done}，请在设备上同样操作`,
    ),
  )
})

test('a shared key is listed until it is taken, and can be withdrawn', async () => {
  const { ask, signIn } = await openService()
  const key = ask(deviceApi.keycreate, { sn: door, isAudit: true, isShare: true, shareNum: '2' })
  const sent = () => ask(deviceApi.applyList, { sn: door, status: 1, username: '分享的钥匙' })
  const take = (as: 'member' | 'operator') => signIn(as).answer(accessApplyApi.lcdopenpre, { sn: door, key })
  // A key that nobody has taken is shown with its state in place of an owner.
  expect(sent()).toMatchObject([{ owner: '未领取' }])
  // The digest belongs to the stored key and must not reach the client.
  expect(JSON.stringify(sent())).not.toContain('digest')
  take('member')
  expect(sent()).toMatchObject([{ owner: '已领取1次' }])
  // Taking back the approval removes the key from the list with status 1, but not from the one
  // without a status, where it is found for deletion.
  ask(deviceApi.addcard, { ...sent()[0], isAudit: false })
  expect(sent()).toEqual([])
  ask(deviceApi.wmjDeleteUser, { id: ask(deviceApi.applyList, { sn: door, username: '分享的钥匙' })[0].id })
  // One of the two takings was still left, so the refusal is due to the deletion.
  expect(take('operator').msg).toBe('钥匙不存在或已删除')
})

test('a member’s keys and face follow their new phone number, and end with the membership', async () => {
  const { ask, does, w, signIn } = await openService()
  const { phone } = sampleLogins.member
  const key = ask(deviceApi.keycreate, { sn: door, isAudit: true, endtime: '2027-12-22 08:00:00' })
  const member = signIn('member')
  expect(member.ask(accessApplyApi.lcdopenpre, { sn: door, key }).isOpen).toBe(1)
  const face = { device_sn: 'RL20260300', sname: '周敏', stelephoneNumber: phone, picURI: 'a.png', itype: 0 }
  ask(deviceApi.addFace, face)
  // Counts the keys and faces stored under a number, in this order.
  const rights = (phone: string) => ['DoorKey', 'Face'].map((kind) => w.by(kind, 'phone', phone).length)
  const { id, name } = member.w.member!
  // The number is changed through the endpoint that a colleague would use, since the rights have
  // to move as part of it.
  ask(mobileApi.editEmpAccount, { id, name, mobile: '13600000000' })
  expect([rights(phone), rights('13600000000')]).toEqual([
    [0, 0],
    [1, 1],
  ])
  // The row is read again, because the member now has the new number.
  does(() => endMembership(w.root, w.team, w.need('EnterpriseEmp', id)))
  expect(rights('13600000000')).toEqual([0, 0])
})

test('a member’s key waits with them while a former colleague may still know the password of their number', async () => {
  const { ask, does, w, signIn } = await openService()
  const key = ask(deviceApi.keycreate, { sn: door, isAudit: true })
  // No key is sent here, so the answer depends on the rights that the user already has.
  const opens = (as: 'member' | 'operator') => signIn(as).ask(accessApplyApi.lcdopenpre, { sn: door }).isOpen
  const member = signIn('member')
  member.ask(accessApplyApi.lcdopenpre, { sn: door, key })
  const { id, name } = member.w.member!
  const { phone } = sampleLogins.operator
  does(() => endMembership(w.root, w.team, signIn('operator').w.member!))
  // Ending the other membership leaves the member's key alone.
  expect([opens('member'), opens('operator')]).toEqual([1, 0])
  ask(mobileApi.editEmpAccount, { id, name, mobile: phone })
  // The member now has the number of the former colleague's account. Neither account opens the
  // door until the number has been confirmed.
  expect([opens('member'), opens('operator')]).toEqual([0, 0])
  ask(loginApi.getCode, { phone })
  const { code } = w.root.by('Code', 'phone', phone)[0]!
  // Resetting the password with a code sent to the number shows who has the phone, and the former
  // password stops working.
  ask(loginApi.resetPwd, { phone, code, passWord: samplePassword, confirmPwd: samplePassword })
  // The key now opens for the account of the new number and no longer for the member's earlier
  // one.
  expect([opens('member'), opens('operator')]).toEqual([0, 1])
})

test('clearing codes deletes only those that match the search, and a lock refuses wrong or double codes', async () => {
  const { ask, answer } = await openService()
  const codes = () => ask(deviceApi.pwdListVtwo, { device_sn: lock }).map(({ pwd }: any) => pwd)
  // The end in the second row is before its start and also past, so its message shows which check
  // comes first. The third row has an end after its start, which leaves only the past one to
  // refuse.
  for (const [pwd, start_time, end_time, fault] of [
    ['405172', '2026-12-22 09:00:00', '2027-01-01 08:00', '该密码已存在'],
    ['4051', '2026-12-22 09:00:00', '2026-01-01 08:00', '过期时间不能早于开始时间'],
    ['4051', '2025-12-22 09:00:00', '2026-01-01 08:00', '过期时间已过，请重新选择'],
    ['12a456', '', '', '密码应为4至10位数字'],
    ['123', '', '', '密码应为4至10位数字'],
  ])
    expect(answer(deviceApi.pwdaddVtwo, { device_sn: lock, pwd, start_time, end_time }).msg).toBe(fault)
  // The search text is part of 405172 but not of 918364, so one code goes and one stays. It is
  // sent as name, which serves as the search when username is missing.
  ask(deviceApi.pwdclrVtwo, { device_sn: lock, name: '4051' })
  expect(codes()).toEqual(['918364'])
})

test('a door card is stored once, however its number is typed', async () => {
  const { ask, w } = await openService()
  const cards = w.all('DoorCard').length
  // The two spellings differ in case and by a space at the end, and have to end up as a single
  // record.
  for (const cardsn of ['5b0c77e1', '5B0C77E1 ']) ask(deviceApi.addcard, { sn: door, cardsn, cardholder: '李建国' })
  expect(w.all('DoorCard')).toHaveLength(cards + 1)
  // Deletion must normalise the number too, or the card would stay in the list.
  ask(deviceApi.delcard, { sn: door, cardsn: '5b0c77e1' })
  expect(w.all('DoorCard')).toHaveLength(cards)
})

test('a card goes to another holder only from the list of cards, and then ends with the new one', async () => {
  const { ask, answer, does, signIn, w } = await openService()
  const cards = () => w.all('DoorCard')
  const listed = (cardsn: string) => ask(deviceApi.cardList, { sn: door }).find((card: any) => card.cardsn === cardsn)
  const again = { sn: door, cardsn: '5a0c77e1', cardholder: '新人', endtime: '' }
  // Adding a known card under another name is refused, so a mistyped number can't take a card from
  // its holder.
  expect(answer(deviceApi.addcard, again).msg).toBe('该门卡的持有人是沈嘉禾，如需更换请在门卡列表中发卡')
  const [member, operator] = [signIn('member').w.member!, signIn('operator').w.member!]
  const given = { sn: door, cardsn: 'A1', cardholder: member.name, phone: member.mobile, endtime: '' }
  ask(deviceApi.addcard, given)
  // The name has a space at the end and the phone is missing, but it is still the same holder, so
  // the stored phone must be kept.
  ask(deviceApi.addcard, { ...given, cardholder: `${member.name} `, phone: undefined }) // entered again
  expect(cards().at(-1)).toMatchObject({ phone: member.mobile })
  // A row from the list may change its holder, unlike a number that is merely entered again.
  ask(deviceApi.addcard, { ...listed('A1'), cardholder: operator.name })
  does(() => endMembership(w.root, w.team, member))
  // The first holder has left and the card stays, so it is no longer tied to them.
  expect(listed('A1')).toMatchObject({ cardholder: operator.name })
  does(() => endMembership(w.root, w.team, operator))
  // It ends with the second holder, which shows that the change moved the card's link and not just
  // the name.
  expect(listed('A1')).toBeUndefined()
})

test.each([
  [deviceApi.addcard, deviceApi.delcard, door, 'cardsn', 'endtime'],
  [deviceApi.iccardaddVtwo, deviceApi.iccarddelVtwo, lock, 'card_id', 'end_time'],
])(
  'a card that has run out stays listed, and a second record of it counts once (%s)',
  async (add, remove, sn, cardsn, end) => {
    const { ask, does, w } = await openService()
    const times = () => ask(deviceApi.cardList, { sn, username: 'b1 ' }).map(({ endtime }: any) => endtime)
    // The two endpoints name the serial number, the card number and the end differently, so sn is
    // sent under both names and the other two under the names given in the table.
    const save = (until: string) => ask(add, { sn, device_sn: sn, [cardsn]: 'B1', [end]: until })
    const run = '2026-12-22 18:00'
    save(run)
    w.clock.set('2026-12-23 10:00')
    // The clock is past the end of the card, which must still be listed so that it can be renewed
    // or deleted.
    expect(times()).toEqual([run])
    // until now, renewing it meant to enter its number again
    const { id: _, ...old } = w.all('DoorCard').at(-1)!
    save('2026-12-30 18:00')
    // Puts the expired record back beside the renewed one, as two records of one card.
    does(() => w.add('DoorCard', old))
    // One entry is expected, with the later end.
    expect(times()).toEqual(['2026-12-30 18:00'])
    ask(remove, { ...ask(deviceApi.cardList, { sn, username: 'B1' })[0], device_sn: sn })
    // Deleting the listed card must take both records, or the expired one would appear in its
    // place.
    expect(times()).toEqual([])
  },
)

test('phone keys and offline passwords can be given while the device is offline', async () => {
  const { ask, answer, does, w } = await openService()
  expect(ask(deviceApi.onlinePwd, { device_sn: offline }).data.pwd).toMatch(/^\d{8}$/)
  // Only now is the door taken offline; the lock used above was offline from the start.
  does(() => w.put('Device', w.by('Device', 'sn', door)[0]!.id, { status: 0 }))
  const [key] = ask(deviceApi.applyList, { sn: door })
  // Phone keys are checked by the service and not stored in the device, so they can be granted
  // without a connection.
  expect(answer(deviceApi.addcard, { ...key, isAudit: true }).msg).toBe('钥匙已通过审核')
  expect(answer(deviceApi.keycreate, { sn: door }).msg).toBe('钥匙已生成')
  // A card has to be written to the device, so this is refused.
  expect(answer(deviceApi.addcard, { sn: door, cardsn: 'A1' }).msg).toContain('设备已离线')
})
