import { expect, test } from 'vitest'
import { leaseBaseApi } from '@/api/leaseBaseApi'
import { leaseApi } from '@/api/leaseApi'
import { openService } from '../../tests/service'

test('a part that was agreed to is not agreed to once more by who saw the bill before, nor with it anything else', async () => {
  const { w, ask, answer, signIn } = await openService()
  const rows = ask(leaseBaseApi.getPageListRentNovationBill, { status: 1, queryType: 20 })
  const [bill, other] = rows
  const part = { billId: bill.id, auditAmount: 1 }
  const agree = { status: 3, ids: [bill.id], itemList: [part], seen: [bill.seen] }
  expect(answer(leaseBaseApi.auditRentNovationBill, agree).code).toBe(200)

  const both = { ...agree, ids: [other.id, bill.id], seen: [other.seen, bill.seen] }
  for (const send of [answer, signIn('admin').answer])
    for (const body of [agree, both])
      expect(send(leaseBaseApi.auditRentNovationBill, body).msg).toMatch(
        new RegExp(`^[^、]*${bill.objPersonName}[^、]*已被修改，请核对后重试$`),
      )
  expect(w.by('Payment', 'billId', bill.id).map(({ planAmount }) => planAmount)).toEqual([1])
})

test('of a bill that two people gather only what is open is gathered', async () => {
  const { ask, answer } = await openService()
  const batch = { operaType: 2, dataType: 201 }
  const [bill] = ask(leaseApi.getPageListBatchOperaData, batch).data201
  const childList = [{ id: bill.id, newAmount: 100, oldAmount: bill.payAmount }]
  const gather = () =>
    answer(leaseApi.saveBatchSubmit, { ...batch, summaryName: '租金', childList, ids: [bill.id], status: 1 })
  expect([gather().code, gather().msg]).toEqual([200, expect.stringContaining('刚有变动')])
})
