// @vitest-environment node
import { beforeEach, expect, test } from 'vitest'
import { appApi } from '../../../src/api/appApi'
import type { Endpoint } from '../../../src/api/endpoints'
import { leaseApi } from '../../../src/api/leaseApi'
import { leaseBaseApi } from '../../../src/api/leaseBaseApi'
import { loginApi } from '../../../src/api/loginApi'
import { mobileApi } from '../../../src/api/mobileApi'
import { newfunctionApi } from '../../../src/api/newfunctionApi'
import { workOvertimeApi } from '../../../src/api/workOvertimeApi'
import { openService, type TestService } from '../../../tests/service'
import { meaningOf } from '../../model/meaning'
import { roomNames } from '../../model/rooms'
import { deliverSubjects } from './subjects'

let service: TestService
// Each test works on a service opened just for it, so the records that a test adds, closes or
// deletes don't reach the next one.
beforeEach(async () => {
  service = await openService()
})
const names = (rows: { name: string }[]) => rows.map(({ name }) => name)

// Follows one account: it starts at 甲, moves to 乙 while a comparison is all that refers to it, and
// is refused the way back once a payment does.
test('an account goes to another company with its comparisons, until money has moved', () => {
  const { answer, ask, does, w } = service
  const [wrong, right] = ['甲', '乙'].map((name): string => ask(leaseApi.addFiliale, { type: 1, name }).id)
  const account = ask(leaseApi.addFundAccount, { fkCompanyId: wrong, name: '基本户' })
  const accountFormList = [{ fkAccountId: account.id, surplusBank: 50_000, picPaths: 'a.png' }]
  ask(leaseBaseApi.addDayAccount, { reconcileDate: w.now, fkCompanyId: wrong, accountFormList })
  const held = () =>
    [wrong, right].map((fkCompanyId) => [
      ask(leaseBaseApi.getPageStaticRentReconcile, { fkCompanyId }).map(({ total }: { total: number }) => total),
      ask(newfunctionApi.getFlowByTypeTwoThree, { fkCompanyId, staticType: 10 }).thisMonthAmount,
    ])
  const before = held()
  const move = (fkCompanyId?: string) => answer(leaseApi.updateFundAccount, { ...account, fkCompanyId }).msg
  // The array is evaluated from left to right, so held() runs after the move. The figures of the
  // two companies must have changed places, which the reversed pair expresses.
  expect([move(right), held()]).toEqual(['操作成功', before.reverse()])
  // The payment has neither amount nor date: its reference to the account is enough to stop the
  // move.
  does(() => w.add('Payment', { fkAccountId: account.id }))
  expect(move(wrong)).toBe('该账户已有资金往来，不能更换所属公司')
})

test('tenants and owners are also found by their rooms, after those with the text in their own name', () => {
  // Type 6 asks for tenants and 5 for owners. Name and rooms are joined, so one comparison checks
  // who was found and which rooms are shown.
  const find = (objPersonType: number, key: string) =>
    service
      .ask(leaseApi.listShowUnit, { objPersonType, key })
      .map((row: Record<string, string>) => `${row.objPersonName} ${row.fkDictName}`)
  expect(find(6, '305')).toEqual(['远帆国际货运代理有限公司 东城305'])
  // The first owner has the searched text in its name and the second doesn't, so the second can
  // only come from its rooms.
  expect(find(5, '梧桐里').slice(0, 2)).toEqual(
    ['梧桐里资产管理', '罗秀英 梧桐12号101'].map((text) => expect.stringContaining(text)),
  )
  // 305 has been vacated, and its next tenant hasn't moved in
  const { w } = service
  const { id } = w.by('RentTenant', 'name', '远帆国际货运代理有限公司')[0]!
  // The start of each of the tenant's leases is put off to a day still to come, so no current
  // lease links the tenant to the room.
  service.does(() => {
    for (const lease of w.by('RentAgreement', 'fkTenantId', id))
      w.put('RentAgreement', lease.id, { begDate: '2027-02-01' })
  })
  expect(find(6, '305')).toEqual([])
})

