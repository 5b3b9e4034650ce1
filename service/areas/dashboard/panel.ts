import { leaseApi } from '../../../src/api/leaseApi'
import { leaseBaseApi } from '../../../src/api/leaseBaseApi'
import type { Side } from '../../../src/records/billPlan'
import { contractStates } from '../../../src/records/contract'
import { periods, type PanelTile } from '../../../src/records/panel'
import { monthEnd } from '../../../src/records/term'
import { showAmount, sum } from '../../../src/utils/money'
import { onPage, page, select } from '../../kernel/kind'
import { reply, serveTo } from '../../kernel/serve'
import type { World } from '../../kernel/world'
import { lastDay, sides } from '../../model/contractBills'
import { amounts, bills, type Bill } from '../../model/bills'
import { namedBill } from '../../model/billRow'
import { contracts, signedRow } from '../../model/contracts'
import { seesDeals } from '../../model/people'
import { period, within } from '../../model/period'
import { roomFigures } from '../../model/rooms'

type Query = Record<string, any>

const daysOf = ({ today }: World, timeFlag: unknown) =>
  Number(timeFlag) === periods.upToNow ? { endTime: monthEnd(today) } : { timeType: timeFlag }

/** Contracts signed in a period, the newest first. */
function signed(w: World, side: Side, { timeFlag, name }: Query) {
  const days = period(w.today, daysOf(w, timeFlag))
  return contracts(w, side, { name })
    .filter(({ status, signDate }) => status !== contractStates.draft && signDate && within(signDate, days))
    .sort((a, b) => b.signDate.localeCompare(a.signDate))
}

/** Contracts in force that end within some months, and those that should have ended. The first to end comes first. */
const ending = (w: World, side: Side, { daysPrev, name }: Query) =>
  contracts(w, side, { name, status: contractStates.locked, conStatus: 1, daysPre: daysPrev }).sort((a, b) =>
    lastDay(a).localeCompare(lastDay(b)),
  )

const isOpen = (w: World) => (bill: Bill) => amounts(w, bill).open > 0

const unsettled = 2
/** the bills of which a tenant can be reminded */
const reminders = 104
/**
 * The bills that tenants have to pay in a period, or owners to get; with `dataFlag` 2, and for reminders, only the open
 * ones. Settlements in the other direction are left out.
 */
function planned(w: World, side: Side, { timeFlag, code, dataFlag, billType, fkCompanyId, name }: Query) {
  const wanted = { ...daysOf(w, timeFlag), fkCompanyId, name, inOutType: sides[side].direction }
  return bills(w, wanted, [sides[side].bill])
    .filter(({ due }) => due)
    .filter(({ doc }) => !Number(billType) || doc.type === Number(billType))
    .filter(Number(dataFlag) === unsettled || Number(code) === reminders ? isOpen(w) : () => true)
    .sort((a, b) => a.due.localeCompare(b.due))
}
const totalOf = (some: readonly Bill[]) => sum(some.map(({ real }) => real))

const listContracts = (select: typeof signed, side: Side) => (query: Query, w: World) =>
  page(select(w, side, query), query, (contract) => signedRow(w, contract))

const listBills = (side: Side) => (query: Query, w: World) => {
  const found = planned(w, side, query)
  const rows = onPage(found, query).map((bill) => namedBill(w, side, bill))
  return reply(
    rows.map((row) => ({ ...row, billTypeName: row.typeDesc })),
    { recordCount: found.length, recordAmount: totalOf(found) },
  )
}

/** The months before its end from which a contract is shown as ending. */
const ahead = { lease: 1, owner: 24 }

const count = (childName: string, some: readonly unknown[], link: Pick<PanelTile, 'url' | 'wxUrl'>): PanelTile => ({
  showType: 1,
  childName,
  staticNumVal: some.length,
  ...link,
})
const group = (name: string, [first, ...others]: PanelTile[]) => [{ ...first!, titleFlag: true, name }, ...others]

serveTo(seesDeals, leaseApi, {
  getShowPannelStatic({ timeFlag }, w): PanelTile[] {
    const [tenants, owners] = (['lease', 'owner'] as const).map((side) => planned(w, side, { timeFlag }))
    const total = (childName: string, some: Bill[], url: string): PanelTile => ({
      showType: 2,
      childName,
      staticAmountVal: showAmount(totalOf(some)),
      url,
    })
    const leaseBills = '/pagesB/pannel/agreementBill/agreementBill?code=201'
    const ownerBills = '/pagesB/pannel/contractBill/contractBill?code=201'
    return [
      ...group(
        '房源',
        roomFigures(w).map(({ title, rooms, link }) => count(title, rooms, { wxUrl: link })),
      ),
      ...group('客户与合约', [
        count('租客', select('RentTenant', { status: 1 }, w), { wxUrl: '/pagesB/pannel/client/index?title=客户' }),
        count('新签出租合约', signed(w, 'lease', { timeFlag }), {
          wxUrl: `/pagesB/pannel/contract/index?code=102&timeFlag=${timeFlag}`,
        }),
        count(`出租合约${ahead.lease}个月内到期`, ending(w, 'lease', { daysPrev: ahead.lease }), {
          wxUrl: `/pagesB/pannel/remind/rentContract?daysPrev=${ahead.lease}`,
        }),
        count(`业主合约${ahead.owner}个月内到期`, ending(w, 'owner', { daysPrev: ahead.owner }), {
          wxUrl: `/pagesB/pannel/remind/delegateContract?daysPrev=${ahead.owner}`,
        }),
      ]),
      ...group('账单', [
        total('租客账单', tenants!, leaseBills),
        total('包租账单', owners!, ownerBills),
        count('租客未收完', tenants!.filter(isOpen(w)), {
          url: `${leaseBills}&dataFlag=${unsettled}`,
        }),
        count('包租未付完', owners!.filter(isOpen(w)), {
          url: `${ownerBills}&dataFlag=${unsettled}`,
        }),
      ]),
    ]
  },
  getShowPannelStatic102Agreement: listContracts(signed, 'lease'),
  getShowPannelStatic102Contract: listContracts(signed, 'owner'),
  getShowPannelStatic301Agreement: listContracts(ending, 'lease'),
  getShowPannelStatic301Contract: listContracts(ending, 'owner'),
})

serveTo(seesDeals, leaseBaseApi, {
  getShowPannelStaticAgreementBill: listBills('lease'),
  getShowPannelStaticContractBill: listBills('owner'),
})
