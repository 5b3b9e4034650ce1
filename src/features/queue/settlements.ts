/*
 * Declares two queues for settlements of ended contracts: one approves the settlements, the other
 * reviews the payments on them. In both, `queryType` from the query tells whose contract it is;
 * `billTypeOf` and `sideOf` turn it into the texts and the link. The approval also picks its
 * endpoint by it, through `audits`.
 */
import type { Answer } from '@/api/endpoints'
import { leaseBaseApi } from '@/api/leaseBaseApi'
import { newfunctionApi } from '@/api/newfunctionApi'
import { billTypeOf, sideOf, directionText } from '@/features/settlements/side'
import type { RentBillAbort } from '@/records/settlement'
import { joinedNames } from '@/utils/common'
import { price } from '@/utils/money'
import { idsOf, queueKind } from './queue'

/** Settlements of ended contracts. The code 10 stands for leases, 20 for owners' contracts. */
const audits: Record<number, (body: object) => Promise<Answer>> = {
  10: leaseBaseApi.auditRentAgreementBill,
  20: newfunctionApi.auditRentContractBill,
}
const keys = ['code', 'queryType'] as const

export const settlementAudit = queueKind<RentBillAbort>({
  load: leaseBaseApi.getPageListRentBillAbort,
  query: { status: 1, queryType: 70 },
  keys,
  amount: 'totalAmountSurplus',
  title: (row) => joinedNames(row.houseNamesAgreement, row.fkTenantNameAgreement),
  tag: '待审核',
  // The texts depend on the side, so they are worked out from the query at each call. A waived
  // amount that is zero or missing gives `false` and so no line.
  lines(row, { queryType }) {
    const side = sideOf(billTypeOf(queryType))
    return [
      ['账单金额', price(row.totalAmountSurplus)],
      ['收支方向', directionText(side, row)],
      Boolean(row.letOffDebts) && [side.debts.off, price(row.letOffDebts)],
    ]
  },
  info: (row) => [row.createName, row.createTime, row.fkCompanyNameAgreement],
  detail: ({ id }, { queryType }) => [
    '/pagesC/rentHouse/clearRent/detail',
    { id, checkStatus: true, billType: billTypeOf(queryType) },
  ],
  step: ({ queryType }) => ({
    button: '批量审核',
    nothing: '请至少选择一项审核',
    // Looks at the query, not at the rows. The initial `queryType` 70 has no entry in `audits`, so
    // a page opened without 10 or 20 gets this message. `send` relies on this check: its `!` is
    // only valid once an endpoint is known to exist.
    fault: () => !audits[queryType] && '请从租客或业主结算审核进入',
    send: (decision, rows) => audits[queryType]!({ ...decision, ids: idsOf(rows) }),
    done: '审核成功',
  }),
})

/** A payment on a settlement. */
interface Flow {
  id: string
  fromBillId: string
  houseNames?: string
  objPersonName?: string
  amount?: number
  /** 1 received, 2 paid */
  direction: 1 | 2
  flowTime: string
  fkCompanyName?: string
}
export const settlementReview = queueKind<Flow>({
  load: newfunctionApi.getPageListFlowByTypeFour,
  query: { status: 1, queryType: 70 },
  keys,
  amount: 'amount',
  title: (row) => joinedNames(row.houseNames, row.objPersonName),
  // `direction` picks the wording from the side's `ways`, so the same 1 or 2 can read differently
  // for leases and owners' contracts.
  lines: (row, { queryType }) => [
    ['结算金额', price(row.amount)],
    ['收支方向', sideOf(billTypeOf(queryType)).ways[row.direction]],
    ['流水日期', row.flowTime],
    ['所属公司', row.fkCompanyName],
  ],
  detail: ({ id, fromBillId }, { queryType }) => [
    '/pagesC/batch/houseClear/batchReviewDetail',
    { id, fromBillId, billType: billTypeOf(queryType) },
  ],
  step: () => ({
    button: '批量审核',
    nothing: '请至少选择一项审核',
    // `ids` and `billIds` are built from the same rows in the same order, so entries at one
    // position belong together. Two payments on one settlement repeat its id in `billIds`.
    send: (decision, rows) =>
      newfunctionApi.updateRentFlowStatusByTypeFour({
        ...decision,
        ids: idsOf(rows),
        billIds: rows.map(({ fromBillId }) => fromBillId),
      }),
    done: '审核成功',
  }),
})