test('tenants of the same name are told apart by the rooms where they live now', () => {
  const { ask, does, id, w } = service
  // The id is dropped so that the copies spread from this lease are added as leases of their own.
  const { id: _, ...lease } = w.need('RentAgreement', id('lease.main'))
  const { id: present, name } = w.need('RentTenant', lease.fkTenantId)
  const [former, next] = [1, 2].map((tel) => ask(leaseApi.addRenter, { name, tel: `1360000000${tel}` }).id)
  does(() => {
    // One copy ended in 2020 and the other begins in 2030, both with the rooms of the main lease.
    // If dates were ignored, all three tenants would show the same rooms.
    w.add('RentAgreement', { ...lease, fkTenantId: former, begDate: '2020-01-01', endDate: '2020-12-31', status: 3 })
    w.add('RentAgreement', { ...lease, fkTenantId: next, begDate: '2030-01-01', endDate: '2030-12-31' })
  })
  const found = ask(leaseApi.listShowUnit, { objPersonType: 6, key: name })
  // Keyed by id, since the shared name would collapse the three rows into one.
  const rooms = Object.fromEntries(found.map((row: Record<string, string>) => [row.objPersonId, row.fkDictName]))
  expect(rooms).toEqual({ [present]: roomNames(w, lease.housingFormList), [former]: '', [next]: '' })
})

test('a record that others refer to cannot be deleted', () => {
  const { answer, ask, id } = service
  const word = ask(mobileApi.addRentDict, { typeId: 5, dictName: '物流' })
  ask(leaseApi.addRenter, { name: '甲', tel: '13600000000', sector: word.id })
  const product = ask(mobileApi.listProduct)[0]
  const keeper = ask(leaseApi.addFiliale, { type: 2, name: '物业' })
  // The payment names the company as payeeId and not as fkCompanyId, so the refusal below shows
  // that this field counts as a reference too.
  service.does(() => service.w.add('Payment', { payeeId: keeper.id }))
  const building = ask(leaseApi.listBuild)[0]
  // Buildings and owners are deleted by an update to status 0, the others by a call of their own.
  // Both ways must meet the same refusal.
  const deletions: [Endpoint<any>, object][] = [
    [workOvertimeApi.companyDel, { reqId: id('company.main') }],
    [workOvertimeApi.companyDel, { reqId: keeper.id }],
    [leaseApi.updateBuild, { ...building, status: 0 }],
    [leaseApi.updateOwner, { id: id('owner.main'), status: 0 }],
    [mobileApi.delRentDict, { id: word.id }],
    [mobileApi.deleteProductRecord, { reqId: product.id }],
  ]
  for (const [endpoint, body] of deletions) expect(answer(endpoint, body).msg).toBe('该记录已被使用，不能删除')
})

test('a company out of use is listed by its status, and there is one default company', () => {
  const { ask, id } = service
  const companies = (query: object) => names(ask(leaseApi.listFiliale, { type: 1, ...query }))
  // Counted before the changes: one company is added and one is stopped, so the unfiltered list
  // must grow by exactly one.
  const before = companies({}).length
  const added = ask(leaseApi.addFiliale, { type: 1, name: '新公司', status: 1, defaultTag: 1 })
  const main = { id: id('company.main'), status: 0 }
  const { name } = ask(leaseApi.updateFiliale, main)
  expect(companies({})).toHaveLength(before + 1)
  expect(companies({ status: 1 })).not.toContain(name)
  // The status comes as text here and as a number above, so both forms of the filter are covered.
  expect(companies({ status: '0' })).toContain(name)
  // its members stay in the contact list
  const people = ask(loginApi.getCompanyUserListNew).flatMap(({ empList }: any) => names(empList))
  expect(people).toContain('陈嘉禾')
  const defaults = ask(leaseApi.listFiliale).filter(({ defaultTag }: { defaultTag?: number }) => defaultTag)
  // toMatchObject compares the length of arrays too, so this also proves that no second company
  // carries the tag.
  expect(defaults).toMatchObject([{ id: added.id }])
})

