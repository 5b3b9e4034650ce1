/*
 * Follows owners, and tenants where they share the pages, through adding, changing, deleting,
 * contracts and follow-ups. The tests on rights change `phoneStorage.houseUserInfo` and then open
 * a page anew. Elsewhere, pages are stacked on one another to see that the lower one is up to date
 * when the user returns.
 */
import { expect, test } from 'vitest'
import { leaseApi } from '@/api/leaseApi'
import { phoneStorage } from '@/platform/storage'
import { surfaces } from '@/shell/feedback'
import { openApp } from '../../../tests/app'

const list = 'pagesB/ownerManager/ownerManager'

test('an owner can be added with a bank account, and changed from their own page', async () => {
  const app = await openApp(list)
  await app.tap('新增业主')
  // Quotes, an ampersand, a hash and a space would break a name that went into a link or into JSON
  // without encoding.
  await app.type('业主名称', '"海棠"&苑 #3')
  for (const [tel, fault] of [
    ['', '请输入联系电话'],
    ['12012345678', '手机号格式不正确'],
  ] as const) {
    await app.type('联系电话', tel)
    await app.tap('提 交')
    expect(surfaces.toast?.text).toBe(fault)
  }
  await app.type('联系电话', '13912345678')
  await app.type('开户行', '招商银行')
  await app.tap('提 交')
  await app.tap('确定')
  expect([app.path, app.screen()]).toEqual([list, expect.stringMatching(/苑 #3 \(139\*{4}5678\)[^]*招商银行/)])

  await app.tap('苑 #3')
  await app.tap('修改')
  await app.type('银行账号', '6214000011112222')
  await app.tap('保 存')
  await app.tap('确定')
  expect(app.request(leaseApi.updateOwner)).toMatchObject({ name: '"海棠"&苑 #3', bankNo: '6214000011112222' })
  expect(app.screen()).toMatch(/招商银行[^]*6214000011112222/)
})

test.each([
  ['pagesB/ownerManager/add', 'owner.main'],
  ['pagesB/rentManager/add', 'tenant.main'],
])('%s shows no fields that the member may not read', async (path, sample) => {
  const app = await openApp(path)
  const confided = /证件号码|通讯地址|银行/
  // The user info is replaced by a changed copy. On a blank form the fields stay visible with this
  // right, as the user enters them; on a stored record they must be hidden.
  phoneStorage.houseUserInfo = { ...phoneStorage.houseUserInfo!, rights: ['letsRooms'] }
  expect(app.screen()).toMatch(confided)
  await app.open(`/${path}`, { id: app.service.sample(sample) })
  // The telephone shows that the record has loaded, so the missing fields are not just late.
  expect(app.screen()).toMatch(/联系电话/)
  expect(app.screen()).not.toMatch(confided)
  phoneStorage.houseUserInfo = { ...phoneStorage.houseUserInfo!, rights: [] }
  await app.open(`/${path}`)
  // Without any rights a blank form still asks for the identity number, but no longer for the
  // bank.
  expect(app.screen()).toMatch(/证件号码/)
  expect(app.screen()).not.toMatch(/银行/)
})

test('an owner deleted during a selection returns the user to the selection', async () => {
  const app = await openApp('pagesB/delegateContarct/add')
  // The owner is added before the selection opens and is therefore in its list, which has to be
  // loaded again after the deletion.
  const { data: owner } = await leaseApi.addOwner({ name: '重复录入', tel: '13912345678' })
  await app.tap('出租方')
  await app.open('/pagesB/ownerManager/add', { id: owner.id })
  await app.tap('删除')
  await app.tap('确定')
  expect([app.path, app.screen()]).toEqual(['pagesB/rentHouse/selectOwner', expect.not.stringContaining('重复录入')])
})

// What remains of the first object besides `sample` goes into the link: without a type the page
// lists the contracts of an owner, with type 2 those of a tenant.
test.each([
  [{ sample: 'owner.main' }, 'pagesB/delegateContarct/detail', '顾明远的合约'],
  [{ sample: 'tenant.main', type: 2 }, 'pagesB/rentContarct/detail', '的合约'],
])('the contracts of %j are listed, and open without buttons', async ({ sample, ...query }, detail, name) => {
  const app = await openApp(list)
  await app.open('/pagesB/ownerManager/contract', { id: app.service.sample(sample), ...query })
  await app.tap(name)
  expect([app.path, document.querySelector('nav button')]).toEqual([detail, null])
})

test('a new follow-up is shown on the page of its owner', async () => {
  const app = await openApp(list)
  await app.open('/pagesB/ownerManager/detail', { id: app.service.sample('owner.main') })
  // The owner is not chosen anywhere in these steps, since the follow-up is started from their
  // page.
  for (const text of ['跟进', '新增跟进', '跟进房源', '锦绣1501', '确认选择']) await app.tap(text)
  await app.type('跟进内容', '明年续租')
  for (const text of ['提 交', '确定']) await app.tap(text)
  await app.back()
  expect(app.screen()).toMatch(/联系电话[^]*明年续租/)
})
