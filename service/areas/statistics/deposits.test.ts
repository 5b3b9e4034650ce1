// @vitest-environment node
import { expect, test } from 'vitest'
import { appApi } from '../../../src/api/appApi'
import { leaseApi } from '../../../src/api/leaseApi'
import { minus, sum } from '../../../src/utils/money'
import { openService } from '../../../tests/service'
import { meaningOf } from '../../model/meaning'
import { builtInSubject } from '../../model/subjects'

type Row = Record<string, any>
/**
 * The tests below share this service and run in order, so a change that a test doesn't undo is
 * still there for the next.
 */
const { ask, does, id, w } = await openService()
const total = (rows: Row[], field: string) => sum(rows.map((row) => row[field]))
/**
 * A contract whose deposit wasn't waived, so that the filter by its room has a deposit to find.
 */
const lease = w.all('RentAgreementBill').find(({ type, waived }) => type === 1 && !waived)!.contractId
const fkHousingId = w.need('RentAgreement', lease).housingFormList[0]!.fkHousingId

// Each case is a kind of deposit, 1 for tenants, 2 for owners and 3 for decoration, with a filter
// that the reports have to apply alike.
test.each([
  [1, {}],
  [1, { fkCompanyId: id('company.second') }],
  [1, { fkHousingId }],
  [2, {}],
  [1, { fkProjectId: id('project.main') }],
  [3, { fkProjectId: id('project.main') }],
])('deposits (%i, %o): years add up to the totals, and rooms to their building', (groupType, filter) => {
  const query = { groupType, timeType: 1, year: 2026, ...filter }
  // `totalAmount` is what is still held. The rest, `inAmount` and `outAmount`, is compared by
  // field below.
  const { totalAmount, ...amounts } = ask(appApi.depositReport, query)
  const buildings: Row[] = ask(appApi.depositReportGroupByBuilding, query)
  // With no buildings, the loop at the end would check nothing and still pass.
  expect(buildings.length).toBeGreaterThan(0)
  const years: Row[] = ask(appApi.depositReportGroupByYear, query)
  expect(total(years, 'surAmount')).toBe(totalAmount)
  for (const field of ['inAmount', 'outAmount']) expect(total(years, field)).toBe(amounts[field])
  for (const { buildId: fkBuildingId, surAmount } of buildings) {
    // The company, project and room of the first query aren't repeated, because `buildId` contains
    // them along with the building. The rooms match the building's figure just if they are
    // unpacked again.
    const rooms = ask(appApi.depositReportDetail, { groupType, fkBuildingId, pageNo: 1, pageSize: 50 })
    expect(total(rooms, 'amount')).toBe(surAmount)
  }
})

test('a deposit counts as income by building once it is paid, not once it is agreed', () => {
  const query = { groupType: 1 }
  // The report by building counts what has moved, while the overall report in `due` counts what
  // was agreed.
  const income = () => total(ask(appApi.depositReportGroupByBuilding, query), 'inAmount')
  const due = () => ask(appApi.depositReport, query).inAmount
  const deposits = w.all('RentAgreementBill').filter(({ type }) => type === 1)
  const payments = deposits.flatMap((bill) => w.by('Payment', 'billId', bill.id)).filter(({ cashDate }) => cashDate)
  const before = due()
  // Before anything is submitted, the income by building equals the payments that have a cash
  // date.
  expect(income()).toBe(total(payments, 'planAmount'))

  const { totalAmountReal } = deposits.find(({ contractId }) => contractId === id('lease.draft'))!
  // Submitting the draft makes its deposit count as agreed, but no money moves.
  ask(leaseApi.saveBatchSubmit, { operaType: 1, dataType: 101, ids: [id('lease.draft')] })
  // The income by building stays as it was, while the overall figure grows by the deposit of the
  // draft.
  expect([income(), due()]).toEqual([total(payments, 'planAmount'), sum([before, totalAmountReal])])
})

test('a deposit refunded by a settlement is no longer held, whatever else the settlement holds', () => {
  const settlement = w.all('RentAgreementBill').find(({ type, status }) => type === 4 && status === 3)!
  // The report is narrowed to a room of the settled contract, so that refunds of other contracts
  // don't mix in.
  const [room] = w.need('RentAgreement', settlement.contractId).housingFormList
  const { outAmount } = ask(appApi.depositReport, { groupType: 1, fkHousingId: room!.fkHousingId })
  // The settlement may have other lines too, such as rent. Those must not count as a refund.
  const back = settlement.feeItemList!.filter((line) => line.fkFeeItemName?.startsWith('押金'))
  expect(outAmount).toBe(total(back, 'realAmount'))
})