test('the balance of an account is its opening amount plus all money and transfers that have moved by today', () => {
  const { ask, does, w } = service
  const company = ask(leaseApi.addFiliale, { type: 1, name: '新公司' }).id
  // An opening of 9 is sent for both accounts, yet 乙户 ends at 19 and not at 28: the value from the
  // form doesn't count. The test therefore stores the opening of 甲户 directly.
  const [a, b] = ['甲户', '乙户'].map(
    (name) => ask(leaseApi.addFundAccount, { fkCompanyId: company, name, opening: 9 }).id,
  )
  does(() => {
    w.put('RentAccount', a, { opening: 100.1 })
    const booked = { fkAccountId: a, cashDate: '2026-12-01' }
    w.add('Payment', { ...booked, type: 1, payAmount: 50.2 })
    w.add('Payment', { ...booked, type: 2, payAmount: 30 })
    // This payment has no cashDate and that of the next one lies in the future, so neither has
    // moved. Their 999 would stand out in the result.
    w.add('Payment', { fkAccountId: a, type: 1, payAmount: 999 })
    w.add('Payment', { ...booked, cashDate: '2027-01-05', type: 1, payAmount: 999 })
    // 20 leaves 甲户 but 19 reaches 乙户, so a mix-up of the two amounts would show.
    const transfer = {
      fromFkAccountId: a,
      toFkAccountId: b,
      transferAmount: 20,
      commit: 1,
      amount: 19,
      financeTime: w.today,
    }
    // The transfer with status 2 counts and its twin with status 1 doesn't. For 甲户 that makes
    // 100.1 + 50.2 - 30 - 20 = 100.3, and for 乙户 the 19 received.
    w.add('RentTransfer', { ...transfer, status: 2 })
    w.add('RentTransfer', { ...transfer, status: 1 })
  })
  expect(ask(leaseBaseApi.getSelListFormAccount, { fkCompanyId: company })).toMatchObject([
    { fkAccountId: b, fkAccountName: '乙户', surplusAble: 19 },
    { fkAccountId: a, fkAccountName: '甲户', surplusAble: 100.3 },
  ])
  expect(ask(leaseApi.getCompanyAccount)[0]).toMatchObject({
    fkCompanyId: company,
    fkCompanyName: '新公司',
    accountList: [{ id: b, name: '乙户', fkCompanyId: company }, { id: a }],
  })
})

test('an account can be deleted once it holds nothing, and only reports of the past still offer it', () => {
  const { ask, answer, does, signIn, w } = service
  const fkCompanyId = ask(leaseApi.addFiliale, { type: 1, name: '新公司' }).id
  const [first, second, unused] = ['甲户', '乙户', '丙户'].map(
    (name) => ask(leaseApi.addFundAccount, { fkCompanyId, name }).id as string,
  )
  const compare = (surplusBank: number) => {
    const accountFormList = [{ fkAccountId: first, surplusBank, picPaths: 'a.png' }]
    return answer(leaseBaseApi.addDayAccount, { reconcileDate: w.now, fkCompanyId, accountFormList }).msg
  }
  const transfer = (from: unknown, to: unknown, status = 2) => {
    const accounts = { fkCompanyId, fromFkAccountId: from, toFkAccountId: to }
    return answer(leaseApi.addTransfer, { ...accounts, transferAmount: 500, commit: 0, financeTime: w.today, status })
  }
  // The first parameter is the signed-in user who asks, so the same deletion can be tried with
  // different rights.
  const remove = (as: Pick<TestService, 'answer'>, reqId = first) =>
    as.answer(leaseApi.deleteFundAccount, { reqId }).msg

  // No money has moved yet, so this first comparison is what gives 甲户 its balance of 500.
  compare(500)
  expect(remove(service)).toBe('该账户余额为￥500.00，不能删除')
  const clerk = signIn('member')
  does(() => {
    // This role lets the clerk reach the deletion but not see money, so the refusal leaves out the
    // amount that the first one names.
    const roleIds = [w.add('Role', { name: '助理', status: 1, functionIds: ['资金账户'] }).id]
    w.put('EnterpriseEmp', clerk.w.member!.id, { roleIds })
  })
  expect(remove(clerk)).toBe('该账户仍有余额，不能删除')
  // Moves the whole 500, which leaves 甲户 at zero, so the next refusal depends on the payment under
  // review alone.
  transfer(first, second)
  const payment = does(() => w.add('Payment', { fkAccountId: first, stage: 'review' }))
  expect(remove(service)).toBe('该账户有流水待复核，不能删除')
  does(() => w.put('Payment', payment.id, { stage: 'returned' }))
  // The returned payment still refers to 甲户, which is therefore kept with status 0, while 丙户 has
  // no references and is removed. The answer is the same for both.
  expect([remove(service), remove(service, unused)]).toEqual(['操作成功', '操作成功'])

  expect(ask(leaseApi.listShowFundAccount, { fkCompanyId })).toMatchObject([{ id: second }])
  expect(ask(leaseBaseApi.getSelListFormAccount, { fkCompanyId })).toMatchObject([{ fkAccountId: second }])
  const gone = '账户“甲户”已删除，不能再使用'
  expect([compare(1), transfer(second, first).msg]).toEqual([gone, gone])
  const [receipt] = ask(leaseBaseApi.getPageListFlow, { code: 914 })
  const booked = { status: 3, cashDate: w.today, fkAccountId: first, ids: [receipt.id] }
  expect(answer(leaseBaseApi.receiveRentFlow, booked).msg).toBe(gone)

  ask(leaseApi.updateFiliale, { id: fkCompanyId, status: 0 })
  // Stopped companies come last, and at(-2) finds this one because another stopped company follows
  // it. Its account in use precedes the deleted one, which is marked by status 0.
  expect(ask(leaseApi.getCompanyAccount).at(-2)).toMatchObject({
    fkCompanyName: '新公司',
    status: 0,
    accountList: [{ id: second }, { id: first, status: 0 }],
  })
  const sheet = ask(leaseBaseApi.getPageStaticFlowByCompany).retList.at(-1)
  // The lengths must match, so the deleted account, now at zero, has no line here.
  expect(sheet.inFeeList).toMatchObject([{ id: second, surplusAmountVal: 500 }])
  // it comes back with its money
  ask(workOvertimeApi.delOhterFlow, { reqId: w.all('RentTransfer').at(-1)!.id, note: '转错账户' })
  // No call restores 甲户: undoing the transfer is enough for it to be listed again.
  expect(ask(leaseApi.listShowFundAccount, { fkCompanyId })).toMatchObject([{ id: second }, { id: first }])
})

