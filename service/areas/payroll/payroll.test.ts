// @vitest-environment node
import { expect, test } from 'vitest'
import { appApi } from '../../../src/api/appApi'
import { leaseApi } from '../../../src/api/leaseApi'
import { leaseBaseApi } from '../../../src/api/leaseBaseApi'
import { loginApi } from '../../../src/api/loginApi'
import { mobileApi } from '../../../src/api/mobileApi'
import { newfunctionApi } from '../../../src/api/newfunctionApi'
import { roleShiftApi } from '../../../src/api/roleShiftApi'
import { workOvertimeApi } from '../../../src/api/workOvertimeApi'
import type { RentWageBill, RentWageBillEmp, WageFeeItem } from '../../../src/records/wage'
import { openService } from '../../../tests/service'
import { changeFromToday } from '../../model/history'
import { endMembership } from '../../model/membership'

/**
 * This must not lie after the month of the service's clock, or ensureWageSheet refuses it with
 * 请选择工资年月.
 */
const month = '2026-12'
const agree = { status: 3, memo: '' }
/**
 * The memo comes back in audit entries and in the news about former payments, where tests look for
 * it.
 */
const refuse = { status: 4, memo: '账号有误' }
const picture = { baseCode: `data:image/png;base64,${Buffer.from('png').toString('base64')}` }

/** A sheet of the second company for the administrator, the member and a third person, 5,000 each and 300 deducted. */
async function begin() {
  // Each call opens a service of its own, so that tests share no sheets.
  const service = await openService()
  const { ask, id, signIn } = service
  const member = signIn('member')
  const sheetOf = { fkCompanyId: id('company.second'), yearMonthVal: month }
  // The order fixes the indexes used by all tests below: 0 is the administrator, 1 the member and
  // 2 the third person.
  const people = [service.w.member!.id, member.w.member!.id, id('staff.leasing')]
  const { inFeeItemList, outFeeItemList } = ask(leaseBaseApi.getObjRentFeeItemByWage, { ...sheetOf, empTag: 2 })
  // Items other than these two get 0 rather than '', because withTypedAmounts refuses an item to
  // be typed that has no valid amount. A wage of 5,000 gives 5000 - 300 = 4700 net, and 14100 for
  // three lines.
  const items = (wage: number) =>
    [...inFeeItemList, ...outFeeItemList].map((item: WageFeeItem) => ({
      ...item,
      amount: { 基本工资: wage, 个人社保: 300 }[item.fkFeeItemName] ?? 0,
    }))
  // The first call creates the sheet; the next two find it as the current draft of that company
  // and month.
  for (const objPersonId of people)
    ask(leaseBaseApi.addRentWageBillEmp, { ...sheetOf, objPersonId, empTag: 2, empFeeFormList: items(5000) })
  const { id: reqId } = ask(leaseBaseApi.getDetailRentWageBillByYearMonth, sheetOf)
  // Asks the service again on each call, so line and confirm, which build on it, work with the
  // present state and not with that of the start.
  const read = (): RentWageBill & { id: string } => ask(leaseBaseApi.getDetailRentWageBill, { reqId })
  const line = (index: number) => read().empList[index] as RentWageBillEmp & { id: string }
  // This is the manual confirmation by a clerk, so it sets sureTag without any signature.
  const confirm = (index: number) => ask(newfunctionApi.editWageSureTag, { id: line(index).id })
  const account = { cashDate: '2026-12-22', fkAccountId: id('account.second'), picPaths: '' }
  return { ...service, member, sheetOf, items, read, line, confirm, account }
}

test('a refused wage payment can be corrected, signed and paid again, while the others are paid once', async () => {
  const { ask, answer, does, w, items, read, line, confirm, account } = await begin()
  const { id } = read()
  // Uses answer instead of ask, because a refusal is expected here and its message is compared.
  const submit = () => answer(leaseBaseApi.saveRentWageBill, { id, status: 2 })
  // The tests use queryType 20 for what waits for approval and 21 for what waits for payment. The
  // result is undefined if the sheet isn't in that queue.
  const waits = (queryType: number): { id: string; totalAmount: number } =>
    ask(leaseBaseApi.getPageListRentWageBill, { queryType }).find((row: RentWageBill) => row.id === id)
  confirm(0)
  // Only the first line is confirmed at this point, so saveRentWageBill names the other two and
  // submits nothing.
  expect(submit().msg).toBe('周敏、陈嘉禾尚未确认工资')
  for (const index of [1, 2]) confirm(index)
  submit()
  expect(answer(leaseBaseApi.delRentWageBillEmp, { reqId: line(0).id }).msg).toBe('工资单已提交，请先撤回')
  expect(waits(20).totalAmount).toBe(14100)
  ask(leaseBaseApi.auditRentWageBill, { ...agree, ids: [id] })

  // One line is paid and the next refused, while the third is left alone. The refusal sends the
  // whole sheet back with status 4, yet payTag keeps the three apart: 2 for the paid line, 0 for
  // the refused one and 1 for the one that can still be paid.
  ask(leaseBaseApi.payRentWageFlow, { ...agree, ...account, ids: [line(0).id] })
  ask(leaseBaseApi.payRentWageFlow, { ...refuse, ids: [line(1).id] })
  expect(read()).toMatchObject({ status: 4, empList: [{ payTag: 2 }, { payTag: 0 }, { payTag: 1 }] })
  // delWageBill checks all lines before it deletes the first, so the paid line keeps the whole
  // sheet in place.
  const discarded = answer(workOvertimeApi.delWageBill, { reqId: id })
  expect(discarded.msg).toBe('林晓的工资已在付款中，不能修改')
  // The refusal carries the name of the person concerned, and the entry after it shows that a
  // payment is still awaited for the third line.
  expect(read().auditList?.slice(-2)).toMatchObject([{ curAuditMemo: '周敏：账号有误' }, { waitsFor: '付款' }])
  const edit = (index: number) =>
    answer(leaseBaseApi.editRentWageBillEmp, { id: line(index).id, empFeeFormList: items(5100) })
  expect(edit(0).msg).toBe('林晓的工资已在付款中，不能修改')
  edit(1)
  // Editing put noConfirmation on the line, so it has to be confirmed again before the sheet can
  // be submitted.
  expect([line(1).sureTag, submit().msg]).toEqual([0, '周敏尚未确认工资'])
  confirm(1)
  submit()
  // The sheet is in both queues at once: the corrected line waits for approval with 5100 - 300 =
  // 4800, and the untouched third one for payment with 4700.
  expect([waits(20).totalAmount, waits(21).totalAmount]).toEqual([4800, 4700])
  ask(leaseBaseApi.auditRentWageBill, { ...agree, ids: [id] })
  // Passing the sheet's id pays the two lines that are left and skips the one paid before. The
  // total is 4700 + 4800 + 4700 = 14200.
  ask(leaseBaseApi.payRentWageFlow, { ...agree, ...account, ids: [id] })
  expect([read().status, read().totalAmount]).toEqual([5, 14200])
  expect(answer(leaseBaseApi.payRentWageFlow, { ...agree, ...account, ids: [id] }).code).not.toBe(200)

  const accounts = () => read().empList.map(({ accountNo }) => accountNo)
  const paidTo = accounts()
  // New account numbers on the cards must not alter what a paid sheet says about where the money
  // went.
  for (const { objPersonId } of read().empList)
    does(() => w.put('EnterpriseEmp', objPersonId, { accountNo: '6222000000000000' }))
  // The second value makes sure that there were account numbers to compare; two lists of empty
  // values would be equal as well.
  expect([accounts(), paidTo.filter(Boolean).length > 0]).toEqual([paidTo, true])

  const flow = ask(leaseBaseApi.getPageListRentWageFlow, { queryType: 21, name: '周敏' })[0]
  ask(leaseBaseApi.reviewRentWageFlow, { ...agree, ids: [flow.id] })
  expect([flow.amount, line(1).financeStatus]).toEqual([4800, 1])
})

