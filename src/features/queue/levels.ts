import type { Decision, BookingDecision } from '@/records/decision'
import type { Amount } from '@/utils/money'
import { idsOf } from './queue'

/** Common settings of queues that follow the levels of a process; the link says which step they show. */
export const levelSettings = {
  query: { submitFlag: 0, fkCompanyName: '请选择所属公司' },
  keys: ['queryType', 'submitFlag', 'type'],
  search: { key: 'name', box: true },
  company: ['请选择所属公司', '请选择所属公司'],
} as const

/** The texts of a dialog without a confirming question. */
export const auditDialog = { title: '批量审核', question: '', memoPlaceholder: '请输入备注' }

/** The agreed amount of each ticked bill, with its open amount. */
export const agreedAmounts = <Row extends { id: string; auditAmount?: Amount }>(
  rows: readonly Row[],
  id: 'billId' | 'billPayId',
  open: keyof Row,
) => rows.map((row) => ({ auditAmount: row.auditAmount, [id]: row.id, enableAmount: row[open] }))

/** The decision with the ids of its payments. */
export const levelDecision = (
  decision: Decision | BookingDecision,
  rows: readonly { id: string; payAmount: number }[],
  submitFlag: unknown = 0,
  withOpen = false,
) => ({
  objPayFlow: decision,
  memo: decision.memo,
  status: decision.status,
  ids: idsOf(rows),
  submitFlag,
  itemList: rows.map(({ id, payAmount }) => ({
    auditAmount: payAmount,
    billPayId: id,
    ...(withOpen && { enableAmount: payAmount }),
  })),
})