test('a team’s own subject is in every tree, under its parent and for the same forms', () => {
  const { ask } = service
  const first = ask(appApi.getRentFeeItemInfo, { type: 2 }).find(({ name }: { name: string }) => name === '装修维修')
  const seed = { type: 2, level: '2', parentId: first.id, parentName: first.name }
  const second = ask(appApi.addRentFeeItem, { ...seed, name: '幕墙' })
  const third = ask(appApi.addRentFeeItem, { type: 2, level: '3', parentId: second.id, name: '玻璃' })

  // Reduces a tree to the added second-level subject, whichever parent it hangs under, so the
  // assertions needn't spell out the other subjects.
  const under = (endpoint: Endpoint<any>, query: object) =>
    ask(endpoint, query).flatMap(({ child }: any) => child.filter(({ id }: { id: string }) => id === second.id))
  expect(under(appApi.getRentFeeItemInfo, { type: null })).toMatchObject([{ child: [{ id: third.id }] }])
  const chosen = [{ parentName: '装修维修', childThree: [{ id: third.id, parentName: '幕墙' }] }]
  // This tree calls its third level childThree and gives each entry a parentName, which was not
  // sent when 玻璃 was added.
  expect(under(leaseBaseApi.listCourseOption, { type: 2, module: '5' })).toMatchObject(chosen)
  // No module was sent with the subject. It is offered for 5 and not for 6 because it follows its
  // parent.
  expect(under(leaseApi.listShowFreeItem, { type: 2, module: 6 })).toEqual([])
  const flat = { level: '2', type: '2', module: 5 }
  expect(names(ask(leaseApi.listFreeItem, flat))).toContain('幕墙')
  expect(names(ask(leaseApi.listFreeItem, flat))).not.toContain('玻璃')
})

test('subjects need a valid parent, built-in ones cannot be changed, and each change is logged', () => {
  const { answer, ask } = service
  const [first] = ask(appApi.getRentFeeItemInfo, { type: 1 })
  // Starts from a valid second-level subject, so each case below spoils just one field.
  const add = (body: object) =>
    answer(appApi.addRentFeeItem, { type: 1, level: 2, parentId: first.id, name: '赞助', ...body })
  expect(add({ name: '' }).msg).toBe('请填写科目项名称')
  expect(add({ parentId: '' }).msg).toBe('请选择上级科目')
  // The parent exists but has type 1, so a subject of type 2 can't hang under it.
  expect(add({ type: 2 }).msg).toBe('请选择上级科目')
  expect(answer(appApi.updateRentFeeItem, { ...first.child[0], name: 'X' }).msg).toBe('系统自带，不可更改')
  expect(answer(leaseApi.deleteFreeItem, { reqId: first.child[0].id }).msg).toBe('系统自带，不可更改')

  const before = ask(workOvertimeApi.getFeeLog).length
  const { data: subject } = add({})
  ask(appApi.updateRentFeeItem, { ...subject, name: '冠名' })
  // A subject can't be its own parent. This refused change must leave no entry in the log, or the
  // count below would be 4.
  expect(answer(appApi.updateRentFeeItem, { ...subject, level: 3, parentId: subject.id }).msg).toBe('请选择上级科目')
  ask(leaseApi.deleteFreeItem, { reqId: subject.id })
  const log = ask(workOvertimeApi.getFeeLog)
  // Three changes went through: adding, renaming and deleting. The newest entry is first, and the
  // deletion gives the name that the subject had last.
  expect([log.length - before, log[0]]).toMatchObject([3, { createName: '林晓', notes: '删除科目“冠名”' }])
  expect(log[1].notes).toBe('修改科目“赞助”为“冠名”')
})