test('whoever pays wages reads which have left before, and when, even if their sheet was entered anew', async () => {
  const { ask, w, sheetOf, items, read, line, confirm, account } = await begin()
  // Submits and approves in one go. It needs confirmed lines, since saveRentWageBill refuses the
  // others.
  const approve = (sheet: { id: string }) => {
    ask(leaseBaseApi.saveRentWageBill, { id: sheet.id, status: 2 })
    ask(leaseBaseApi.auditRentWageBill, { ...agree, ids: [sheet.id] })
  }
  // Puts the news of the sheet's row in the payment queue first, followed by that of each line, so
  // one array covers both places.
  const news = ({ id }: { id: string }) => [
    ask(leaseBaseApi.getPageListRentWageBill, { queryType: 21 }).find((row: RentWageBill) => row.id === id).accountNews,
    ...ask(leaseBaseApi.getDetailRentWageBill, { reqId: id }).empList.map((one: RentWageBillEmp) => one.accountNews),
  ]
  for (const index of [0, 1, 2]) confirm(index)
  approve(read())
  const paid = [line(0).id, line(1).id]
  ask(leaseBaseApi.payRentWageFlow, { ...agree, ...account, ids: paid })
  const flows = paid.map((id) => w.by('Payment', 'billId', id)[0]!.id)
  // The review refuses both flows, which makes their lines payable again although money has left
  // the account.
  ask(leaseBaseApi.reviewRentWageFlow, { ...refuse, ids: flows })
  // Two payments of 4,700 make the 9,400 of the sheet. The patterns start with the amount and end
  // with the reviewer's memo, leaving the words between them open.
  const [sum, each] = ['9,400.00', '4,700.00'].map((amount) => expect.stringMatching(`^已付款${amount}元.*账号有误`))
  expect(news(read())).toEqual([sum, each, each, ''])

  // Refusing the payment of the sheet makes it editable, which delWageBill requires.
  ask(leaseBaseApi.payRentWageFlow, { ...refuse, ids: [read().id] })
  const people = read().empList.map(({ objPersonId }) => objPersonId)
  ask(workOvertimeApi.delWageBill, { reqId: read().id })
  // deleteLine removed the returned payments but kept the decisions under wageKey, which is made
  // of company, month and person. Adding the same person for the same month moves them to the new
  // line, and that is why the news below is the same as before.
  for (const objPersonId of people)
    ask(leaseBaseApi.addRentWageBillEmp, { ...sheetOf, objPersonId, empTag: 2, empFeeFormList: items(5000) })
  const anew = ask(leaseBaseApi.getDetailRentWageBillByYearMonth, sheetOf)
  for (const { id } of anew.empList) ask(newfunctionApi.editWageSureTag, { id })
  approve(anew)
  expect(news(anew)).toEqual([sum, each, each, ''])

  // The cashDate after the spread replaces the one in account. It differs from the other dates in
  // this test, so paidOn can be told from them.
  ask(leaseBaseApi.payRentWageFlow, { ...agree, ...account, cashDate: '2026-11-20', ids: [anew.id] })
  const [first] = w.by('Payment', 'billId', anew.empList[0].id)
  ask(workOvertimeApi.delOhterFlow, { reqId: first!.id, note: '科目有误' })
  // No new confirmation is needed, since deleting a flow leaves the amounts of the line unchanged.
  approve(anew)
  expect(ask(leaseBaseApi.getDetailRentWageBill, { reqId: anew.id }).empList[0].paidOn).toBe('2026-11-20')
})

test('the queue and the payment of wages show the net amount that the members get', async () => {
  const { ask, items, read, line, confirm, account } = await begin()
  // Adds the company's own insurance share of 1,200, which is part of the cost but not of what the
  // person receives.
  const insured = (wage: number) =>
    items(wage).map((item) => (item.fkFeeItemName === '公司社保' ? { ...item, amount: 1200 } : item))
  // more is deducted from the second than they earn
  for (const [index, wage] of [8000, 100].entries())
    ask(leaseBaseApi.editRentWageBillEmp, { id: line(index).id, empFeeFormList: insured(wage) })
  // Confirming comes after the edits, because a change of amounts takes a confirmation back.
  for (const index of [0, 1, 2]) confirm(index)
  const { id } = read()
  ask(leaseBaseApi.saveRentWageBill, { id, status: 2 })
  ask(leaseBaseApi.auditRentWageBill, { ...agree, ids: [id] })
  const row = () => ask(leaseBaseApi.getPageListRentWageBill, { queryType: 21 }).find((row: any) => row.id === id)
  // The first line costs 8000 - 300 + 1200 = 8900 and pays out 7700. The second costs 100 - 300 +
  // 1200 = 1000 and pays out 0, not -200. With 4700 for the third, the totals are 14600 and 12400.
  expect(row()).toMatchObject({ totalAmount: 14600, ownAmount: 12400 })
  ask(leaseBaseApi.payRentWageFlow, { ...agree, ...account, ids: [line(0).id] })
  // Without the paid line, 1000 + 4700 = 5700 and 0 + 4700 = 4700 remain.
  expect(row()).toMatchObject({ totalAmount: 5700, ownAmount: 4700 })
  const [flow] = ask(leaseBaseApi.getPageListRentWageFlow, { queryType: 21, name: '林晓' })
  expect(ask(leaseBaseApi.getDetailRentWageFlow, { reqId: flow.id })).toMatchObject({ amount: 8900, ownAmount: 7700 })
})