test('a project has the deposits that were booked on it, less their refunds', () => {
  const { contractId } = w.all('RentAgreementBill').find(({ type, status }) => type === 4 && status === 3)!
  const { fkHousingId } = w.need('RentAgreement', contractId).housingFormList[0]!
  // Books the first payment of the contract's bill of this type on project `p`, then requests the
  // deposits of that project. The booking isn't undone.
  const booked = (type: number) => {
    const bill = w.by('RentAgreementBill', 'contractId', contractId).find((bill) => bill.type === type)!
    const [payment] = w.by('Payment', 'billId', bill.id)
    does(() => w.put('Payment', payment!.id, { fkProjectId: 'p' }))
    return ask(appApi.depositReport, { groupType: 1, fkHousingId, fkProjectId: 'p' })
  }
  // Has to run before the deposit is booked, since the bookings add up. A payment of another type
  // of bill must not bring the deposit into the project.
  expect(booked(2)).toMatchObject({ inAmount: 0, outAmount: 0 })
  const { inAmount, outAmount } = booked(1)
  // The settlement was not booked on `p` itself. That its refund appears there, as large as the
  // deposit, shows that a settlement follows the project of its deposit.
  expect([inAmount > 0, outAmount]).toEqual([true, inAmount])
})

test('a decoration deposit without a room has a row of its own', () => {
  const bill = w.all('RentOtherBill').find(({ type, fkFeeItemName }) => type === 1 && fkFeeItemName === '装修押金')!
  const [payment] = w.by('Payment', 'billId', bill.id)
  const query = { groupType: 3 }
  // Counts agreed deposits, so the copy below raises it by its amount.
  const inAll = () => ask(appApi.depositReport, query).inAmount
  const before = inAll()
  does(() => {
    const { id: billId } = w.add('RentOtherBill', { ...bill, fkHousingId: '' })
    // The payment has to point to the new bill and have a cash date, because the report by
    // building counts just what was paid.
    w.add('Payment', { ...payment!, billId, masterId: billId, cashDate: w.today, stage: 'done' })
  })
  const { planAmount } = payment!
  expect(inAll()).toBe(sum([before, planAmount]))
  const rows = ask(appApi.depositReportGroupByBuilding, query)
  // This `buildId` stands for no building at all, and the list of rooms below has to understand it
  // too.
  const { buildId: fkBuildingId, inAmount } = rows.find(({ buildName }: Row) => buildName === '未关联房源')
  expect(inAmount).toBe(planAmount)
  const [{ name, amount }] = ask(appApi.depositReportDetail, { ...query, fkBuildingId })
  expect([name, amount]).toEqual(['未关联房源', planAmount])
  // Filtered by a room, the row without a room disappears and the building of that room is left.
  expect(ask(appApi.depositReportGroupByBuilding, { ...query, fkHousingId: bill.fkHousingId })).toHaveLength(1)
})

test('deposits count with their kind, also in settlements and under subjects of the team', () => {
  // What is held of tenants' deposits and of decoration deposits, in this order.
  const held = () =>
    [1, 3].map((groupType) => total(ask(appApi.depositReportGroupByBuilding, { groupType }), 'surAmount'))
  const [tenants, decorations] = held()
  // The subject 装修押金 exists once for each direction: 1 receives the deposit, 2 returns it.
  const [received, returned] = [1, 2].map((type) =>
    w.by('RentFeeItem', 'name', '装修押金').find((one) => one.type === type)!,
  )
  // It needs a payment that has moved, as the figures by building leave out unpaid refunds.
  const settlement = w
    .all('RentAgreementBill')
    .find(({ id, type }) => type === 4 && w.by('Payment', 'billId', id).some(({ cashDate }) => cashDate))!
  const refund = settlement.feeItemList!.find(({ fkFeeItemName }) => fkFeeItemName?.startsWith('押金'))!
  // Turns one refunded line into the return of a decoration deposit, without changing its amount.
  const feeItemList = settlement.feeItemList!.map((line) =>
    line === refund ? { ...line, fkFeeItemId: returned!.id } : line,
  )
  does(() => w.put('RentAgreementBill', settlement.id, { feeItemList }))
  const { realAmount } = refund
  // The amount moves from one kind to the other. With 5000 and 2000 held and a refund of 800,
  // tenants' deposits become 5800 and those for decoration 1200.
  expect(held()).toEqual([sum([tenants!, realAmount]), minus(decorations!, realAmount)])
  // Restores the settlement, so that the next step can be compared with the first figures again.
  does(() => w.put('RentAgreementBill', settlement.id, { feeItemList: settlement.feeItemList }))

  const below = ask(appApi.addRentFeeItem, { name: '隔断', type: 1, level: 3, parentId: received!.id })
  const bill = w.by('RentOtherBill', 'fkFeeItemId', received!.id)[0]!
  // The bill now has a subject one level below the deposit's. It has to count as before, since the
  // closest deposit subject on its path decides.
  does(() => w.put('RentOtherBill', bill.id, { fkFeeItemId: below.id }))
  expect(held()).toEqual([tenants, decorations])
  does(() => w.put('RentOtherBill', bill.id, { fkFeeItemId: received!.id }))
})

