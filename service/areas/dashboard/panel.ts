/*
 * Computes the figures of the panel and serves the lists behind them. Both use the same selecting
 * functions, `signedContracts`, `endingContracts` and `plannedBills`, which is what keeps a figure
 * equal to its list. A tile's link carries the query that repeats its selection, so a change to a
 * filter has to be made in the shared function or in both tile and link. Lists show one page of
 * rows, but their counts and sums cover all that was found.
 */
import { leaseApi } from '../../../src/api/leaseApi'
import { leaseBaseApi } from '../../../src/api/leaseBaseApi'
import type { Side } from '../../../src/records/billPlan'
import { contractStates } from '../../../src/records/contract'
import { panelPeriods, type PanelTile } from '../../../src/records/panel'
import { monthEnd } from '../../../src/records/term'
import { showAmount, sum } from '../../../src/utils/money'
import { page, rowsOnPage, select } from '../../kernel/kind'
import { reply, serveTo } from '../../kernel/serve'
import type { World } from '../../kernel/world'
import { sides } from '../../model/contractBills'
import { amounts, bills, type Bill } from '../../model/bills'
import { billWithContract } from '../../model/billRow'
import { contracts, contractWithSigner } from '../../model/contracts'
import { seesDeals } from '../../model/people'
import { isWithin, period } from '../../model/period'
import { roomFigures } from '../../model/rooms'

type Query = Record<string, any>

/**
 * "Up to now" has no beginning and ends with the current month; other flags are passed on as the
 * type of period. Links send the flag as text, hence `Number`.
 */
const periodQuery = ({ today }: World, timeFlag: unknown) =>
  Number(timeFlag) === panelPeriods.upToNow ? { endTime: monthEnd(today) } : { timeType: timeFlag }

/** Those signed in a period, the newest first. */
function signedContracts(w: World, side: Side, { timeFlag, name }: Query) {
  const days = period(w.today, periodQuery(w, timeFlag))
  // Drafts are left out even if they have a signing date, and contracts without such a date don't
  // count.
  return contracts(w, side, { name })
    .filter(({ status, signDate }) => status !== contractStates.draft && signDate && isWithin(signDate, days))
    .sort((a, b) => b.signDate.localeCompare(a.signDate))
}

/** Contracts in force that end within some months, and those that should have ended. The first to end comes first. */
const endingContracts = (w: World, side: Side, { daysPrev, name }: Query) =>
  contracts(w, side, { name, status: contractStates.locked, conStatus: 1, daysPre: daysPrev })

const isOpen = (w: World) => (bill: Bill) => amounts(w, bill).open > 0

const onlyOpen = 2
/** the bills of which a tenant can be reminded */
const reminderCode = 104
/**
 * The bills that tenants have to pay in a period, or owners to get; with `dataFlag` 2, and for reminders, only the open
 * ones. Settlements in the other direction are left out.
 */
function plannedBills(w: World, side: Side, { timeFlag, code, dataFlag, billType, fkCompanyId, name }: Query) {
  // The direction depends on the side, and this is what drops settlements that go the other way.
  const wanted = { ...periodQuery(w, timeFlag), fkCompanyId, name, inOutType: sides[side].direction }
  // A `billType` of 0, or none, means all types. Bills without a due date are dropped before
  // sorting, which needs one. Either `dataFlag` 2 or code 104 is enough to keep only open bills,
  // so the code 201 in the panel's links doesn't limit them.
  return bills(w, wanted, [sides[side].bill])
    .filter(({ due }) => due)
    .filter(({ doc }) => !Number(billType) || doc.type === Number(billType))
    .filter(Number(dataFlag) === onlyOpen || Number(code) === reminderCode ? isOpen(w) : () => true)
    .sort((a, b) => a.due.localeCompare(b.due))
}
/**
 * Sums the full amounts of the bills, not what is still open.
 */
const totalOf = (some: readonly Bill[]) => sum(some.map(({ real }) => real))

/**
 * Here `select` is the parameter, not the imported function of that name. The signer is added only
 * to the contracts that `page` returns.
 */
const listContracts = (select: typeof signedContracts, side: Side) => (query: Query, w: World) =>
  page(select(w, side, query), query, (contract) => contractWithSigner(w, contract))

