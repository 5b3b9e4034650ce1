// @vitest-environment node
import { beforeEach, expect, test } from 'vitest'
import { leaseBaseApi } from '../../../src/api/leaseBaseApi'
import { newfunctionApi } from '../../../src/api/newfunctionApi'
import { workOvertimeApi } from '../../../src/api/workOvertimeApi'
import { minus, sum } from '../../../src/utils/money'
import { openService, type TestService } from '../../../tests/service'

let service: TestService
beforeEach(async () => (service = await openService()))

/**
 * A function, because the company's id can only be read once beforeEach has opened the service.
 * The totalAmount of 1 must be ignored: 1234.5 times 3 gives 3703.5, and the '.' adds nothing.
 * Status 2 submits the application at once.
 */
const form = () => ({
  fkCompanyId: service.id('company.main'),
  type: 2,
  companyName: '上海朗月律师事务所',
  companyTaxCode: '91310115MA1K4',
  email: 'a@example.com',
  certificateNo: '沪（2019）第1号',
  memo: '云栖路88号',
  rentPrice: '1234.5',
  rentNum: '3',
  propertyPrice: '200',
  propertyNum: '.',
  totalAmount: 1,
  status: 2,
  begDate: '2026-10-01',
  endDate: '2026-12-31',
  fkHousingName: '东城709',
})
/**
 * This sum belongs to the company's quarter, not to the one application, so it can be read through
 * any application of that company.
 */
const invoiced = (reqId: string) => service.ask(workOvertimeApi.getDetailRentInvoiceApply, { reqId }).accumulate
/**
 * The total is text and the used amount a number, as the subtraction has to cope with both.
 */
const agreement = { status: '3', finalTotalAmount: '300000', finalUsingAmount: 1000, finalPicPaths: 'upload/a.png' }

test('an invoice counts in its company’s quarter from its approval until it is void', () => {
  const { ask, answer } = service
  // The property part is -5 here, which must be refused although the total would still be
  // positive.
  expect(answer(workOvertimeApi.addRentInvoiceApply, { ...form(), propertyPrice: -5, propertyNum: 1 }).code).not.toBe(
    200,
  )
  const { id } = ask(workOvertimeApi.addRentInvoiceApply, form())
  // Other invoices may already count in this quarter, so the test compares with this figure
  // instead of expecting a fixed sum.
  const before = invoiced(id)
  // Status 1 in the query must not matter, since the audit list sets the pending state itself.
  const waiting = () =>
    ask(workOvertimeApi.getPageListRentInvoiceApply, { queryType: 20, status: 1, name: '朗月' }).length
  expect(waiting()).toBe(1)
  expect(answer(workOvertimeApi.auditRentInvoiceApply, { ...agreement, id }).code).toBe(200)
  expect([waiting(), minus(invoiced(id), before)]).toEqual([0, 3703.5])
  expect(ask(workOvertimeApi.getDetailRentInvoiceApply, { reqId: id })).toMatchObject({
    typeDesc: '增值税专用发票',
    statusDesc: '同意',
    totalAmount: 3703.5,
    finalAuditFlag: 1,
    finalRelateAmount: 299000,
  })
  expect(answer(workOvertimeApi.editRentInvoiceApply, { ...form(), id }).code).not.toBe(200)
  service.does(() => service.w.put('RentInvoiceApply', id, { invoiceDate: '2026-09-30' }))
  expect(invoiced(id)).toBe(before) // in the quarter before
  expect(answer(leaseBaseApi.invoiceCancel, { id }).code).toBe(200)
  expect(invoiced(id)).toBe(before)
  // The invoice is void by now and no longer agreed, so it can't be voided twice.
  expect(answer(leaseBaseApi.invoiceCancel, { id }).code).not.toBe(200)
})

