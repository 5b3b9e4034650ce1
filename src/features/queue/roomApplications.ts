/*
 * Declares the queue that approves tenants' applications about their rooms, from the list query to
 * the decision on the ticked rows.
 */
import { leaseBaseApi } from '@/api/leaseBaseApi'
import type { RentHousingBill } from '@/records/roomApplication'
import { idsOf, queueKind } from './queue'

/** Applications for rooms whose tenants want to sublet or leave. */
export const roomApplicationAudit = queueKind<RentHousingBill & { id: string }>({
  load: leaseBaseApi.getPageListRentHousingBill,
  query: { status: 1, queryType: 20 },
  title: (row) => row.fkHousingName ?? '',
  lines: (row) => [['操作类型', row.applyAgreementStatusDesc]],
  info: (row) => [row.createName, row.createTime, row.fkCompanyName],
  detail: ({ id }) => ['/pagesC/rentHouse/turnRent/detail', { id, checkStatus: true }],
  step: () => ({
    button: '批量审核',
    nothing: '请至少选择一项审核',
    dialog: { title: '批量审核', question: '确认审核?', memoPlaceholder: '请输入备注', keeps: true },
    // Picks single fields instead of spreading the decision, so anything else in it is not sent.
    // `status` goes out as a string, unlike in the other queues.
    send: ({ status, memo, seen }, rows) =>
      leaseBaseApi.auditRentHousingBill({ memo, status: String(status), seen, ids: idsOf(rows) }),
    done: '审核成功',
  }),
})
