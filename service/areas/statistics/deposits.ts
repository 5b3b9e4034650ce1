import { appApi } from '../../../src/api/appApi'
import { billTypes } from '../../../src/records/billPlan'
import { groupBy } from '../../../src/utils/groupBy'
import { minus, sum } from '../../../src/utils/money'
import { given, isFound, searchText } from '../../kernel/kind'
import { serveTo } from '../../kernel/serve'
import type { Doc } from '../../kernel/store'
import type { World } from '../../kernel/world'
import { states } from '../../model/approvals'
import { amounts, bills, type Bill } from '../../model/bills'
import { sides } from '../../model/contractBills'
import { contractDeposits, decorationDeposit, isDecorationDeposit } from '../../model/deposits'
import { roomsAsked, share } from '../../model/flows'
import { keptParts, partsOf } from '../../model/meaning'
import { seesMoney } from '../../model/people'
import { isRefund } from '../../model/refunds'
import { shortName } from '../../model/rooms'
import { subjectPath } from '../../model/subjects'

type Query = Record<string, any>
/** a subject with its direction and amount */
type Line = Record<'fkFeeItemId' | 'fkFeeItemType' | 'realAmount', any>

/** The kinds of deposits, with the bills on which they are agreed. */
const groups: Record<number, { name: string; bill: string }> = {
  1: { name: '租客押金', bill: sides.lease.bill },
  2: { name: '业主押金', bill: sides.owner.bill },
  3: { name: decorationDeposit, bill: 'RentOtherBill' },
}
/** Bills on which any deposit may have been paid or returned, also without a contract. */
const others = ['RentOtherBill', 'RentNovationBill']
/** Bills of contracts, whose settlements may also return the deposit for a decoration. */
const ofContracts = Object.values(sides).map(({ bill }) => bill)
/** The chosen kind of deposits, by default those of tenants. */
const groupOf = ({ groupType }: Query) => groups[groupType] ?? groups[1]!
/** Returns a filter for the subjects of the chosen kind of deposits, with those below them. */
function subjectsOf(w: World, { groupType }: Query) {
  const isContracts = ({ id }: Doc) => contractDeposits.includes(id)
  return ({ fkFeeItemId }: Line) => {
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
const linesOf = ({ doc, kind, feeItemId, direction, real }: Bill): Line[] =>
  doc.feeItemList?.filter((line: Doc) => isRefund(kind, line)) ?? [
    { fkFeeItemId: feeItemId, fkFeeItemType: direction, realAmount: real },
  ]

/** Whether a bill belongs to a project: the one of its payments, and for a settlement that of the deposit. */
const ofProject = (w: World, { doc, kind }: Bill, project: unknown) => {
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
function movedLines(w: World, bill: Bill): Line[] {
  const { paid } = amounts(w, bill)
  if (!bill.doc.feeItemList) return linesOf(bill).map((line) => ({ ...line, realAmount: paid }))
  const parts = [
    ...(bill.doc.status === states.agreed ? keptParts(w, bill) : []),
    ...(paid ? partsOf(w, bill, paid) : []),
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
const withoutRoom = '未关联房源'

/**
 * All past and future deposits, since what is held doesn't begin anew with a year. With `moved`, only their paid parts.
 */
function deposits(
  w: World,
  { groupType, fkCompanyId, fkProjectId, fkHousingId, fkBuildingId }: Query,
  moved = false,
): Deposit[] {
  const group = groupOf({ groupType })
  const isWanted = subjectsOf(w, { groupType })
  const fits = fkBuildingId === roomless ? (room: string) => !room : roomsAsked(w, { fkHousingId, fkBuildingId })
  const isOwners = ({ person }: Bill) => person.type === sides.owner.personType
  const more = moved ? [...others, ...(group === groups[3] ? ofContracts : [])] : []
  return bills(w, { fkCompanyId, fkHousingId }, new Set([group.bill, ...more]))
    .filter(({ due }) => due)
    .filter((bill) => bill.kind === group.bill || group === groups[3] || isOwners(bill) === (group === groups[2]))
    .filter((bill) => !given(fkProjectId) || ofProject(w, bill, fkProjectId))
    .flatMap((bill) => {
      const lines = (moved ? movedLines(w, bill) : linesOf(bill)).filter(isWanted)
      const amount = (type: Bill['direction']) =>
        sum(lines.filter((line) => line.fkFeeItemType === type).map(({ realAmount }) => realAmount))
      const [income, expense] = [amount(1), amount(2)]
      const rooms = bill.rooms.length ? bill.rooms : ['']
      const ofRoom = (amount: number, room: string) => share(amount, rooms, (one) => one === room)
      return rooms
        .filter((room) => (income || expense) && (!fits || fits(room)))
        .map((room) => ({ room, date: bill.due, income: ofRoom(income, room), expense: ofRoom(expense, room) }))
    })
}

const totals = (rows: readonly Deposit[]) => {
  const [inAmount, outAmount] = [sum(rows.map(({ income }) => income)), sum(rows.map(({ expense }) => expense))]
  return { inAmount, outAmount, surAmount: minus(inAmount, outAmount) }
}

/** The filters of a building's figure. Its `buildId` contains them, since the list behind it is queried by that. */
const narrowing = ['fkBuildingId', 'fkCompanyId', 'fkProjectId', 'fkHousingId']
const buildId = (query: Query) => narrowing.map((key) => query[key] ?? '').join('-')
const narrowed = (id: unknown) =>
  Object.fromEntries(
    String(id)
      .split('-')
      .map((value, at) => [narrowing[at], value]),
  )

serveTo(seesMoney, appApi, {
  depositReport(query, w) {
    const { surAmount: totalAmount, ...amounts } = totals(deposits(w, query))
    return { ...amounts, totalAmount }
  },
  depositReportGroupByYear: (query, w) =>
    groupBy(
      deposits(w, query).sort((a, b) => a.date.localeCompare(b.date)),
      ({ date }) => date.slice(0, 4),
    ).map((rows) => ({ dateDesc: `${rows[0]!.date.slice(0, 4)}年`, ...totals(rows) })),
  depositReportGroupByBuilding(query, w) {
    const buildingOf = ({ room }: Deposit) => (room ? w.get('RentHousing', room)?.fkBuildingId : roomless)
    return groupBy(deposits(w, query, true), buildingOf).map((rows) => {
      const fkBuildingId = buildingOf(rows[0]!)
      return {
        buildId: buildId({ ...query, fkBuildingId }),
        buildName: fkBuildingId === roomless ? withoutRoom : w.get('RentBuilding', fkBuildingId)?.name,
        typeDesc: groupOf(query).name,
        ...totals(rows),
      }
    })
  },
  /** All rooms at once, since the app requests no second page. Rooms whose deposit was returned are left out. */
  depositReportDetail: ({ groupType, fkBuildingId, ...query }, w) =>
    groupBy(deposits(w, { groupType, ...narrowed(fkBuildingId) }, true), ({ room }) => room)
      .map((rows) => {
        const { room: id } = rows[0]!
        const name = id ? shortName(w, w.need('RentHousing', id)) : withoutRoom
        return { id, name, amount: totals(rows).surAmount }
      })
      .filter(({ name, amount }) => amount && isFound([name], searchText(query)))
      .sort((a, b) => a.name.localeCompare(b.name, 'zh', { numeric: true })),
})
