// @vitest-environment node
import { expect, test } from 'vitest'
import type { Endpoint } from '../../../src/api/endpoints'
import { leaseApi } from '../../../src/api/leaseApi'
import { leaseBaseApi } from '../../../src/api/leaseBaseApi'
import { newfunctionApi } from '../../../src/api/newfunctionApi'
import { openService } from '../../../tests/service'
import { amounts, billOf, bills, paymentFault } from '../../model/bills'
import { registerPayment } from '../../model/payments'

// Booking a group books the payment on each of its bills in one call, takes the group off its list
// and leaves the desk of single payments as it was. The two refused calls before it must change
// nothing, since the same body still succeeds afterwards.
test('a collection over several bills is booked on all of them at once', async () => {
  const { w, id, ask, answer } = await openService()
  const groups = () => ask(newfunctionApi.getcollectList, { submitFlag: 1 }) as any[]
  const singles = () => (ask(leaseBaseApi.getPageListRentAgreementBillPay, { submitFlag: '1' }) as any[]).length
  const [group] = groups()
  const before = singles()
  const parts = ask(newfunctionApi.getcollectDetailList, { id: group.id }) as any[]
  expect(parts.length).toBe(group.billNum)
  const paid = () => parts.map(({ bill }) => amounts(w, billOf(w, bill.id)).paid)

  const money = { status: '3', memo: '', cashDate: '2026-12-22', fkAccountId: id('account.main'), picPaths: 'a.png' }
  const body = { status: '3', objPayFlow: money, submitFlag: 1, ids: [group.id] }
  // `ids` comes after the spread, so it replaces the group's id; the desk of single payments must
  // refuse an id that it can't book.
  expect(answer(leaseBaseApi.payBillAgreementNew, { ...body, ids: ['1'] }).code).not.toBe(200)
  const { id: part } = parts[0].billPay
  expect(answer(leaseBaseApi.receiveRentOtherFlow, { ...money, ids: [part] }).msg).toContain('已被处理') // another desk
  expect(answer(newfunctionApi.payBillAgreementNew, body).code).toBe(200)
  // `paid` reads the bills again at each call. The comparison holds because these bills had no
  // money on them before this booking.
  expect(paid()).toEqual(parts.map(({ billPay }) => billPay.planAmount))
  expect(groups().some((row) => row.id === group.id)).toBe(false)
  expect(singles()).toBe(before)
  // The group has left the booking stage, so sending the same body again must not book the money
  // twice.
  expect(answer(newfunctionApi.payBillAgreementNew, body).code).not.toBe(200)
})

test.each([
  [leaseBaseApi.payBillAgreementNew, (objPayFlow: object, ids: string[]) => ({ objPayFlow, submitFlag: 1, ids })],
  [leaseBaseApi.receiveRentFlow, (payment: object, ids: string[]) => ({ ...payment, ids })],
])('collections that are booked together at $path keep their own payment dates', async (endpoint, body) => {
  const { w, id, ask, does } = await openService()
  // Payments of 1 are registered on the first three of these bills, so each needs an open amount
  // and no payment fault.
  const open = bills(w, {}, ['RentAgreementBill']).filter((bill) => amounts(w, bill).open > 0 && !paymentFault(w, bill))
  const days = ['2025-03-10', '2026-12-01', '2027-01-05']
  const ids = days.map(
    (payDate, index) => does(() => registerPayment(w, open[index]!.doc.id, { payDate, planAmount: 1 })).id,
  )
  const money = { status: '3', memo: '', cashDate: '', fkAccountId: id('account.main'), picPaths: 'a.png' }
  ask(endpoint, body(money, ids))
  // With an empty `cashDate` each payment falls back to its own `payDate`, but not to a day still
  // ahead: 2025-03-10 and 2026-12-01 stay, while 2027-01-05 becomes today.
  expect(ids.map((id) => w.need('Payment', id).cashDate)).toEqual(['2025-03-10', '2026-12-01', w.today])
})

test('a part of a collection over several bills can be booked at the other company', async () => {
  const { w, id, ask, answer } = await openService()
  const list = (endpoint: Endpoint, query: object) => ask(endpoint, query).map(({ id }: { id: string }) => id)
  const before = list(leaseBaseApi.getPageListFlow, { code: 914 })
  expect(before).toEqual(list(leaseBaseApi.getPageList, { status: 0 }))
  // A payment with a `groupId` belongs to a collection over several bills, yet it is listed here
  // as a row of its own.
  const part = before.find((id: string) => w.need('Payment', id).groupId)

  const { seen } = ask(leaseApi.detailFlow, { reqId: part })
  // Company and account have to change together, because `receiveRentFlow` refuses an account that
  // belongs to another company than the one sent.
  const other = { fkCompanyId: id('company.second'), fkAccountId: id('account.second') }
  expect(answer(leaseBaseApi.receiveRentFlow, { ...other, status: '3', ids: [part], seen: [seen] }).code).toBe(200)
  expect(ask(leaseApi.detailFlow, { reqId: part }).fkCompanyId).toBe(other.fkCompanyId)
  // Only the booked part leaves the list; the others keep their places, including the rest of its
  // group.
  expect(list(leaseBaseApi.getPageListFlow, { code: 914 })).toEqual(before.filter((id: string) => id !== part))
})

test('the project chosen for a collection does not stay when its booking is refused', async () => {
  const { w, id, ask } = await openService()
  const ids = [ask(leaseBaseApi.getPageListFlow, { code: 914 })[0].id]
  const project = () => w.need('Payment', ids[0]).fkProjectId
  const fkProjectId = id('project.main')
  ask(leaseBaseApi.receiveRentFlow, { status: '3', fkAccountId: id('account.main'), fkProjectId, ids })
  expect(project()).toBe(fkProjectId)
  ask(leaseBaseApi.receiveRentFlowNew, { status: '4', ids })
  expect(project()).toBeUndefined()
  // Status 4 is a refusal, so the project in the body must not be stored, although the same field
  // was stored with status 3 above.
  ask(leaseBaseApi.receiveRentFlow, { status: '4', fkProjectId, ids })
  expect(project()).toBeUndefined()
})
