// @vitest-environment node
import { expect, test } from 'vitest'
import { leaseBaseApi } from '../../../src/api/leaseBaseApi'
import { mobileApi } from '../../../src/api/mobileApi'
import { newfunctionApi } from '../../../src/api/newfunctionApi'
import { openService } from '../../../tests/service'

const account = { accountName: '招商银行', accountMemo: '徐家汇支行', accountNo: '6214830011112222' }

test('a claim becomes a payment request to the member’s own account, and is closed once paid or refused', async () => {
  const { ask, does, id, w, signIn } = await openService()
  const member = signIn('member')
  // The empty roleIds leave the member without functions, so the claim has to work without them.
  does(() => w.put('EnterpriseEmp', member.w.member!.id, { ...account, roleIds: [] }))
  const claim = (applyAmounts: string) => {
    const spent = { fkCompanyId: id('company.main'), applyTime: '2026-12-20 18:30:00' }
    return member.answer(mobileApi.addExpense, { ...spent, applyAmounts, memo: '打车' })
  }
  // This claim is refused and stores nothing, so the two below are the last bills.
  expect(claim('0').msg).toContain('大于0')
  claim('680')
  claim('35.5')
  const mine = (status: number) =>
    member.ask(mobileApi.listExpense, { status }).map((row: { applyAmounts: string }) => row.applyAmounts)
  // The later claim comes first in the list.
  expect([mine(2), mine(3)]).toEqual([['35.5', '680'], []])

  // Stored order is the reverse of the listed one: paid is the claim of 680 and refused the one of
  // 35.5.
  const [paid, refused] = w.all('RentOtherBill').slice(-2)
  expect(ask(leaseBaseApi.getPageListRentOtherBill, { queryType: 20 })).toContainEqual(
    expect.objectContaining({ id: paid!.id, objPersonName: '周敏', fkFeeItemName: '员工报销', billDate: '2026-12-20' }),
  )
  ask(leaseBaseApi.auditRentOtherBill, { ids: [paid!.id], status: 3 })
  ask(leaseBaseApi.auditRentOtherBill, { ids: [refused!.id], status: 4 })
  // Approval does not close a claim: 680 stays in the open list until it is paid, while the
  // refused 35.5 moves at once.
  expect([mine(2), mine(3)]).toEqual([['680'], ['35.5']])
  const flow = w.by('Payment', 'billId', paid!.id)[0]!
  const to = {
    objPersonAccountMemo: '招商银行 徐家汇支行',
    objPersonAccountName: '周敏',
    objPersonAccountNo: account.accountNo,
  }
  expect(ask(leaseBaseApi.getDetailRentOtherFlow, { reqId: flow.id })).toMatchObject(to)
  const money = { ids: [paid!.id], status: 3, cashDate: '2026-12-22', fkAccountId: id('account.main') }
  ask(leaseBaseApi.payRentOtherFlow, money)
  expect([mine(2), mine(3)]).toEqual([[], ['35.5', '680']])

  // the bill shows the account that was paid, even if the member has another one by now
  const read = ({ id: reqId }: { id: string }) => signIn('member').ask(leaseBaseApi.getDetailRentOtherBill, { reqId })
  // The refused claim is corrected to 30 and submitted again, so that one bill is still unpaid
  // when the account changes.
  ask(leaseBaseApi.editRentOtherBill, { ...read(refused!), applyAmount: 30, status: 2 })
  // Changes the number only, after one claim has been paid and the other has not.
  does(() => w.put('EnterpriseEmp', member.w.member!.id, { accountNo: '1' }))
  // The paid bill keeps the number the money went to; the open one follows the member's present
  // account.
  expect([read(paid!), read(refused!)]).toMatchObject([to, { ...to, objPersonAccountNo: '1' }])
})

test('a withdrawn claim can be corrected and submitted again, also by a member without functions', async () => {
  const { does, id, w, signIn } = await openService()
  const { ask, w: own } = signIn('member')
  does(() => {
    w.put('EnterpriseEmp', own.member!.id, { roleIds: [] })
    // With no levels in any process, the claim must still wait as submitted and not depend on an
    // approver being set up.
    for (const process of w.all('RentProcess')) w.put('RentProcess', process.id, { levels: [] })
  })
  const spent = { fkCompanyId: id('company.main'), applyTime: '2026-12-20 18:30:00', applyAmounts: '88' }
  ask(mobileApi.addExpense, spent)
  const { id: reqId } = w.all('RentOtherBill').at(-1)!
  ask(newfunctionApi.otherBillCancel, { reqId })
  const read = () => ask(leaseBaseApi.getDetailRentOtherBill, { reqId })
  expect(read().status).toBe(4) // there is no list of drafts in which its submitter could find it
  // Sends back what was read, with a new amount. Status 2 submits it again.
  ask(leaseBaseApi.editRentOtherBill, { ...read(), applyAmount: 80, status: 2 })
  expect(read()).toMatchObject({ status: 2, applyAmount: 80 })
})

test('a claimant without an account is told so, and whoever pays a part of the claim reads it once it is known', async () => {
  const { answer, ask, does, id, w, signIn } = await openService()
  const put = (member: string, fields: object) => does(() => w.put('EnterpriseEmp', member, fields))
  // The session's own member is left without an account too, since the hint differs for someone
  // who can enter it personally.
  put(w.member!.id, { accountNo: '' })
  const spent = { fkCompanyId: id('company.main'), applyTime: '2026-12-20 18:30:00', applyAmounts: '30' }
  const member = signIn('member')
  put(member.w.member!.id, { accountNo: '' })
  // The member claims first and the session's own member second, an order on which the lookup by
  // position below relies.
  const told = [member, { answer }].map((one) => one.answer(mobileApi.addExpense, spent).msg)
  expect(told).toEqual([
    '已提交。您的银行账户未登记，请有“人员管理”权限的同事填写',
    '已提交。您的银行账户未登记，请到“人员管理”中填写',
  ])
  put(w.member!.id, account)
  // With the account entered, the answer is the plain one. This third claim also shifts the
  // positions of the two before it.
  expect(answer(mobileApi.addExpense, spent).msg).toBe('操作成功')

  // The role holds a single function, so whatever its member can read comes from that one.
  const { id: role } = does(() => w.add('Role', { name: '出纳', status: 1, functionIds: ['工资支付'] }))
  put(signIn('member').w.member!.id, { roleIds: [role] })
  // Second from the end is the claim that the session's own member made while the account was
  // unknown.
  const reqId = w.all('RentOtherBill').at(-2)!.id
  // Signs in anew for each reading, so the role given above applies.
  const read = () => signIn('member').ask(leaseBaseApi.getDetailRentOtherBill, { reqId }).objPersonAccountNo
  // The account is known by now, but no part of the claim has been approved for payment yet.
  expect(read()).toBeNull()
  // Approves 10 of the 30 claimed. That part is enough for the payer to read the number.
  ask(leaseBaseApi.auditRentOtherBill, { ids: [reqId], status: 3, itemList: [{ billId: reqId, auditAmount: 10 }] })
  expect(read()).toBe(account.accountNo)
})
