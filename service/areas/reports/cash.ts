/*
 * Draws up a statement of cash for a period: opening balance, income and expenses by subject,
 * closing balance. Transfers between accounts aren't flows, yet they change the balances, so they
 * are gathered separately and added as an item of their own. The same statement feeds the page and
 * the spreadsheet, and the id of an item leads back to the entries behind it.
 */
import dayjs from 'dayjs'
import { newfunctionApi } from '../../../src/api/newfunctionApi'
import { hasMoved } from '../../../src/records/transfer'
import { minus, sum } from '../../../src/utils/money'
import { page } from '../../kernel/kind'
import { serveTo } from '../../kernel/serve'
import type { World } from '../../kernel/world'
import { accountsIn, balance } from '../../model/balance'
import { seesMoney } from '../../model/people'
import { isWithin } from '../../model/period'
import { listReportFlows } from './lists'
import { flowsFor, reportDays, subjectTotals, total } from './ledger'
import { storeSpreadsheet } from './spreadsheet'

type Query = Record<string, any>

/** Transfers between accounts, with the amount that each brought to a company or took from it. Their fees are flows. */
function transfers(w: World, query: Query) {
  const days = reportDays(w, query)
  // Uses the accounts as of the last day, like the balances in `cashStatement`.
  const own = accountsIn(w, query.fkCompanyId, days[1]).map(({ id }) => id)
  return w
    .all('RentTransfer')
    .filter((transfer) => hasMoved(transfer) && isWithin(transfer.financeTime, days))
    .map((transfer) => {
      // Counts each end separately. With 500 moved, an own target gives 500 and an own source
      // -500; if both accounts are own, the two cancel out and the transfer is dropped below.
      const came = own.includes(transfer.toFkAccountId) ? transfer.amount : 0
      const went = own.includes(transfer.fromFkAccountId) ? transfer.amount : 0
      return { transfer, amount: minus(came, went) }
    })
    .filter(({ amount }) => amount)
}
/**
 * Ids for items that have no subject. The statement hands them out and `financeByItemDetailGroup`
 * recognises them when they return as `feeId`.
 */
const transferIds = { 1: 'transfer1', 2: 'transfer2' } as const

/** The income and expenses of a period by subject, with the opening and the closing balance. */
function cashStatement(w: World, query: Query) {
  const [first, last] = reportDays(w, query)
  // The opening balance is the closing one of the day before: a period from 1 March opens with the
  // last day of February.
  const before = dayjs(first).subtract(1, 'day').format('YYYY-MM-DD')
  // the opening balance of an account that began in this period counts from its first day
  const accounts = accountsIn(w, query.fkCompanyId, last)
  // Both ends of the period are summed over the same accounts, otherwise their difference wouldn't
  // match the movements.
  const balanceOn = (day: string) => sum(accounts.map((account) => balance(w, account, day)))
  const flows = flowsFor(w, query)
  const moved = transfers(w, query)
  const side = (direction: 1 | 2) => {
    const rows = flows.filter((flow) => flow.direction === direction)
    // Keeps the directions apart: transfers of 500 and -200 show 500 as income and 200 as expense,
    // not 300 net. A side without transfers gets no row.
    const amount = sum(moved.map((one) => Math.max(0, direction === 1 ? one.amount : -one.amount)))
    return [...subjectTotals(w, rows, 2), ...(amount ? [{ id: transferIds[direction], name: '账户划转', amount }] : [])]
  }
  const [inFeeList, outFeeList] = [side(1), side(2)]
  return {
    lastMonthAmount: balanceOn(before),
    inFeeList,
    totalInAmount: total(inFeeList),
    outFeeList,
    totalOutAmount: total(outFeeList),
    thisMonthAmount: balanceOn(last),
  }
}

serveTo(seesMoney, newfunctionApi, {
  getFlowByTypeTwoThree: (query, w) => cashStatement(w, query),
  getFlowByTypeTwoThreeExcel(query, w) {
    const { lastMonthAmount, inFeeList, totalInAmount, outFeeList, totalOutAmount, thisMonthAmount } = cashStatement(
      w,
      query,
    )
    const items = (list: typeof inFeeList) => list.map(({ name, amount }) => [name, amount])
    // The rows follow the order of the statement, so the sheet can be added up from top to bottom.
    return storeSpreadsheet(w, '股东利润', query, reportDays(w, query), [
      ...[['期初余额', lastMonthAmount], ['收入项目', '金额'], ...items(inFeeList), ['收入合计', totalInAmount]],
      ...[['支出项目', '金额'], ...items(outFeeList), ['支出合计', totalOutAmount], ['期末余额', thisMonthAmount]],
    ])
  },
  /** the payments behind an item of the statement; transfers aren't flows, so they have no link */
  financeByItemDetailGroup(query, w) {
    // The id of an ordinary subject matches neither entry, and the request goes on to the list of
    // flows.
    const direction = ([1, 2] as const).find((side) => transferIds[side] === query.feeId)
    if (!direction) return listReportFlows(query, w)
    // `transfers` has already removed zero amounts, so whatever isn't above 0 is money that went
    // out. The rows below show it without its sign, since `type` carries the direction.
    const found = transfers(w, query).filter(({ amount }) => amount > 0 === (direction === 1))
    return page(found, query, ({ transfer, amount }) => ({
      flowId: transfer.id,
      type: direction,
      money: Math.abs(amount),
      feeName: '账户划转',
      personName: transfer.memo,
      createName: transfer.createName,
      cashDate: transfer.financeTime,
      fkCompanyName: w.get('RentCompany', transfer.fkCompanyId)?.name,
    }))
  },
})
