// @vitest-environment node
import { expect, test } from 'vitest'
import { leaseApi } from '../../src/api/leaseApi'
import { leaseBaseApi } from '../../src/api/leaseBaseApi'
import { newfunctionApi } from '../../src/api/newfunctionApi'
import { groupBy } from '../../src/utils/groupBy'
import { openService } from '../../tests/service'
import { amounts, billOf, billPaid, bills } from './bills'
import { move, raise } from './payments'

test('money goes to the account of whoever gets it, as it is now, and keeps the one it went to', async () => {
  const { answer, ask, id, w, does } = await openService()
  const rents = bills(w, {}, ['RentContractBill']).filter((bill) => bill.doc.type === 2 && amounts(w, bill).open > 9)
  const [bill, other] = groupBy(rents, ({ masterId }) => masterId).find((some) => some.length > 1)!
  const pay = (payeeId?: string) => does(() => raise(w, bill!.doc.id, { planAmount: 1, payeeId } as never)).id
  const bankOf = (reqId: string) => ask(leaseApi.detailFlow, { reqId }).objPersonBankNo
  const changeBank = (owner: string, bankNo: string) =>
    ask(leaseApi.updateOwner, { ...w.need('RentOwner', owner), bankNo })
  const book = (payment: string) =>
    ask(leaseBaseApi.payRentFlow, { ids: [payment], status: 3, cashDate: w.today, fkAccountId: id('account.main') })

  const [paid, open, fees] = [pay(), pay(), pay(id('company.property'))]
  changeBank(bill!.person.id, '111')
  expect([paid, open].map(bankOf)).toEqual(['111', '111'])
  expect(bankOf(fees)).toBe(w.need('RentCompany', id('company.property')).bankNo)
  book(paid)
  changeBank(bill!.person.id, '222')
  expect([paid, open].map(bankOf)).toEqual(['111', '222'])

  const buyer = w.all('RentOwner').find(({ id }) => id !== bill!.person.id)!
  ask(newfunctionApi.transferOwner, { contractId: bill!.masterId, ownerId: buyer.id })
  changeBank(buyer.id, '333')
  expect([paid, open].map(bankOf)).toEqual(['111', '222'])
  const bankOn = (reqId: string) => ask(leaseBaseApi.getDetailRentContractBill, { reqId }).fkOwnerBankNo
  expect([bill, other].map((one) => bankOn(one!.doc.id))).toEqual(['222', '333'])
  const former = { ...w.need('RentOwner', bill!.person.id), status: 0 }
  for (const { id } of w.by('RentHousing', 'tenantOwnerId', former.id))
    does(() => w.put('RentHousing', id, { tenantOwnerId: '' }))
  for (const { id } of w.by('RentContract', 'fkOwnerId', former.id)) does(() => w.remove('RentContract', id))
  expect(answer(leaseApi.updateOwner, former).msg).toBe('还有未付给该业主的款项，不能删除')
  // of one bill what was paid or is on its way is the former owner's, and what is open the buyer's
  const people = [billOf(w, bill!.doc.id), billPaid(w, w.need('Payment', paid))].map(({ person }) => person.id)
  expect(people).toEqual([buyer.id, bill!.person.id])
})

test('whoever only lets rooms changes no account, and whoever pays hears that one has changed since it was agreed to', async () => {
  const { ask, w, does, signIn } = await openService()
  const agent = signIn('member')
  const bill = bills(w, {}, ['RentContractBill']).find((one) => one.doc.type === 2 && amounts(w, one).open > 9)!
  const levels = [{ empIds: [w.member!.id] }, { empIds: [w.member!.id], flowFlag: 1 }]
  does(() => w.add('RentProcess', { processId: 108, levels }))
  const owner = () => w.need('RentOwner', bill.person.id)
  const waits = () =>
    ask(leaseBaseApi.getPageListFlow, { code: 913 }).find(
      ({ fromBillId }: { fromBillId: string }) => fromBillId === bill.doc.id,
    )
  const { bankNo } = owner()

  const payment = does(() => raise(w, bill.doc.id, { planAmount: 1 }))
  ask(leaseApi.updateOwner, { ...owner(), bankNo: '111' })
  does(() => move(w, 'audit', [payment.id], { agree: true }))
  expect(waits().accountNews).toBe('') // it was agreed to with this account

  expect(agent.answer(leaseApi.updateOwner, { ...owner(), bankNo: '666' }).msg).toBe('您没有修改收款账户的权限')
  expect(agent.answer(leaseApi.updateOwner, { ...owner(), tel: '13912345678' }).code).toBe(200)
  expect(agent.answer(leaseApi.addOwner, { name: '新业主', tel: '13912345679', bankNo: '666' }).code).toBe(200)

  ask(leaseApi.updateOwner, { ...owner(), bankNo: '222' })
  expect(waits().accountNews).toMatch(/审批后有变更.* 111”改为“.* 222”/)
  expect(ask(leaseApi.detailOwner, { reqId: owner().id }).accountChanges).toMatchObject([
    { createName: w.member!.name, notes: expect.stringMatching(/ 111”改为“.* 222”/) },
    { notes: expect.stringContaining(` ${bankNo}”改为`) },
  ])
  // a form sends back all that it was given
  ask(leaseApi.updateOwner, { ...ask(leaseApi.detailOwner, { reqId: owner().id }), bankNo: '111' })
  expect([waits().accountNews, owner().accountChanges]).toEqual(['', undefined])
})
