import { appApi } from '../../../src/api/appApi'
import { billTypes } from '../../../src/records/billPlan'
import { groupBy } from '../../../src/utils/groupBy'
import { minus, sum } from '../../../src/utils/money'
import { isFound, isGiven, searchText } from '../../kernel/kind'
import { serveTo } from '../../kernel/serve'
import type { Doc } from '../../kernel/store'
import type { World } from '../../kernel/world'
import { amounts, bills, type Bill } from '../../model/bills'
import { sides } from '../../model/contractBills'
import { contractDeposits, decorationDeposit, isDecorationDeposit } from '../../model/deposits'
import { approvalStates } from '../../model/documents'
import { amountForRooms, roomFilter } from '../../model/flows'
import { keptDepositParts, partsByMeaning } from '../../model/meaning'
import { seesMoney } from '../../model/people'
import { isDepositRefund } from '../../model/refunds'
import { shortName } from '../../model/rooms'
import { subjectPath } from '../../model/subjects'

type Query = Record<string, any>
/** a subject with its direction and amount */
type DepositLine = Record<'fkFeeItemId' | 'fkFeeItemType' | 'realAmount', any>

/** The kinds of deposits, with the bills on which they are agreed. */
const depositKinds: Record<number, { name: string; bill: string }> = {
  1: { name: '租客押金', bill: sides.lease.bill },
  2: { name: '业主押金', bill: sides.owner.bill },
  3: { name: decorationDeposit, bill: 'RentOtherBill' },
}
/** Bills on which any deposit may have been paid or returned, also without a contract. */
const requestBillKinds = ['RentOtherBill', 'RentNovationBill']
/** Bills of contracts, whose settlements may also return the deposit for a decoration. */
const contractBillKinds = Object.values(sides).map(({ bill }) => bill)
/** By default those of tenants. */
const chosenDepositKind = ({ groupType }: Query) => depositKinds[groupType] ?? depositKinds[1]!
/** Returns a filter for the subjects of the chosen kind of deposits, with those below them. */
function depositFilter(w: World, { groupType }: Query) {
  const isContracts = ({ id }: Doc) => contractDeposits.includes(id)
  return ({ fkFeeItemId }: DepositLine) => {
    const closest = subjectPath(w, fkFeeItemId).findLast((one) => isContracts(one) || isDecorationDeposit(one))
    return closest && isContracts(closest) === (Number(groupType) !== 3)
  }
}

/** A room's part of a deposit that is paid or given back. */
interface Deposit {
  room: string
  date: string
  income: number
  expense: number
}

/** The lines of a bill that pay or return a deposit. What a settlement keeps of it is no longer held. */
const depositLines = ({ doc, kind, feeItemId, direction, real }: Bill): DepositLine[] =>
  doc.feeItemList?.filter((line: Doc) => isDepositRefund(kind, line)) ?? [
    { fkFeeItemId: feeItemId, fkFeeItemType: direction, realAmount: real },
  ]

/** Whether a bill belongs to a project: the one of its payments, and for a settlement that of the deposit. */
const belongsToProject = (w: World, { doc, kind }: Bill, project: unknown) => {
  const bills = doc.feeItemList
    ? w.by(kind, 'contractId', doc.contractId).filter(({ type }) => type === billTypes.deposit)
    : [doc]
  return bills
    .flatMap((bill) => [bill, ...w.by('Payment', 'billId', bill.id)])
    .some(({ fkProjectId }) => String(fkProjectId) === String(project))
}

/**
 * The lines of a bill with what has moved of them. What a settlement keeps of the deposit is no longer held from the
 * approval on, even if the rest is never paid.
 */
function movedLines(w: World, bill: Bill): DepositLine[] {
  const { paid } = amounts(w, bill)
  if (!bill.doc.feeItemList) return depositLines(bill).map((line) => ({ ...line, realAmount: paid }))
  const parts = [
    ...(bill.doc.status === approvalStates.agreed ? keptDepositParts(w, bill) : []),
    ...(paid ? partsByMeaning(w, bill, paid) : []),
  ]
  return parts
    .filter(({ is }) => is === 'deposit')
    .map(({ subject, amount }) => ({
      fkFeeItemId: subject,
      fkFeeItemType: amount > 0 ? 1 : 2,
      realAmount: Math.abs(amount),
    }))
}

/** Stands for the building of deposits without a room. */
const roomless = 'none'
const roomlessName = '未关联房源'

