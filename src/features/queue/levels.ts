import type { Decision, Payment } from '@/records/decision'
import type { Amount } from '@/utils/money'
import { idsOf } from './queue'

/** What queues have in common that lead through the levels of a process: links say which step is theirs. */
export const levels = {
  query: { submitFlag: 0, fkCompanyName: '请选择所属公司' },
  keys: ['queryType', 'submitFlag', 'type'],
  search: { key: 'name', box: true },
  company: ['请选择所属公司', '请选择所属公司'],
} as const

/** A dialog without a question of its own. */
export const own = { title: '批量审核', question: '', memoPlaceholder: '请输入备注' }

/** How much of each ticked bill is agreed to, beside what is open of it. */
export const items = <Row extends { id: string; auditAmount?: Amount }>(
  rows: readonly Row[],
  id: 'billId' | 'billPayId',
  open: keyof Row,
) => rows.map((row) => ({ auditAmount: row.auditAmount, [id]: row.id, enableAmount: row[open] }))

/** What the dialog said, and the payments that it is about. */
export const levelStep = (
  decision: Decision | Payment,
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