test('a cashier without the function for wage sheets is not offered to change a returned one', async () => {
  const { ask, does, w, member, read, confirm } = await begin()
  for (const index of [0, 1, 2]) confirm(index)
  ask(leaseBaseApi.saveRentWageBill, { id: read().id, status: 2 })
  // The sheet is refused before the role changes, so both readers see the same returned sheet with
  // status 4 and differ in ofOthers alone.
  ask(leaseBaseApi.auditRentWageBill, { ...refuse, ids: [read().id] })
  does(() => {
    // The role has the function for paying wages and none for entering them.
    const { id } = w.add('Role', { name: '出纳', status: 1, functionIds: ['工资支付'] })
    w.put('EnterpriseEmp', member.w.member!.id, { roleIds: [id] })
  })
  const seen = [ask, member.ask].map((one) => one(leaseBaseApi.getDetailRentWageBill, { reqId: read().id }))
  expect(seen).toMatchObject([
    { status: 4, ofOthers: false },
    { status: 4, ofOthers: true },
  ])
})

test('a line shows the current name and phone of its person until the wages are confirmed', async () => {
  const { ask, does, w, member, line } = await begin()
  // Taken once at the start, since the line keeps its id while the name on the card changes.
  const { id, objPersonId } = line(1)
  const correct = (name: string) => does(() => w.put('EnterpriseEmp', objPersonId, { name, mobile: '13900139000' }))
  correct('周敏敏')
  expect(member.ask(workOvertimeApi.perWage, { retId: id })).toMatchObject({ empName: '周敏敏', mobile: '13900139000' })
  // Confirming copies the person's fields into the line through wagePersonFields. The correction
  // after it reaches the card but no longer the line.
  ask(newfunctionApi.editWageSureTag, { id })
  correct('周敏')
  expect([line(1).objPersonName, line(1).mobile]).toEqual(['周敏敏', '13900139000'])
  // Sending the same line twice must leave one message, not two.
  for (const _ of [1, 2]) ask(workOvertimeApi.sendWageToPer, { ids: [line(0).id] })
  expect(w.by('Message', 'fkBillId', line(0).id)).toHaveLength(1)
})

/**
 * The first four are ways to move somebody who has a department; in the last case there is none to
 * begin with.
 */
const changes = ['on a card', 'in a list', 'as theirs is dissolved', 'as they return', 'having had none'] as const
test.each(changes)('a payslip names the department at the end of its month if another follows %s', async (how) => {
  const { ask, does, id, items, line, sheetOf, w } = await begin()
  const [objPersonId, lastMonth] = [id('staff.leasing'), { ...sheetOf, yearMonthVal: '2026-11' }]
  // This has to precede the reading of person, so that former is undefined in this case.
  if (how === 'having had none') does(() => w.put('EnterpriseEmp', objPersonId, { departmentId: '' }))
  const person = w.need('EnterpriseEmp', objPersonId)
  const former = w.get('RentDepartment', person.departmentId)
  // Any department other than the former one will do, as the test compares names only.
  const next = w.all('RentDepartment').find((one) => one.id !== former?.id)!
  const put = () => ask(appApi.dAddUserListOrUserAddD, { departmentId: next.id, userIdList: [objPersonId] })
  // The line for November is added before the move, and the one for December exists since begin,
  // so the same move is seen from both months.
  ask(leaseBaseApi.addRentWageBillEmp, { ...lastMonth, objPersonId, empTag: 2, empFeeFormList: items(5000) })
  if (how === 'on a card') ask(roleShiftApi.editEmp, { ...person, departmentId: next.id })
  else if (how === 'as they return') {
    // The membership ends and starts again in another department, so the former one has to come
    // from the person's history and not from the present card.
    does(() => endMembership(w.root, w.team, person))
    ask(loginApi.userListAdd, { ...person, revision: '', departmentId: next.id, roleIdList: person.roleIds })
  } else {
    // Dissolving the department leaves the person without one until put assigns the next.
    if (how === 'as theirs is dissolved') ask(appApi.deleteDepartmentUser, { rentDepartment: former })
    put()
  }
  const [then] = ask(leaseBaseApi.getDetailRentWageBillByYearMonth, lastMonth).empList
  // The November payslip keeps the former department and the December one names the next. Somebody
  // who had none in November gets the next one there too, which is the case for former ?? next.
  expect([then.departmentName, line(2).departmentName]).toEqual([(former ?? next).name, next.name])
})

test('wages cannot be sent to a member who has left, and are sent to the others after a manual confirmation', async () => {
  const { answer, does, w, line, confirm } = await begin()
  const [first, second, gone] = [0, 1, 2].map(line)
  // The third person leaves after the sheet was entered, so their line is still on it.
  does(() => w.put('EnterpriseEmp', gone!.objPersonId, { status: 0 }))
  const send = (...some: { id: string }[]) =>
    answer(workOvertimeApi.sendWageToPer, { ids: some.map(({ id }) => id) }).msg
  // Messages are counted by header over all recipients, and compared with the count before, so
  // that those already stored don't matter.
  const told = () => w.all('Message').filter(({ header }) => header === '工资单确认').length
  const before = told()
  // One person who can't be reached stops the whole sending: the count is unchanged, and the
  // message says what to do with that line.
  expect([send(first!, second!, gone!), told()]).toEqual([
    '陈嘉禾已离职，收不到信息，请点其姓名下的“手动确认”；无需发放的，点右侧图标移除',
    before,
  ])
  confirm(2)
  // Once the third line is confirmed by hand, the other two get one message each.
  expect([send(first!, second!), told()]).toEqual(['操作成功', before + 2])
})

test('a member whose wages a clerk has confirmed is not asked to sign them, even by a page opened before', async () => {
  const { ask, w, line, confirm } = await begin()
  const ids = [0, 1].map((index) => line(index).id)
  const asked = () => ids.map((id) => w.by('Message', 'fkBillId', id).length)
  ask(workOvertimeApi.sendWageToPer, { ids })
  confirm(0)
  // The confirmation also deleted the request to sign that was already sent for the first line.
  expect(asked()).toEqual([0, 1])
  // The page still sends both ids. The confirmed line gets no new request, and the open one no
  // second message.
  ask(workOvertimeApi.sendWageToPer, { ids })
  expect(asked()).toEqual([0, 1])
})