test('a void invoice says who voided it, and so does the message to its applicant', () => {
  const { ask, signIn, w } = service
  // The application is made under the 'member' sign-in, while the decision and the voiding go
  // through the service's own ask.
  const { id } = signIn('member').ask(workOvertimeApi.addRentInvoiceApply, form())
  ask(workOvertimeApi.auditRentInvoiceApply, { ...agreement, id })
  ask(leaseBaseApi.invoiceCancel, { id })
  const { auditList } = ask(workOvertimeApi.getDetailRentInvoiceApply, { reqId: id })
  expect(auditList.at(-1)).toMatchObject({ did: '作废', curAuditEmpName: '林晓', curAuditTime: w.now })
  expect(w.all('Message').at(-1)!.message).toBe('林晓作废了您提交的开票申请（上海朗月律师事务所）')
})

test('an invoice application can be withdrawn until it is decided, and corrected after a rejection', () => {
  const { ask, answer } = service
  const { id } = ask(workOvertimeApi.addRentInvoiceApply, form())
  expect(answer(newfunctionApi.invoiceApplyCancel, { reqId: id }).code).toBe(200)
  // The form carries status 2, so this edit also submits the draft again, and the audit that
  // follows finds it pending.
  expect(answer(workOvertimeApi.editRentInvoiceApply, { ...form(), id }).code).toBe(200)
  expect(answer(workOvertimeApi.auditRentInvoiceApply, { id, status: '4', finalMemo: '税号有误' }).code).toBe(200)
  expect(answer(newfunctionApi.invoiceApplyCancel, { reqId: id }).code).not.toBe(200)
  const rejected = ask(workOvertimeApi.getDetailRentInvoiceApply, { reqId: id })
  expect(rejected).toMatchObject({ status: 4, finalMemo: '税号有误', finalAuditFlag: 0 })
  // Sends the whole detail record back, as a page might. Its computed and audit fields must not
  // get in the way of a new submission.
  expect(answer(workOvertimeApi.editRentInvoiceApply, { ...rejected, status: 2 }).code).toBe(200)
})

test('a buyer is offered once with all its invoices, whatever their tax numbers', () => {
  const { ask } = service
  const apply = (companyName: string, companyTaxCode: string) =>
    ask(workOvertimeApi.addRentInvoiceApply, { ...form(), companyName, companyTaxCode }).id
  // One name with two tax numbers has to end up as a single buyer.
  const [first, second] = [apply('朗月', '无'), apply('朗月', '91310115MA1K5')]
  // This name contains the other one, so the search finds both, but filtering by companyCode must
  // keep them apart.
  apply('朗月分所', '无')
  const buyers = ask(leaseBaseApi.getChooseListRentInvoiceApply, { name: '朗月' })
  expect(buyers.map((row: { companyName: string }) => row.companyName).sort()).toEqual(['朗月', '朗月分所'])
  const { companyCode } = buyers.find((row: { companyName: string }) => row.companyName === '朗月')
  const { dataList } = ask(workOvertimeApi.getListRentInvoiceApplyByMY, { companyCode })
  // The later application is expected first.
  expect(dataList.map(({ id }: { id: string }) => id)).toEqual([second, first])
})

test('the total not yet invoiced is the sum of the user’s own pending applications', () => {
  const { answer, signIn } = service
  const query = { status: 2, queryType: 10 }
  const { data, recordCount } = answer(workOvertimeApi.getListRentInvoiceApplyByMY, query)
  // Makes sure that all rows are on this page. Otherwise their sum could not equal the total,
  // which covers every page.
  expect(data.dataList).toHaveLength(recordCount)
  expect(data.total).toBe(sum(data.dataList.map((row: { totalAmount: number }) => row.totalAmount)))
  expect(data.total).toBeGreaterThan(0)
  // The same query finds nothing for a user who has no pending applications to look after.
  expect(signIn('member').answer(workOvertimeApi.getListRentInvoiceApplyByMY, query).recordCount).toBe(0)
})
