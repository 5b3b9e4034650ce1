// @vitest-environment node
import { expect, test } from 'vitest'
import { leaseApi } from '../../../src/api/leaseApi'
import { leaseBaseApi } from '../../../src/api/leaseBaseApi'
import { newfunctionApi } from '../../../src/api/newfunctionApi'
import { openService } from '../../../tests/service'
import { decideDocument, submit } from '../../model/approvals'
import { amounts, bills } from '../../model/bills'

// Follows one payment through its sheet: drafted, submitted, refused, saved again and agreed,
// reading `underWay` and `deptAuditMemo` along the way.
test('a payment to an owner names the step for which its sheet waits, and the decisions since the last submission', async () => {
  const { ask, w, does } = await openService()
  // Both levels name the session's own member, so that one user can take each decision below.
  const audits = [{ empIds: [w.member!.id] }, { empIds: [w.member!.id], flowFlag: 1 }]
  does(() => w.add('RentProcess', { processId: 108, levels: audits }))
  const rent = bills(w, {}, ['RentContractBill']).find((bill) => bill.doc.type === 2 && !amounts(w, bill).raised)!
  const childList = [{ id: rent.doc.id, newAmount: 100 }]
  ask(newfunctionApi.saveContractBillPayPart, { summaryName: '租金', billType: 2, status: 1, childList })
  // Looked up on each call, so that later expectations see the latest payment of the bill; the
  // sheet's id is kept, since the second save reuses that sheet.
  const payment = () => w.by('Payment', 'billId', rent.doc.id).at(-1)!
  const sheet = payment().sheetId!
  const step = () =>
    ask(leaseBaseApi.getDetailRentContractBill, { reqId: rent.doc.id }).payItemList[0].partList[0]?.underWay
  const first = () => ask(leaseApi.getDetailRentContractBillPay, { reqId: payment().id }).deptAuditMemo
  const decides = (agree: boolean, memo: string) => does(() => decideDocument(w, 'RentCollect', sheet, { agree, memo }))

  expect(step()).toBe('汇总草稿')
  does(() => submit(w, 'RentCollect', sheet))
  expect(step()).toBe('审核中')
  decides(false, '重复')
  expect(first()).toBe('重复')
  ask(newfunctionApi.saveContractBillPayPart, {
    fkCollectId: sheet,
    summaryName: '租金',
    billType: 2,
    status: 2,
    childList,
  })
  // The refusal precedes the latest submission, and `sheetDecisions` reads only what follows it.
  expect(first()).toBeUndefined()
  // Agrees until the sheet leaves status 2, so the test needn't count the decisions.
  while (w.need('RentCollect', sheet).status === 2) decides(true, '同意')
  expect([step(), first()]).toEqual(['待发起支付', '同意'])
})