test('a signature for wages is refused or void when the amounts have changed since they were shown', async () => {
  const { ask, answer, w, member, items, line } = await begin()
  const { id } = line(1)
  // The upload returns the stored path in msg, and that path is what perSureWage expects as
  // imgPath.
  const sign = (): string => member.answer(workOvertimeApi.uploadPicByBase, picture).msg!
  const submit = (imgPath: string) => member.answer(workOvertimeApi.perSureWage, { retId: id, imgPath })
  // The clerk's form is opened here, before the member looks at the payslip. Looking must not make
  // this revision outdated, which is why the edit below succeeds with it.
  const { revision } = w.need('RentWageBillEmp', id)
  member.ask(workOvertimeApi.perWage, { retId: id })
  expect(answer(leaseBaseApi.editRentWageBillEmp, { id, revision, empFeeFormList: items(4000) }).code).toBe(200)
  // The edit came after the member had been shown 5,000, so signing is refused until the payslip
  // is opened again.
  expect(submit(sign()).msg).toBe('工资明细已变更，请核对后重新签名')

  member.ask(workOvertimeApi.perWage, { retId: id })
  // A path that didn't come from an upload doesn't count as a signature.
  expect(submit('upload/else.png').msg).toBe('请签名')
  expect(submit(answer(workOvertimeApi.uploadPicByBase, picture).msg!).msg).toBe('请签名') // somebody else's
  expect([submit(sign()).code, line(1).sureTag]).toEqual([200, 1])
  // The same 4,000 is saved again. editRentWageBillEmp compares the items and writes nothing if
  // they are equal, so the signature stays; the 4,500 below voids it.
  ask(leaseBaseApi.editRentWageBillEmp, { id, empFeeFormList: items(4000) })
  expect(line(1).sureTag).toBe(1)
  ask(leaseBaseApi.editRentWageBillEmp, { id, empFeeFormList: items(4500) })
  expect(line(1).sureTag).toBe(0)
})

test('a member without functions for wages sees only their own line, and cannot decide on any', async () => {
  const { member, read, line, sheetOf, confirm, ask } = await begin()
  const { id } = read()
  const [own, other] = [line(1), line(0)]
  const seen: RentWageBill = member.ask(leaseBaseApi.getDetailRentWageBill, { reqId: id })
  expect(seen.empList.map(({ objPersonName }) => objPersonName)).toEqual(['周敏'])
  // The total is left out as well, since with three lines it would tell something about the
  // others.
  expect(seen.totalAmount).toBeUndefined()
  expect(read().empList.map(({ accountNo }) => accountNo)).toContain('6214830212345678') // needed for paying
  for (const index of [0, 1, 2]) confirm(index)
  // The sheet is submitted first, so that there is something to decide on when the member tries to
  // approve it below.
  ask(leaseBaseApi.saveRentWageBill, { id, status: 2 })

  // Each call has to be refused by its own method, so a new way to read or change wages deserves a
  // line here.
  const refused = [
    member.answer(workOvertimeApi.perWage, { retId: other.id }),
    member.answer(leaseBaseApi.getDetailRentWageBillByYearMonth, sheetOf),
    member.answer(leaseBaseApi.getPageListRentWageBill, { queryType: 10 }),
    member.answer(leaseBaseApi.editRentWageBillEmp, { id: own.id, empFeeFormList: [] }),
    member.answer(newfunctionApi.editWageSureTag, { id: own.id }),
    member.answer(leaseBaseApi.auditRentWageBill, { ...agree, ids: [id] }),
    member.answer(workOvertimeApi.myWage, { yearMonth: 2026, switchType: 10, objPersonId: 'all' }),
    member.answer(appApi.getHolderList, { companyId: sheetOf.fkCompanyId }),
    member.answer(appApi.addHolder, [{ companyId: sheetOf.fkCompanyId, peopleId: own.objPersonId, ratio: '100' }]),
    member.answer(leaseApi.listInvest),
    member.answer(workOvertimeApi.itemStardListNew, { empTag: 1 }),
  ]
  // Filtering for successes makes a failure show the answers that got through.
  expect(refused.filter(({ code }) => code === 200)).toEqual([])
  // The approval queue is open to every member and is merely empty for this one, unlike queryType
  // 10 above, which is refused.
  expect(member.ask(leaseBaseApi.getPageListRentWageBill, { queryType: 20 })).toEqual([])
})

test('members named for paying or copies see the wages, and only who may know a wage is told of it', async () => {
  const { ask, does, w, id, member, signIn, read, line, confirm, account } = await begin()
  const [me, colleague] = [member.w.member!.id, id('staff.leasing')]
  // Signs in anew for each reading, because what the member may see changes with every process
  // added below.
  const seen = () => signIn('member').ask(leaseBaseApi.getDetailRentWageBill, { reqId: read().id })
  for (const index of [0, 1, 2]) confirm(index)
  // Process 106 is for approving sheets and 108 for paying them. The member is named for copies
  // only, which is enough to see all lines but no account numbers.
  does(() => w.add('RentProcess', { processId: 106, levels: [{ empIds: [], ccIds: [me] }] }))
  ask(leaseBaseApi.saveRentWageBill, { id: read().id, status: 2 })
  expect(seen().empList).toHaveLength(3)
  expect(seen().empList[1]).not.toMatchObject({ accountNo: expect.anything() })
  // Written directly, because the manual confirmation stores no signature that could be hidden.
  does(() => w.put('RentWageBillEmp', line(0).id, { signPath: 'upload/signature.png' }))
  expect(seen().empList[0]).not.toMatchObject({ signPath: expect.anything() })

  // The member is now one of those who pay, and the colleague gets copies.
  const payers = { empIds: [w.member!.id, me], ccIds: [colleague], flowFlag: 1 }
  does(() => w.add('RentProcess', { processId: 108, levels: [payers] }))
  ask(leaseBaseApi.auditRentWageBill, { ...agree, ids: [read().id] })
  // Whoever pays needs the account numbers, but still gets no phone numbers.
  expect(seen().empList.map(({ accountNo }: RentWageBillEmp) => accountNo)).toContain('6214830212345678')
  expect(seen().empList[1]).not.toMatchObject({ mobile: expect.anything() })

  // One of the two paid lines is the colleague's own.
  for (const index of [0, 2]) ask(leaseBaseApi.payRentWageFlow, { ...agree, ...account, ids: [line(index).id] })
  const { id: reqId } = w.by('Payment', 'billId', line(0).id)[0]!
  expect(signIn('member').ask(leaseBaseApi.getDetailRentWageFlow, { reqId }).amount).toBe(4700)
  const copies = w.by('Message', 'toId', colleague).filter(({ header }) => header === '审核抄送')
  // The colleague is named for copies of both payments but is told only of their own wage, as the
  // other line belongs to somebody else.
  expect(copies.map(({ objPerson }) => objPerson)).toEqual(['陈嘉禾'])
})