test('decoration deposits are the other bills under their subject, even when it is renamed', () => {
  const bills = w.all('RentOtherBill').filter(({ fkFeeItemName }) => fkFeeItemName === '装修押金')
  // The amounts received and returned, taken before the renaming, to compare the report with at
  // the end.
  const [inAmount, outAmount] = [1, 2].map((type) =>
    total(
      bills.filter((bill) => bill.type === type),
      'applyAmount',
    ),
  )
  expect(outAmount).toBeGreaterThan(0)
  // they stay deposits after their subject is renamed; an unused subject counts by its new name
  for (const { fkFeeItemId } of bills)
    ask(appApi.updateRentFeeItem, { ...w.need('RentFeeItem', fkFeeItemId), name: '施工保证' })
  // Bills were already booked under the old name, so the new one doesn't change what they mean.
  expect(meaningOf(w, bills[0]!.fkFeeItemId)).toBe('deposit')
  const { parentId } = w.need('RentFeeItem', bills[0]!.fkFeeItemId)
  const fresh = ask(appApi.addRentFeeItem, { type: bills[0]!.type, level: 2, parentId, name: '装修押金' })
  // Nothing was booked under this subject, so here the new name decides and it is no longer a
  // deposit.
  ask(appApi.updateRentFeeItem, { ...fresh, name: '施工费' })
  expect(meaningOf(w, fresh.id)).toBe('ours')
  // a misspelt name can be corrected, even after something was booked
  const slip = ask(appApi.addRentFeeItem, { type: bills[0]!.type, level: 2, parentId, name: '装修压金' })
  // The tax record is what makes this subject a used one before its name is corrected.
  does(() => w.add('RentTax', { fkFeeItemId: slip.id }))
  ask(appApi.updateRentFeeItem, { ...slip, name: '装修押金' })
  expect(meaningOf(w, slip.id)).toBe('deposit')
  // None of the renaming may have changed the totals.
  expect(ask(appApi.depositReport, { groupType: 3 })).toMatchObject({ inAmount, outAmount })
  const [{ buildId: fkBuildingId }] = ask(appApi.depositReportGroupByBuilding, { groupType: 3 })
  // A keyword that matches no room gives an empty list, not the unfiltered one.
  expect(ask(appApi.depositReportDetail, { groupType: 3, fkBuildingId, keyWord: '没有' })).toEqual([])
})

/** A new subject for expenses with one below it, and a function that renames it. */
function addSubject(name: string) {
  // The new subject is placed below a built-in one for expenses, so it starts as an ordinary cost.
  const { id: parentId } = builtInSubject(w, '经营费用')
  const subject = ask(appApi.addRentFeeItem, { type: 2, level: 2, parentId, name })
  const below: Row = ask(appApi.addRentFeeItem, { type: 2, level: 3, parentId: subject.id, name: '同城' })
  // Reads the subject anew for each renaming, so that the update starts from its current state and
  // not from the one it was created with.
  const call = (name: string) => ask(appApi.updateRentFeeItem, { ...w.need('RentFeeItem', subject.id), name })
  return { below, call }
}

// Each case adds a copy of an existing document under the given subject, to show that all three
// kinds count as use of it.
test.each<[string, (fkFeeItemId: string) => Row]>([
  ['a payment request', (fkFeeItemId) => w.add('RentOtherBill', { ...w.all('RentOtherBill')[0]!, fkFeeItemId })],
  ['a decoration bill', (fkFeeItemId) => w.add('RentNovationBill', { ...w.all('RentNovationBill')[0]!, fkFeeItemId })],
  [
    'a settlement',
    (fkFeeItemId) => {
      // A settlement has its subjects on its lines, not on the document, so the copy gets a single
      // line with the new subject.
      const settlement = w.all('RentContractBill').find(({ feeItemList }) => feeItemList)!
      const feeItemList = [{ ...settlement.feeItemList![0]!, fkFeeItemId }]
      return w.add('RentContractBill', { ...settlement, feeItemList })
    },
  ],
])(
  'costs stay costs after their subject was called a deposit by mistake, unless %s was added meanwhile',
  (_, enter) => {
    const { below, call } = addSubject('快递费')
    // Entered while the subject still has the name of a cost. This is the use that has to keep its
    // meaning.
    does(() => enter(below.id))
    for (const name of ['装修押金', '快递', '快递费']) call(name)
    // Nothing was added while the subject was called a deposit, so the mistake leaves no trace.
    // The check is on the subject below, which was not renamed itself.
    expect(meaningOf(w, below.id)).toBe('ours')
    call('装修押金')
    // Now a document is added under the deposit's name, between the two renamings. From here on
    // the meaning has to stay `deposit`, even with the first name back.
    does(() => enter(below.id))
    call('装修保证金')
    call('快递费')
    expect(meaningOf(w, below.id)).toBe('deposit')
  },
)

test('deposits under a misspelt subject stay deposits after it was corrected and renamed again', () => {
  const { below, call } = addSubject('装修押全')
  // Booked before the correction, so the subject is already in use when it first gets the name of
  // a deposit.
  does(() => w.add('RentOtherBill', { ...w.all('RentOtherBill')[0]!, fkFeeItemId: below.id }))
  call('装修押金')
  // The second renaming is the actual test: the meaning gained by the correction has to last.
  call('装修押金（可退）')
  expect(meaningOf(w, below.id)).toBe('deposit')
})