/**
 * All past and future deposits, since what is held doesn't begin anew with a year. With `moved`, only their paid parts.
 */
function deposits(
  w: World,
  { groupType, fkCompanyId, fkProjectId, fkHousingId, fkBuildingId }: Query,
  moved = false,
): Deposit[] {
  const group = chosenDepositKind({ groupType })
  const isWanted = depositFilter(w, { groupType })
  const fits = fkBuildingId === roomless ? (room: string) => !room : roomFilter(w, { fkHousingId, fkBuildingId })
  const isOwners = ({ person }: Bill) => person.type === sides.owner.personType
  const more = moved ? [...requestBillKinds, ...(group === depositKinds[3] ? contractBillKinds : [])] : []
  return bills(w, { fkCompanyId, fkHousingId }, new Set([group.bill, ...more]))
    .filter(({ due }) => due)
    .filter(
      (bill) => bill.kind === group.bill || group === depositKinds[3] || isOwners(bill) === (group === depositKinds[2]),
    )
    .filter((bill) => !isGiven(fkProjectId) || belongsToProject(w, bill, fkProjectId))
    .flatMap((bill) => {
      const lines = (moved ? movedLines(w, bill) : depositLines(bill)).filter(isWanted)
      const amount = (type: Bill['direction']) =>
        sum(lines.filter((line) => line.fkFeeItemType === type).map(({ realAmount }) => realAmount))
      const [income, expense] = [amount(1), amount(2)]
      const rooms = bill.rooms.length ? bill.rooms : ['']
      const ofRoom = (amount: number, room: string) => amountForRooms(amount, rooms, (one) => one === room)
      return rooms
        .filter((room) => (income || expense) && (!fits || fits(room)))
        .map((room) => ({ room, date: bill.due, income: ofRoom(income, room), expense: ofRoom(expense, room) }))
    })
}

const depositTotals = (rows: readonly Deposit[]) => {
  const [inAmount, outAmount] = [sum(rows.map(({ income }) => income)), sum(rows.map(({ expense }) => expense))]
  return { inAmount, outAmount, surAmount: minus(inAmount, outAmount) }
}

/** The filters of a building's figure. Its `buildId` contains them, since the list behind it is queried by that. */
const filterKeys = ['fkBuildingId', 'fkCompanyId', 'fkProjectId', 'fkHousingId']
const packFilters = (query: Query) => filterKeys.map((key) => query[key] ?? '').join('-')
const unpackFilters = (id: unknown) =>
  Object.fromEntries(
    String(id)
      .split('-')
      .map((value, at) => [filterKeys[at], value]),
  )

serveTo(seesMoney, appApi, {
  depositReport(query, w) {
    const { surAmount: totalAmount, ...amounts } = depositTotals(deposits(w, query))
    return { ...amounts, totalAmount }
  },
  depositReportGroupByYear: (query, w) =>
    groupBy(
      deposits(w, query).sort((a, b) => a.date.localeCompare(b.date)),
      ({ date }) => date.slice(0, 4),
    ).map((rows) => ({ dateDesc: `${rows[0]!.date.slice(0, 4)}年`, ...depositTotals(rows) })),
  depositReportGroupByBuilding(query, w) {
    const buildingOf = ({ room }: Deposit) => (room ? w.get('RentHousing', room)?.fkBuildingId : roomless)
    return groupBy(deposits(w, query, true), buildingOf).map((rows) => {
      const fkBuildingId = buildingOf(rows[0]!)
      return {
        buildId: packFilters({ ...query, fkBuildingId }),
        buildName: fkBuildingId === roomless ? roomlessName : w.get('RentBuilding', fkBuildingId)?.name,
        typeDesc: chosenDepositKind(query).name,
        ...depositTotals(rows),
      }
    })
  },
  /** All rooms at once, since the app requests no second page. Rooms whose deposit was returned are left out. */
  depositReportDetail: ({ groupType, fkBuildingId, ...query }, w) =>
    groupBy(deposits(w, { groupType, ...unpackFilters(fkBuildingId) }, true), ({ room }) => room)
      .map((rows) => {
        const { room: id } = rows[0]!
        const name = id ? shortName(w, w.need('RentHousing', id)) : roomlessName
        return { id, name, amount: depositTotals(rows).surAmount }
      })
      .filter(({ name, amount }) => amount && isFound([name], searchText(query)))
      .sort((a, b) => a.name.localeCompare(b.name, 'zh', { numeric: true })),
})