test('the heir of a wage approver sees the wages and can approve them', async () => {
  const { ask, member, read, confirm, id } = await begin()
  const approver = id('staff.finance')
  const rentProcessObjList = [{ levelName: '财务审核', objId: approver, objccId: [] }]
  ask(appApi.addRentProcessObj, { rentProcess: { fkProcessId: '106' }, rentProcessObjList })
  for (const index of [0, 1, 2]) confirm(index)
  ask(leaseBaseApi.saveRentWageBill, { id: read().id, status: 2 })
  const heir = member.w.member!
  // The handover happens while the sheet waits for the approver, so the pending decision has to
  // pass to the heir, not just the place in the process.
  ask(newfunctionApi.empdataToOtheremp, { fkEmpIdsource: approver, fkEmpIdTraget: heir.id })
  // The heir's roles are saved unchanged, so the access below can't come from a new role.
  ask(roleShiftApi.reSelectRole, { id: heir.id, roleIds: heir.roleIds })
  ask(mobileApi.unbindEmp, { id: approver })

  const { answer, ask: asked } = member
  expect(asked(leaseBaseApi.getDetailRentWageBill, { reqId: read().id }).empList).toHaveLength(3)
  expect(answer(leaseBaseApi.auditRentWageBill, { ...agree, ids: [read().id] }).code).toBe(200)
})

// Works on the wages that openService already contains, hence no call of begin.
test('lists of flows never show a member the wages of a colleague, whatever the query', async () => {
  const { signIn, w, id } = await openService()
  const { answer, ask } = signIn('member')
  const line = w.by('RentWageBillEmp', 'objPersonId', id('staff.leasing'))[0]!
  const [payment] = w.by('Payment', 'billId', line.id)
  // Keeps the flows that come from wages, which carry the code 4.
  const flows = (query = {}) =>
    ask(appApi.getAllFlowStaticByMonth, query).flatMap(({ dataList }: { dataList: { fromFlowTableCode: number }[] }) =>
      dataList.filter(({ fromFlowTableCode }) => fromFlowTableCode === 4),
    )
  // Wages of others appear as a number of employees instead of a name.
  expect(flows()[0]).toMatchObject({ objPersonName: expect.stringMatching(/^\d名员工$/) })
  // A search by name or person must find nothing, because a hit alone would tell whose wage is
  // behind the row.
  expect([flows({ keyWord: '陈嘉禾' }), flows({ personId: line.objPersonId })]).toEqual([[], []])
  const bills = ask(appApi.detailAllBill, { name: '陈嘉禾' })
  expect(JSON.stringify(bills)).not.toContain('工资')
  // queryType 43 gives the member the flows of their own wages and of nobody else's.
  const names = ask(leaseBaseApi.getPageListRentWageFlow, { queryType: 43 }).map((row: any) => row.objPersonName)
  expect(new Set(names)).toEqual(new Set(['周敏']))
  // Knowing the id of a payment isn't enough to open it, whichever of the three methods is asked.
  for (const detail of [leaseApi.detailFlow, leaseApi.getDetailRentContractBillPay, leaseBaseApi.getDetailRentWageFlow])
    expect(answer(detail, { reqId: payment!.id }).code).not.toBe(200)
})

test('members who may not see all wages of a sheet see neither its bank list nor whose wage was deleted', async () => {
  const { ask, does, w, member, signIn, read, line, confirm, account } = await begin()
  const { id } = read()
  for (const index of [0, 1, 2]) confirm(index)
  const copied = { empIds: [], ccIds: [member.w.member!.id], flowFlag: 1 }
  does(() => w.add('RentProcess', { processId: 108, levels: [copied] }))
  ask(leaseBaseApi.saveRentWageBill, { id, status: 2 })
  ask(leaseBaseApi.auditRentWageBill, { ...agree, ids: [id] })
  // The memo names two colleagues with their amounts, as a bank list would. It is stored with
  // every payment of the sheet, the member's own included.
  const voucher = { picPaths: 'upload/voucher.svg', memo: '林晓4700，陈嘉禾4700' }
  ask(leaseBaseApi.payRentWageFlow, { ...agree, ...account, ...voucher, ids: [id] })
  const told = w.by('Message', 'toId', copied.ccIds[0]).filter(({ header }) => header === '审核抄送')
  // The copy names who paid and the month, without amounts or the persons paid.
  expect(told.map(({ message }) => message)).toEqual(['林晓完成了2026年12月工资的付款'])
  does(() => {
    // The role lets the member list flows and read the log of deleted ones, but has no function
    // for wages.
    const role = w.add('Role', { name: '助理', status: 1, functionIds: ['流水明细', '删除流水'] })
    w.put('EnterpriseEmp', member.w.member!.id, { roleIds: [role.id] })
  })
  const reqId = w.by('Payment', 'billId', line(1).id)[0]!.id
  // Reads the same payment in three places: its detail, the list of wage flows and the list of all
  // flows.
  const seen = (as: typeof ask) => [
    as(leaseBaseApi.getDetailRentWageFlow, { reqId }),
    as(leaseBaseApi.getPageListRentWageFlow, { queryType: 42 }).find((row: any) => row.id === reqId),
    as(appApi.detailAllFlow).flatMap(({ list }: any) => list.filter((row: any) => row.id === reqId))[0],
  ]
  const { ask: asked } = signIn('member')
  expect(seen(ask)).toMatchObject([voucher, voucher, { memo: voucher.memo }])
  // The ids show that the member does get these rows. Without this check, the next line would also
  // pass on empty results.
  expect(seen(asked)).toMatchObject([{ id: reqId }, { id: reqId }, { id: reqId }])
  expect(JSON.stringify(seen(asked))).not.toMatch(/voucher|陈嘉禾/)

  // nor after one of these wages, booked by an earlier version, was refused and paid again, on whichever side of the update
  const before = { ...voucher, registered: undefined }
  // The first round puts the payment in its former form before the refusal, the second again after
  // it, so that both orders are covered.
  for (const refusedBefore of [false, true]) {
    does(() => w.put('Payment', reqId, before))
    ask(leaseBaseApi.reviewRentWageFlow, { ...refuse, ids: [reqId] })
    if (refusedBefore) does(() => w.put('Payment', reqId, before))
    // Here a single line is paid, so the new picture concerns the member alone and may be shown to
    // them.
    ask(leaseBaseApi.payRentWageFlow, { ...agree, ...account, picPaths: 'upload/again.svg', ids: [line(1).id] })
    // The payment keeps its id when it is made again, so reqId still finds it.
    expect(seen(asked)).toMatchObject([{ picPaths: 'upload/again.svg' }, { id: reqId }, { id: reqId }])
    expect(JSON.stringify(seen(asked))).not.toMatch(/voucher|陈嘉禾/)
  }

  ask(workOvertimeApi.delOhterFlow, { note: '重复', reqId })
  // The log gives the date, the amount and the word for an employee, but no name.
  expect(asked(workOvertimeApi.delOhterFlowLog)[0].notes).toBe('重复（2026-12-22，员工，支出4700元）')
})