const listBills = (side: Side) => (query: Query, w: World) => {
  const found = plannedBills(w, side, query)
  // Contract details are looked up for the rows of this page only; count and amount below come
  // from the whole list.
  const rows = rowsOnPage(found, query).map((bill) => billWithContract(w, side, bill))
  return reply(
    rows.map((row) => ({ ...row, billTypeName: row.typeDesc })),
    { recordCount: found.length, recordAmount: totalOf(found) },
  )
}

/** The months before its end from which a contract is shown as ending. */
const monthsAhead = { lease: 1, owner: 24 }

/**
 * Shows how many there are, so any list will do, whatever its items.
 */
const tile = (childName: string, some: readonly unknown[], link: Pick<PanelTile, 'url' | 'wxUrl'>): PanelTile => ({
  showType: 1,
  childName,
  staticNumVal: some.length,
  ...link,
})
/**
 * Only the first tile carries the title of the group, so a group needs at least one tile.
 */
const tileGroup = (name: string, [first, ...others]: PanelTile[]) => [{ ...first!, titleFlag: true, name }, ...others]

serveTo(seesDeals, leaseApi, {
  getShowPannelStatic({ timeFlag }, w): PanelTile[] {
    // Selected once for each side, without `dataFlag`. The tiles for unpaid bills filter these
    // same lists with `isOpen`, and their links add `dataFlag=2` to get the same result from the
    // server.
    const [tenants, owners] = (['lease', 'owner'] as const).map((side) => plannedBills(w, side, { timeFlag }))
    const total = (childName: string, some: Bill[], url: string): PanelTile => ({
      showType: 2,
      childName,
      staticAmountVal: showAmount(totalOf(some)),
      url,
    })
    // These links don't contain the period, unlike the one for new leases; whoever opens them has
    // to add `timeFlag`.
    const leaseBills = '/pagesB/pannel/agreementBill/agreementBill?code=201'
    const ownerBills = '/pagesB/pannel/contractBill/contractBill?code=201'
    // The period affects new leases and bills. Rooms, tenants and ending contracts are shown as
    // they stand, whatever `timeFlag` says.
    return [
      ...tileGroup(
        '房源',
        roomFigures(w).map(({ title, rooms, link }) => tile(title, rooms, { wxUrl: link })),
      ),
      ...tileGroup('客户与合约', [
        tile('租客', select('RentTenant', { status: 1 }, w), { wxUrl: '/pagesB/pannel/client/index?title=客户' }),
        tile('新签出租合约', signedContracts(w, 'lease', { timeFlag }), {
          wxUrl: `/pagesB/pannel/contract/index?code=102&timeFlag=${timeFlag}`,
        }),
        tile(`出租合约${monthsAhead.lease}个月内到期`, endingContracts(w, 'lease', { daysPrev: monthsAhead.lease }), {
          wxUrl: `/pagesB/pannel/remind/rentContract?daysPrev=${monthsAhead.lease}`,
        }),
        tile(`业主合约${monthsAhead.owner}个月内到期`, endingContracts(w, 'owner', { daysPrev: monthsAhead.owner }), {
          wxUrl: `/pagesB/pannel/remind/delegateContract?daysPrev=${monthsAhead.owner}`,
        }),
      ]),
      ...tileGroup('账单', [
        total('租客账单', tenants!, leaseBills),
        total('包租账单', owners!, ownerBills),
        tile('租客未收完', tenants!.filter(isOpen(w)), {
          url: `${leaseBills}&dataFlag=${onlyOpen}`,
        }),
        tile('包租未付完', owners!.filter(isOpen(w)), {
          url: `${ownerBills}&dataFlag=${onlyOpen}`,
        }),
      ]),
    ]
  },
  getShowPannelStatic102Agreement: listContracts(signedContracts, 'lease'),
  getShowPannelStatic102Contract: listContracts(signedContracts, 'owner'),
  getShowPannelStatic301Agreement: listContracts(endingContracts, 'lease'),
  getShowPannelStatic301Contract: listContracts(endingContracts, 'owner'),
})

serveTo(seesDeals, leaseBaseApi, {
  getShowPannelStaticAgreementBill: listBills('lease'),
  getShowPannelStaticContractBill: listBills('owner'),
})
