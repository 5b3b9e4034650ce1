import { appApi } from '../../../src/api/appApi'
import { billTypes } from '../../../src/records/billPlan'
import { groupBy } from '../../../src/utils/groupBy'
import { minus, round, sum } from '../../../src/utils/money'
import { given, searchText } from '../../kernel/kind'
import { serveTo } from '../../kernel/serve'
import type { Doc } from '../../kernel/store'
import type { World } from '../../kernel/world'
import { amounts, bills, type Bill } from '../../model/bills'
import { sides } from '../../model/contractBills'
import { contractDeposits, decorationDeposit, decorationDeposits } from '../../model/deposits'
import { roomsAsked, share } from '../../model/flows'
import { seesMoney } from '../../model/people'
import { isRefund } from '../../model/refunds'
import { shortName } from '../../model/rooms'

type Query = Record<string, any>

/** The kinds of deposits, with the bills on which they are paid and returned. */
const groups: Record<number, { name: string; bill: string }> = {
  1: { name: '租客押金', bill: sides.lease.bill },
  2: { name: '业主押金', bill: sides.owner.bill },
  3: { name: decorationDeposit, bill: 'RentOtherBill' },
}
/** The chosen kind of deposits, by default those of tenants. */
const groupOf = ({ groupType }: Query) => groups[groupType] ?? groups[1]!
const subjectsOf = (w: World, group: unknown) => (Number(group) === 3 ? decorationDeposits(w) : contractDeposits)

/** A room's part of a deposit that is paid or given back. */
interface Deposit {
  room: string
  date: string
  income: number
  expense: number
}

/** The lines of a bill that pay or return a deposit. What a settlement keeps of it is no longer held. */
const linesOf = ({ doc, kind, feeItemId, direction, real }: Bill): Doc[] =>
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

/** The paid share of a bill. A settlement with a total of 0 counts as paid. */
const paidShare = (w: World, bill: Bill) => (bill.real ? amounts(w, bill).paid / bill.real : 1)

/**
 * All past and future deposits, since what is held doesn't begin anew with a year. With `moved`, only their paid parts.
 */
function deposits(
  w: World,
  { groupType, fkCompanyId, fkProjectId, fkHousingId, fkBuildingId }: Query,
  moved = false,
): Deposit[] {
  const subjects = subjectsOf(w, groupType)
  const fits = roomsAsked(w, { fkHousingId, fkBuildingId })
  return bills(w, { fkCompanyId, fkHousingId }, [groupOf({ groupType }).bill])
    .filter(({ due }) => due)
    .filter((bill) => !given(fkProjectId) || ofProject(w, bill, fkProjectId))
    .flatMap((bill) => {
      const lines = linesOf(bill).filter(({ fkFeeItemId }) => subjects.includes(fkFeeItemId))
      const part = moved ? paidShare(w, bill) : 1
      const amount = (type: Bill['direction']) =>
        round(part * sum(lines.filter((line) => line.fkFeeItemType === type).map(({ realAmount }) => realAmount)))
      const [income, expense] = [amount(1), amount(2)]
      const ofRoom = (amount: number, room: string) => share(amount, bill.rooms, (one) => one === room)
      return bill.rooms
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
    const buildingOf = ({ room }: Deposit) => w.get('RentHousing', room)?.fkBuildingId
    return groupBy(deposits(w, query, true), buildingOf).map((rows) => {
      const fkBuildingId = buildingOf(rows[0]!)
      return {
        buildId: buildId({ ...query, fkBuildingId }),
        buildName: w.get('RentBuilding', fkBuildingId)?.name,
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
        return { id, name: shortName(w, w.need('RentHousing', id)), amount: totals(rows).surAmount }
      })
      .filter(({ name, amount }) => amount && name.includes(searchText(query)))
      .sort((a, b) => a.name.localeCompare(b.name, 'zh', { numeric: true })),
})
