// @vitest-environment node
import { expect, test } from 'vitest'
import { appApi } from '../../src/api/appApi'
import { mobileApi } from '../../src/api/mobileApi'
import { newfunctionApi } from '../../src/api/newfunctionApi'
import { workApi } from '../../src/api/workApi'
import { openService } from '../../tests/service'
import { decideDocument, processes, submit } from './approvals'
import { declareBills } from './bills'
import { declareDocuments } from './documents'
import { decidePayments, registerPayment } from './payments'
import { pendingDocuments, pendingPayments, declareQueue } from './pending'

const today = '2026-12-22'
/**
 * Direction 1 makes each of these bills income, so a summary holds one group with `groupOne: 1`
 * and no expense group.
 */
const bill = { direction: 1 as const, masterId: '', rooms: [], counts: true }
// The person's id is the name itself, so two bills for 张三 get the same `objPersonId` in their
// links and fall into one row.
declareBills(
  'PendingBill',
  ({ real, name, companyId }) => ({
    ...bill,
    real,
    companyId,
    person: { type: 6, id: name, name },
  }),
  { due: () => today, page: () => '', flow: { name: '', page: () => '' } },
)
declareDocuments('PendingBill', { process: () => processes.otherIncome })
// The queue list belongs to the module, so both queues stay declared for the later test too. This
// address already has a query, the next one has none, which covers both forms of link.
declareQueue({
  step: 'audit',
  at: { name: '收入审核', wxUrl: '/pagesD/list?type=1' },
  rows: pendingDocuments('PendingBill'),
})
declareQueue({
  step: 'book',
  at: { name: '收款', wxUrl: '/pagesD/receive' },
  rows: pendingPayments('PendingBill', 'book'),
})

/** the administrator in a team without pending work */
async function open() {
  const service = await openService()
  // The counts below are exact, so work already pending in the team would shift them.
  service.ask(mobileApi.changeEnterprise, { id: service.id('team.second') })
  return { ...service, ...service.signIn('admin') }
}

test('pending work is in every list and count, and in none once it is done', async () => {
  const { ask, does, w } = await open()
  const ids = does(() =>
    [
      { name: '张三', real: 10.1, companyId: '7', billName: '定金' },
      { name: '张三', real: 20.2, companyId: '7' },
      { name: '李四 & 王五', real: 5, companyId: '8', billName: '押金' },
    ].map((fields) => w.add('PendingBill', { ...fields, status: 1 }).id),
  )
  does(() => ids.forEach((id) => submit(w, 'PendingBill', id)))
  // Only the first bill gets a payment, with neither sheet nor group, so `pendingPayments` lists
  // it as a row of its own.
  does(() => registerPayment(w, ids[0], { planAmount: 10 }))

  // Both answers are cut to three figures: the total, the approvals and the bookings, here 3 + 1 =
  // 4.
  const counts = () =>
    [...ask(workApi.getDealListShowFunItem).slice(1), ...ask(appApi.getMessageNewGroup).slice(0, 3)].map(
      (row) => row.staticCount ?? row.count,
    )
  expect(counts()).toEqual([4, 3, 1, 4, 3, 1])
  expect(ask(workApi.getListShowFunByTask)).toMatchObject([
    { itemName: '收入审核', staticCount: 3, linkUrl: '/pagesD/list?type=1' },
    { itemName: '收款', staticCount: 1, linkUrl: '/pagesD/receive?' },
  ])

  const groups = (query: object) => ask(workApi.getListShowGroupByBillAudit, query)
  // A document counts with its open amount: 10.1 less the registered 10 leaves 0.1, so 张三 has 0.1
  // + 20.2 = 20.3 and the total with 5 is 25.3. The & in a name must arrive as %26, or it would
  // end the parameter early.
  expect(groups({ groupType: 2 })).toMatchObject([
    {
      groupOne: 1,
      groupOneTotalAmount: 25.3,
      groupOneTotalCount: 3,
      groupOneList: [
        { groupName: '张三', staticCount: 2, staticAmount: 20.3 },
        {
          groupName: '李四 & 王五',
          staticCount: 1,
          linkUrl: expect.stringMatching(/&objPersonId=[^&]*%26[^&]*&inOutType=1$/),
        },
      ],
    },
  ])
  // Without a fee item the three bills share one id and so one link and row, whose differing names
  // shorten to the first plus 等.
  expect(groups({ groupType: 1 })).toMatchObject([{ groupOneList: [{ groupName: '定金等', staticCount: 3 }] }])
  expect(groups({ fkCompanyId: '8' })).toMatchObject([{ groupOneTotalCount: 1 }])
  // A direction without matches is left out, not listed with zero.
  expect(groups({ keyWord: '赵六' })).toEqual([])

  does(() => ids.forEach((id) => decideDocument(w, 'PendingBill', id, { agree: true })))
  // A refusal also ends the wait, so the payment leaves the queue just as the approved documents
  // do.
  does(() => decidePayments(w, 'book', [ids[0]], { agree: false }))
  expect(counts()).toEqual([0, 0, 0, 0, 0, 0])
})

test('open bills up to the end of this month are due now, and those of the next month are listed apart', async () => {
  const { ask, does, w } = await open()
  const due = (type: number) => ask(newfunctionApi.getListStaticAgreementBillData, { type })
  does(() => {
    const contractId = w.add('RentAgreement', { status: 2, housingFormList: [] }).id
    const add = (payDateCreate: string, totalAmountReal: number) =>
      w.add('RentAgreementBill', { contractId, payDateCreate, totalAmountReal }).id
    // 600 stays open here, and with the 800 of December 31 that makes 1,400.00 from two bills.
    registerPayment(w, add('2026-11-30', 1000), { planAmount: 400 })
    // Paid in full, so it adds neither to the amount nor to the count.
    registerPayment(w, add('2026-12-01', 70), { planAmount: 70 })
    add('2026-12-31', 800)
    add('2027-01-01', 5)
    // Two months ahead, so it belongs to neither list.
    add('2027-02-01', 9)
    // Its date and direction would otherwise put it in `shoundOutAllNum`, which has to stay 0.
    const settled = { type: 4, status: 3, direction: 2, payDateCreate: '2026-12-20', totalAmountReal: 300 }
    w.add('RentAgreementBill', { contractId, ...settled }) // paid in a queue of its own
  })
  expect(due(0)).toMatchObject({ amountShoundIn: '1,400.00', shoundInAllNum: 2, shoundInNotNum: 1, shoundOutAllNum: 0 })
  // `shoundInNotNum` is no count of bills without a payment: the January bill has none and still
  // gives 0.
  expect(due(1)).toMatchObject({ amountShoundIn: '5.00', shoundInAllNum: 1, shoundInNotNum: 0 })
})
