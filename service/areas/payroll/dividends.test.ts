// @vitest-environment node
import { expect, test } from 'vitest'
import { appApi } from '../../../src/api/appApi'
import { leaseApi } from '../../../src/api/leaseApi'
import { leaseBaseApi } from '../../../src/api/leaseBaseApi'
import type { RentInvest } from '../../../src/records/dividend'
import { openService } from '../../../tests/service'

test('a dividend requests a payment for each shareholder, and cannot change once one of them is paid', async () => {
  const { answer, ask, id, w } = await openService()
  const company = { companyId: id('company.second') }
  const [one, two] = ask(appApi.shareholderList)
  ask(appApi.shareholderEdit, { ...two, account: '444' })
  const hold = (account: string) =>
    ask(appApi.addHolder, [
      { ...company, peopleId: one.id, ratio: '60', account },
      { ...company, peopleId: two.id, ratio: '40' },
    ])
  hold('111')
  const money = { financeTime: '2026-12-22', fkAccountId: id('account.second'), fkCompanyId: company.companyId }
  const form = { ...money, totalAmount: '1000', investRollFormList: ask(appApi.getHolderList, company) }
  expect(answer(leaseApi.addInvest, { ...form, totalAmount: '0' }).msg).toContain('没有股东可以分到金额')
  const { id: reqId } = ask(leaseApi.addInvest, form)
  const parts = () => w.by('RentOtherBill', 'dividendId', reqId)
  const told = () => parts().map((part) => [part.objPersonName, part.applyAmount, part.objPersonAccountNo])
  expect(told()).toEqual([
    [one.name, 600, '111'],
    [two.name, 400, '444'],
  ])

  ask(leaseBaseApi.auditRentOtherBill, { status: 4, ids: [parts()[0]!.id] })
  ask(leaseBaseApi.auditRentOtherBill, { status: 3, ids: [parts()[1]!.id] })
  hold('222')
  const dividend = (): RentInvest => ask(leaseApi.detailInvest, { reqId })
  const save = (totalAmount: string) => answer(leaseApi.updateInvest, { ...dividend(), totalAmount })
  save('500')
  expect(told()).toEqual([
    [one.name, 300, '222'],
    [two.name, 200, '444'],
  ])
  expect(w.all('Payment').filter(({ billId }) => !w.find(billId))).toEqual([])

  const [first, second] = parts().map((part) => part.id)
  const book = { status: 3, cashDate: '2026-12-22', fkAccountId: id('account.second') }
  ask(leaseBaseApi.auditRentOtherBill, { status: 3, ids: [first] })
  ask(leaseBaseApi.payRentOtherFlow, { ...book, ids: [first] })
  ask(leaseBaseApi.auditRentOtherBill, { status: 4, ids: [second] })
  expect(save('400').msg).toContain('已有股东收到分红')
  expect(answer(leaseBaseApi.deleteRentOtherBill, { reqId: second }).msg).toContain('不能单独删除')
  const edit = (fields: object) => answer(leaseBaseApi.editRentOtherBill, { id: second, status: 2, ...fields })
  expect(edit({ applyAmount: 1 }).msg).toContain('不能单独更改')
  expect(edit({ objPersonAccountNo: '333' }).code).toBe(200)
  ask(leaseBaseApi.auditRentOtherBill, { status: 3, ids: [second] })
  expect(dividend()).toMatchObject({ status: 1, statusDesc: '草稿' })
  ask(leaseBaseApi.payRentOtherFlow, { ...book, ids: [second] })
  expect(dividend()).toMatchObject({ status: 2, statusDesc: '已分红' })
  expect(ask(leaseApi.listInvest, { status: 1 })).toContainEqual(expect.objectContaining({ id: reqId, status: 2 }))
})
