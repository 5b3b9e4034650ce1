import { leaseBaseApi } from '../../../src/api/leaseBaseApi'
import { newfunctionApi } from '../../../src/api/newfunctionApi'
import { groupBy } from '../../../src/utils/groupBy'
import { minus, sum } from '../../../src/utils/money'
import { given, page, select, show } from '../../kernel/kind'
import { serveTo } from '../../kernel/serve'
import type { World } from '../../kernel/world'
import { checkOwn, course, isOwn, states } from '../../model/approvals'
import { amounts as amountsOf, billOf, payeeOf } from '../../model/bills'
import { withdraw } from '../../model/payments'
import { handlesBills, seesDeals } from '../../model/people'
import { linesOf } from '../../model/sheets'
import type { Payment, Sheet } from '../../model/stored'
import { firstAmount, lineRow } from './sheetRows'

type Query = Record<string, any>

/**
 * The lines of a sheet. A rejected one still offers its former lines, with the bills' current owners. A line that paid
 * all that was open offers the amount that is open now; amounts that somebody chose stay.
 */
const lines = (w: World, { id, status }: Sheet) =>
  status === states.rejected ? w.by('Payment', 'sheetId', id).map((line) => offered(w, line)) : linesOf(w, id)

function offered(w: World, line: Payment): Payment {
  const { open } = amountsOf(w, billOf(w, line.billId))
  // if a bill was divided over two sheets and both were refused, each offers only its own part
  const isRest = w.by('Payment', 'billId', line.billId).some(({ stage, closes }) => stage === 'returned' && !closes)
  const whole = !isRest && line.stage === 'returned' && line.closes && firstAmount(line) === line.planAmount && open > 0
  return { ...line, person: undefined, ...(whole && { planAmount: open }) }
}

const paidOf = ({ cashDate, planAmount }: Payment): number => (cashDate ? planAmount : 0)

function amounts(w: World, sheet: Sheet) {
  const all = lines(w, sheet)
  return {
    billNum: all.length,
    amount: sum(all.map(({ planAmount }) => planAmount)),
    billAmount: sum(all.map(paidOf)),
  }
}

const [draft, unpaid, rejected, paid] = [1, 2, 4, 5]

/** The tab of a sheet. */
function tabOf(w: World, sheet: Sheet) {
  if (sheet.status === states.draft) return draft
  if (sheet.status === states.rejected) return rejected
  const { amount, billAmount } = amounts(w, sheet)
  return sheet.status === states.agreed && billAmount === amount ? paid : unpaid
}

const sheets = (w: World, { collectQueryStatus, billType, objPersonType, name, fkCompanyId }: Query) =>
  select('RentCollect', { name, fkCompanyId }, w)
    .filter((sheet) => !given(billType) || sheet.billType === Number(billType))
    .filter((sheet) => !given(objPersonType) || Number(sheet.objPersonType) === Number(objPersonType))
    .filter((sheet) => tabOf(w, sheet) === Number(collectQueryStatus))

/** Sheets of property fees that are not fully paid yet. */
const propertySheets = (w: World, query: Query = {}) => sheets(w, { ...query, collectQueryStatus: unpaid, billType: 3 })

function unpaidFees(w: World, some: readonly Sheet[]) {
  const all = some.map((sheet) => amounts(w, sheet))
  const [total, totalok] = [sum(all.map(({ amount }) => amount)), sum(all.map(({ billAmount }) => billAmount))]
  return { total, totalok, totalun: minus(total, totalok) }
}

function detail({ reqId }: Query, w: World) {
  const sheet = w.need('RentCollect', reqId, '汇总单不存在或已删除')
  const all = lines(w, sheet)
  const underWay = sheet.status === states.pending || sheet.status === states.agreed
  const withdrawable = underWay && !all.some(paidOf) && isOwn(w, sheet)
  return {
    objCollect: {
      ...show('RentCollect', sheet, w),
      ...amounts(w, sheet),
      cancelTag: withdrawable ? 0 : 1,
      auditList: course(w, sheet),
    },
    listCollectBillPay: all.map((line) => ({
      ...lineRow(w, line),
      fromBillPayId: line.billId,
      objPersonId: line.payeeId ?? payeeOf(line, billOf(w, line.billId)).id,
      flowAmountOk: paidOf(line),
      billAmount: paidOf(line),
    })),
  }
}

serveTo(handlesBills, leaseBaseApi, {
  getPageListRentCollect: (query, w) =>
    page(sheets(w, query), query, (sheet) => ({
      ...show('RentCollect', sheet, w),
      ...amounts(w, sheet),
      collectModule: 1,
    })),
  getPageListRentCollectBystic: ({ fkCompanyId }, w) => unpaidFees(w, propertySheets(w, { fkCompanyId })),
  /** Unpaid property fees by the month in which their sheets were made. */
  getSticListAuditCollect: ({ fkCompanyId }, w) =>
    groupBy(propertySheets(w, { fkCompanyId }), ({ createTime }) => createTime.slice(0, 7)).map((month) => ({
      month: month[0]!.createTime.slice(0, 7),
      ...unpaidFees(w, month),
    })),
})
serveTo(seesDeals, leaseBaseApi, {
  getDetailRentCollectNew: detail,
  getDetailRentCollect: detail,
})
serveTo(handlesBills, newfunctionApi, {
  collectPayCancel({ reqId }, w) {
    checkOwn(w, w.need('RentCollect', reqId), '撤回')
    withdraw(w, 'RentCollect', reqId)
  },
})