test('a team can add wage items, and new lines start with its standard amounts', async () => {
  const { ask, answer, sheetOf } = await begin()
  // Finds the subject of the staff group that empTag 2 stands for; the new item has to be its
  // child to appear among the items of that group.
  const [subject] = ask(appApi.getRentFeeItemInfo, { type: 2 }).flatMap(({ child }: { child: { name: string }[] }) =>
    child.filter(({ name }) => name === '销售人员工资'),
  )
  const added = { name: '业绩提成', type: 2, parentId: subject.id, parentName: subject.name, staticsType: 1 }
  ask(newfunctionApi.addfeeWage, added)
  const { retListIn, retListOut } = ask(workOvertimeApi.itemStardListNew, { empTag: 2 })
  // The built-in item comes first with flag 1. The added one is the last of the income, and
  // itemStardListNew gives it flag 2 because it has none of its own.
  expect([retListIn[0].flag, retListIn.at(-1)]).toMatchObject([1, { name: '业绩提成', flag: 2 }])
  const typed = (defaultVal: string) => [...retListIn, ...retListOut].map((item) => ({ ...item, defaultVal }))
  // The message names the first item with a wrong amount, and nothing is stored.
  expect(answer(workOvertimeApi.editItemStard, typed('x')).msg).toBe('请正确填写基本工资')
  ask(workOvertimeApi.editItemStard, typed('12.5'))
  const { inFeeItemList } = ask(leaseBaseApi.getObjRentFeeItemByWage, { ...sheetOf, empTag: 2 })
  // The amount is the stored text, and inputFlag 1 comes from ownItem.
  expect(inFeeItemList.at(-1)).toMatchObject({ fkFeeItemName: '业绩提成', amount: '12.5', inputFlag: 1 })

  // The item is renamed before it is deleted, so both must work by its id and not by its name.
  ask(appApi.updateRentFeeItem, { ...retListIn.at(-1), name: '提成' })
  ask(leaseApi.deleteFreeItem, { reqId: retListIn.at(-1).id })
  expect(ask(workOvertimeApi.itemStardListNew, { empTag: 2 }).retListIn).toHaveLength(retListIn.length - 1)
})

test('a member who left before a month starts with amounts of 0, since only a commission is due', async () => {
  const { ask, does, w, id } = await begin()
  const fkEmpId = id('staff.left')
  const asked = { fkEmpId, empTag: 2 }
  const amounts = (yearMonthVal: string): unknown[] => {
    const { inFeeItemList, outFeeItemList } = ask(leaseBaseApi.getObjRentFeeItemByWage, { ...asked, yearMonthVal })
    return [...inFeeItemList, ...outFeeItemList].map((item: WageFeeItem) => item.amount)
  }
  // In December at least one default amount isn't 0, so the zeros below result from the leaving
  // and not from missing defaults.
  expect(amounts('2026-12').some(Number)).toBe(true)
  // The set has one element, the number 0; an amount left at '' would fail here.
  expect(new Set(amounts('2027-01'))).toEqual(new Set([0]))
  // The person left at the end of October and is back from today on. The current card no longer
  // has a leaving date, so the answer for November has to come from its history.
  does(() => {
    w.put('EnterpriseEmp', fkEmpId, { leaveDate: '2026-10-31' })
    changeFromToday(w, 'EnterpriseEmp', fkEmpId, { leaveDate: '' }) // came back
  })
  expect(new Set(amounts('2026-11'))).toEqual(new Set([0]))
})

test('a payout to a shareholder is stored once a month, and can be changed where it was entered', async () => {
  const { ask, answer, sheetOf, read, line } = await begin()
  const { id, objPersonId, objPersonName } = line(0)
  const form = (amount: string) => ({ ...sheetOf, objPersonId, objPersonName, wageRollFormList: [{ amount }] })
  // The id is that of a wage line, not of a payout. updateWage finds no payout under it and
  // therefore adds one.
  ask(leaseApi.updateWage, { ...form('100'), id })
  const [payout] = read().payoutList!
  // The rows keep the amounts as typed, while payoutForm stores their sum as a number.
  expect(payout).toMatchObject({ objPersonId, amount: 100, wageRollFormList: [{ amount: '100' }] })
  // The same form sent again would add a second payout for this person, company and month, which
  // addPayout refuses.
  expect(answer(leaseApi.updateWage, { ...form('7'), id }).msg).toBe('林晓的分红已录入，请返回后修改')
  expect(answer(leaseApi.addWage, form('7')).code).not.toBe(200)
  // With the payout's own id, the stored one is changed and keeps that id.
  ask(leaseApi.updateWage, { ...payout, wageRollFormList: [{ amount: '120.5' }] })
  expect(read().payoutList).toMatchObject([{ id: payout!.id, amount: 120.5 }])
})

test('a company’s shares must add up to 100%, are stored as versions, and divide its dividends', async () => {
  const { answer, ask, id } = await openService()
  const company = { companyId: id('company.second'), companyName: '' }
  const [one, two] = ask(appApi.shareholderList)
  const row = (peopleId: string | undefined, ratio: string) => ({ ...company, peopleId, ratio })
  const held = () => ask(appApi.getHolderList, company)
  const versions = () => ask(appApi.groupByVerson, { fkCompanyId: company.companyId }).length
  const before = versions()
  // The shares add up to 33.4 + 33.3 + 33.3 = 100. The last row, with neither a person nor a
  // share, is ignored.
  ask(appApi.addHolder, [
    row(one.id, '33.4'),
    row(id('staff.leasing'), '33.3'),
    row(two.id, '33.3'),
    row(undefined, ''),
  ])
  // None of these may replace the stored shares: an unknown person, a share without a person, the
  // same person twice, and a sum of 90.
  for (const [rows, msg] of [
    [[row(one.id, '60'), row('1', '40')], '请选择股东'],
    [[row(one.id, '60'), row(undefined, '40')], '请选择股东'],
    [[row(one.id, '60'), row(one.id, '40')], '同一股东只能添加一次'],
    [[row(one.id, '60'), row(two.id, '30')], '所占总比例必须为100%'],
  ] as const)
    expect(answer(appApi.addHolder, rows).msg).toBe(msg)
  expect(held()).toMatchObject([{ fkRentPeopleId: one.id, ratio: '33.4' }, { fkPeopleName: '陈嘉禾' }, {}])
  // A shareholder who holds shares can't be deleted.
  expect(answer(appApi.shareholderDelete, { id: one.id }).code).not.toBe(200)

  const money = { totalAmount: '1000', rateAmount: '200', financeTime: '2026-12-22', fkAccountId: id('account.second') }
  // Only one of the three shareholders is in the form, so the amount of the dividend equals that
  // one share.
  const rows = [{ ...held()[0], amount2: '7.2' }]
  const form = { ...money, fkCompanyId: company.companyId, investRollFormList: rows }
  const { id: reqId } = ask(leaseApi.addInvest, form)
  // The distributed amount is 1000 - 200 = 800, of which 33.4% is 267.2. After the typed tax of
  // 7.2, 260 is paid.
  expect(ask(leaseApi.detailInvest, { reqId })).toMatchObject({
    factAmount: 800,
    amount: 260,
    investRollFormList: [{ amount1: 267.2, amount: 260 }],
  })

  ask(appApi.addHolder, [company])
  // A single row with just the company empties the list. Two versions were added in all, by this
  // call and by the first one; the refused calls stored none.
  expect([held(), versions()]).toEqual([[], before + 2])
})