test('a subject that only a settlement names is in use', () => {
  const { answer, ask, does, w } = service
  const { parentId } = w.by('RentFeeItem', 'name', '押金支出')[0]!
  const subject = ask(appApi.addRentFeeItem, { type: 2, level: 2, parentId, name: '装修押金' })
  const settlement = w.all('RentContractBill').find(({ feeItemList }) => feeItemList)!
  const [line] = settlement.feeItemList!
  // The line keeps its other values and just names the new subject, so the settlement is what the
  // deletion has to run into.
  does(() => w.put('RentContractBill', settlement.id, { feeItemList: [{ ...line!, fkFeeItemId: subject.id }] }))
  ask(appApi.updateRentFeeItem, { ...subject, name: '退钥匙押金' })
  expect(meaningOf(w, subject.id)).toBe('deposit')
  expect(answer(leaseApi.deleteFreeItem, { reqId: subject.id }).msg).toBe('该记录已被使用，不能删除')
})

test('pinned notices come first in the list, the newest one on the home page, and members are told of it', () => {
  const { ask } = service
  const add = (title: string, expireDate = '2027-01-01') =>
    ask(leaseApi.addNotice, { title, content: '。', expireDate })
  // The array is built first, so both notices exist before either is pinned, and 新 is pinned last.
  for (const notice of [add('旧'), add('新')]) ask(leaseApi.updateNotice, { ...notice, top: 1 })
  add('过期', '2026-12-21')
  // Editing the content of each notice, pinned or not, must neither unpin it nor change the order.
  for (const notice of ask(leaseApi.listNotice)) ask(leaseApi.updateNotice, { ...notice, content: '改' })
  const titles = (endpoint: Endpoint<any>) => ask(endpoint).map(({ title }: { title: string }) => title)
  expect(titles(leaseApi.listNotice).slice(0, 2)).toEqual(['新', '旧'])
  expect(titles(leaseApi.listNotice)).toContain('过期')
  expect(titles(leaseApi.listShowNotice)).not.toContain('过期')
  add('更新')
  // The newest notice isn't pinned, so it leads the home page but stays behind 新 in the list.
  expect([titles(leaseApi.listNotice)[0], titles(leaseApi.listShowNotice)[0]]).toEqual(['新', '更新'])
  expect(service.signIn('member').ask(appApi.getMessage)[0].messagesList[0].header).toBe('通知：更新')
})

// 4 is kept, while 10 and a missing type both become 8.
test.each([
  [4, 4],
  [10, 8],
  [undefined, 8],
])('a contact added with type %s gets type %s', (type, stored) => {
  expect(service.ask(leaseApi.addCompanyer, { name: '甲', type })).toMatchObject({ type: stored })
})

test('subjects added by a new version reach every team, and renamed ones keep their id', () => {
  const { does, w } = service
  const subject = (key: string) => w.by('RentFeeItem', 'key', key)[0]
  // Read before the changes below, so this is the revision that the record had when the service
  // opened.
  const { id, revision } = subject('水费')!
  // Imitates a service from before the new version: one shared subject is missing and another has
  // a different name. The team's own 利息支出 has no key or level, so as it stands it can't pass for
  // the delivered one.
  does(() => {
    w.root.remove('RentFeeItem', subject('利息支出')!.id)
    w.root.put('RentFeeItem', id, { name: '自来水费' })
    w.add('RentFeeItem', { name: '利息支出' })
    deliverSubjects(w.root)
  })
  expect(subject('利息支出')).toMatchObject({ name: '利息支出', level: 2 })
  expect(subject('水费')).toMatchObject({ id, name: '水费' })
  expect(revision).toMatch(/\.1$/) // unchanged records keep their revision
})