test('wages whose payment needs approval are paid once, and only by the next level', async () => {
  const { ask, answer, does, w, member, read, confirm, account } = await begin()
  const [cashier, approver] = [w.member!.id, member.w.member!.id]
  // The first level approves the payment, and the second, marked with flowFlag, makes it.
  does(() =>
    w.add('RentProcess', {
      processId: 108,
      levels: [{ empIds: [approver] }, { empIds: [cashier], ccIds: [approver], flowFlag: 1 }],
    }),
  )
  for (const index of [0, 1, 2]) confirm(index)
  const { id } = read()
  ask(leaseBaseApi.saveRentWageBill, { id, status: 2 })
  ask(leaseBaseApi.auditRentWageBill, { ...agree, ids: [id] })
  // A payment that waits for approval is a row with its own id and refers to the sheet by
  // fkWageBillId, so both are compared.
  const rows = (as: typeof ask, queryType: number): RentWageBill[] =>
    as(leaseBaseApi.getPageListRentWageBill, { queryType }).filter((row: RentWageBill) =>
      [row.id, row.fkWageBillId].includes(id),
    )

  // The sheet is approved, but its payment waits for the first level, so the cashier finds it in
  // neither queue and can't pay it yet.
  expect([rows(ask, 20), rows(ask, 21), rows(member.ask, 21)]).toEqual([[], [], []])
  expect(answer(leaseBaseApi.payRentWageFlow, { ...agree, ...account, ids: [id] }).code).toBe(500)
  // payTag 2 therefore covers a payment that is still being approved; financeStatusDesc tells the
  // difference.
  expect(read().empList[0]).toMatchObject({ payTag: 2, financeStatusDesc: '付款待审核' })
  const [payment] = rows(member.ask, 20)
  expect(payment).toMatchObject({ totalAmount: 14100, fkWageBillId: id })
  member.ask(leaseBaseApi.auditRentWageBill, { ...refuse, ids: [payment!.id] })
  const told = () => w.by('Message', 'fkBillId', id).filter(({ header }) => header === '工资付款')
  expect(told().map(({ message }) => message)).toEqual(['林晓、周敏、陈嘉禾的工资付款被退回，请修改后重新提交'])
  ask(leaseBaseApi.saveRentWageBill, { id, status: 2 })
  // Submitting the sheet again removes the news of the refusal, since it has been dealt with.
  expect(told()).toEqual([])
  ask(leaseBaseApi.auditRentWageBill, { ...agree, ids: [id] })
  // The row is looked up again, because the new submission led to a new request for payment.
  member.ask(leaseBaseApi.auditRentWageBill, { ...agree, ids: [rows(member.ask, 20)[0]!.id] })
  // With the approval the sheet moves from the member's queue to that of the cashier.
  expect([rows(member.ask, 20), rows(ask, 21)]).toMatchObject([[], [{ id, totalAmount: 14100 }]])
  ask(leaseBaseApi.payRentWageFlow, { ...agree, ...account, ids: [id] })
  expect([read().status, rows(ask, 21)]).toEqual([5, []])
  const copies = w.by('Message', 'toId', approver).filter(({ header }) => header === '审核抄送')
  // The approver is also named for copies and gets one message for the sheet, not one for each
  // line.
  expect(copies.map(({ message }) => message)).toEqual(['林晓完成了2026年12月工资的付款'])
})

/**
 * Contains a name and an amount, so it would show up in a message if the remark were passed on to
 * a successor.
 */
const remark = '李建国应为8200'
/** Ways in which a submitted sheet comes back. */
const refusals: Record<string, (open: Awaited<ReturnType<typeof begin>>) => unknown> = {
  'a sheet is refused': ({ ask, read }) =>
    ask(leaseBaseApi.auditRentWageBill, { status: 4, memo: remark, ids: [read().id] }),
  'a payment is refused'({ ask, read, line, w }) {
    ask(leaseBaseApi.auditRentWageBill, { ...agree, ids: [read().id] })
    w.clock.set('2026-12-23')
    ask(leaseBaseApi.payRentWageFlow, { status: 4, memo: remark, ids: [line(0).id] })
  },
  'a flow is deleted'({ ask, read, line, account, w }) {
    ask(leaseBaseApi.auditRentWageBill, { ...agree, ids: [read().id] })
    ask(leaseBaseApi.payRentWageFlow, { ...agree, ...account, ids: [line(0).id] })
    // Deleting a flow needs a note, and the remark is used for it too.
    ask(workOvertimeApi.delOhterFlow, { note: remark, reqId: w.by('Payment', 'billId', line(0).id)[0]!.id })
  },
}
const named = '陈嘉禾提交的2026年12月工资'

test.each([
  ['a sheet is refused', 'before', [`${named}已被驳回`]],
  ['a sheet is refused', 'after', [`林晓驳回了${named}`]],
  ['a payment is refused', 'before', [`${named}的付款已被驳回`]],
  ['a payment is refused', 'after', [`林晓同意了${named}`, '林晓的工资付款被退回，请修改后重新提交']],
  [
    'a flow is deleted',
    'after',
    [`林晓同意了${named}`, '林晓的工资付款被退回，请修改后重新提交', `林晓驳回了${named}`],
  ],
])(
  'if %s %s its submitter leaves, successors who may not see wages are told without amounts, and not again',
  async (how, when, told) => {
    const open = await begin()
    const { ask, confirm, does, id, member, read, w } = open
    const [sheet, leaving, heir] = [read().id, id('staff.leasing'), member.w.member!.id]
    for (const index of [0, 1, 2]) confirm(index)
    ask(leaseBaseApi.saveRentWageBill, { id: sheet, status: 2 })
    // The administrator submitted the sheet. Its first decision is rewritten so that the third
    // person counts as the submitter, which is the name in the expected messages.
    does(() => w.put('Decision', w.by('Decision', 'docId', sheet)[0]!.id, { empId: leaving, empName: '陈嘉禾' }))
    const hand = () => ask(newfunctionApi.empdataToOtheremp, { fkEmpIdsource: leaving, fkEmpIdTraget: heir })
    if (when === 'before') refusals[how]!(open)
    hand()
    ask(mobileApi.unbindEmp, { id: leaving })
    if (when === 'after') refusals[how]!(open)
    // Handing over a second time, after the member has left, must not repeat any message.
    hand()
    const news = w.by('Message', 'toId', heir).filter(({ fkBillId }) => fkBillId === sheet)
    // Whole texts are compared, so a remark or an amount in a message would fail, and money has to
    // be undefined.
    expect(news.map(({ message, money }) => [message, money])).toEqual(told.map((message) => [message, undefined]))
  },
)

test('unpaid wages can be withdrawn and paid by another cashier, and paid ones stay paid', async () => {
  const { ask, answer, does, w, id, read, line, confirm, account } = await begin()
  // Adds another process for payments each time; the one added last applies.
  const cashier = (...empIds: string[]) =>
    does(() => w.add('RentProcess', { processId: 108, levels: [{ empIds, flowFlag: 1 }] }))
  const pay = (ids: string[]) => answer(leaseBaseApi.payRentWageFlow, { ...agree, ...account, ids }).code
  const handIn = () => ask(leaseBaseApi.saveRentWageBill, { id: read().id, status: 2 })
  const approve = () => ask(leaseBaseApi.auditRentWageBill, { ...agree, ids: [read().id] })
  const takeBack = () => ask(newfunctionApi.otherBillCancel, { reqId: read().id })
  const waitsFor = () => read().auditList!.filter(({ curAuditStatus }) => curAuditStatus === 2)
  cashier(id('staff.finance'))
  for (const index of [0, 1, 2]) confirm(index)
  handIn()
  approve()
  expect(waitsFor()).toMatchObject([{ curAuditEmpName: '赵启航', waitsFor: '付款' }])
  // The administrator isn't the cashier here and can't pay, but can still withdraw the sheet.
  expect([pay([read().id]), read().recallable]).toEqual([500, true])
  takeBack()
  // Nothing was paid yet, so the sheet is a draft again and nobody is awaited.
  expect([read().status, waitsFor()]).toEqual([1, []])

  cashier(w.member!.id)
  handIn()
  approve()
  expect(pay([line(0).id])).toBe(200)
  takeBack()
  // With one line paid, the sheet comes back with status 4 instead of 1, and the two unpaid lines
  // are open again.
  expect(read()).toMatchObject({ status: 4, empList: [{ payTag: 2 }, { payTag: 0 }, { payTag: 0 }] })
  handIn()
  approve()
  // The lines stayed confirmed through both withdrawals. This payment covers the two that are
  // left, and the total of 14100 shows that the first wasn't paid twice.
  expect(pay([read().id])).toBe(200)
  expect(read()).toMatchObject({ status: 5, totalAmount: 14100, recallable: false })
})

test('a forgotten member is paid on a second sheet of the month, and nobody is paid twice', async () => {
  const { ask, answer, w, id, read, confirm, account, sheetOf, items } = await begin()
  const add = (objPersonId: string) =>
    answer(leaseBaseApi.addRentWageBillEmp, { ...sheetOf, objPersonId, empTag: 2, empFeeFormList: items(3000) }).msg
  const now = (): RentWageBill & { id: string } => ask(leaseBaseApi.getDetailRentWageBillByYearMonth, sheetOf)
  for (const index of [0, 1, 2]) confirm(index)
  const paid = read()
  const payAll = (sheet: string) => {
    ask(leaseBaseApi.saveRentWageBill, { id: sheet, status: 2 })
    ask(leaseBaseApi.auditRentWageBill, { ...agree, ids: [sheet] })
    ask(leaseBaseApi.payRentWageFlow, { ...agree, ...account, cashDate: '2027-01-08', ids: [sheet] })
  }
  // The wages for December are paid in January, so the month of the wage and that of the payment
  // differ.
  w.clock.set('2027-01-08')
  payAll(paid.id)
  // currentWageSheet passes over a paid sheet, so the month looks like an empty draft, with the
  // paid sheet listed beside it.
  expect(now()).toMatchObject({
    status: 1,
    empList: [],
    paidList: [{ id: paid.id, empList: { length: 3 } }],
  })
  // The check for duplicates goes through all sheets of the month, the paid one included.
  expect(add(w.member!.id)).toContain('林晓已在本月工资单中')
  expect(add(id('staff.finance'))).toBe('操作成功')
  // The successful addition created this second sheet.
  const { id: second, empList } = now()
  ask(newfunctionApi.editWageSureTag, { id: empList[0]!.id })
  // The second sheet has one line of 3000 - 300 = 2700.
  payAll(second)
  expect([read(), ask(leaseBaseApi.getDetailRentWageBill, { reqId: second })]).toMatchObject([
    { status: 5, totalAmount: 14100, empList: { length: 3 } },
    { status: 5, totalAmount: 2700 },
  ])
  const earned = ask(leaseBaseApi.getWageGroupByTimeyesFinal, { fkCompanyId: sheetOf.fkCompanyId })
  // Both sheets count towards December: 14100 + 2700 = 16800.
  expect(earned).toEqual([expect.objectContaining({ yearMonth: month, money: 16800 })])
})

test('a wage item added during entry appears on all wages that are still open', async () => {
  const { ask, answer, read, line, items } = await begin()
  const edit = (index: number, empFeeFormList: object[]) =>
    answer(leaseBaseApi.editRentWageBillEmp, { id: line(index).id, empFeeFormList }).msg
  // Built from the items read in begin, so it stands for a form that was opened before the new
  // item existed.
  const former = items(5100)
  const parentId = '1405441409755575908'
  ask(newfunctionApi.addfeeWage, { name: '年终奖', parentId, staticsType: 1 })
  // itemsOf adds the new item to each line without an amount. It is the last of the income, and
  // the deductions follow it, hence the place counted from the end.
  expect(read().empList.map(({ empFeeList }) => empFeeList!.at(-5))).toMatchObject(
    [0, 1, 2].map(() => ({ fkFeeItemName: '年终奖', amount: '' })),
  )
  const bonus = line(0).empFeeList!.map((item) => (item.fkFeeItemName === '年终奖' ? { ...item, amount: '800' } : item))
  // The first form has an amount for the new item and the second doesn't know the item, so both
  // are saved. The third contains it with an empty amount and is refused.
  expect([edit(0, bonus), edit(1, former), edit(2, line(2).empFeeList!)]).toEqual([
    '操作成功',
    '操作成功',
    '请填写年终奖',
  ])
  // The results are 5000 + 800 - 300 = 5500, 5100 - 300 = 4800 and, for the line that wasn't
  // saved, the former 4700.
  expect(read().empList.map(({ amountEmpReal }) => amountEmpReal)).toEqual([5500, 4800, 4700])
})
