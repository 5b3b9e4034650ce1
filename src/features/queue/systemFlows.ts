/*
 * Builds one queue whose behaviour depends on the code in its query. The code selects a step from
 * a table, and with it the endpoint that receives the selected ids; it also decides on the company
 * line and the detail page. Codes 913 and 914 pass on payment data, while 920 passes on only a
 * status and `seen`.
 */
import { leaseBaseApi } from '@/api/leaseBaseApi'
import type { RentFlow } from '@/records/systemFlow'
import { joinedNames } from '@/utils/common'
import { price } from '@/utils/money'
import { idsOf, queueKind, type Step } from './queue'

const moneyStep: Pick<Step<RentFlow>, 'nothing' | 'pays' | 'stays' | 'done'> = {
  nothing: '请至少选择一项',
  pays: 'chosen',
  stays: true,
  done: '操作成功',
}
/**
 * A step's own tag, as for 913 and 920, stands beside the queue's general tag; 914 has none.
 */
const steps: Record<string, Step<RentFlow>> = {
  913: {
    ...moneyStep,
    button: '批量付款',
    tag: '未付款',
    send: (payment, rows) => leaseBaseApi.payRentFlow({ ...payment, ids: idsOf(rows) }),
  },
  914: {
    ...moneyStep,
    button: '批量收款',
    send: (payment, rows) => leaseBaseApi.receiveRentFlow({ ...payment, ids: idsOf(rows) }),
  },
  920: {
    button: '批量复核',
    tag: '待复核',
    nothing: '请至少选择一项复核',
    question: (answer) => `批量复核${answer}？`,
    stays: true,
    // The status is converted to a number, and only the named fields of the decision are sent.
    send: ({ status, seen }, rows) =>
      leaseBaseApi.updateRentFlowStatus({ ids: idsOf(rows), status: Number(status), seen }),
    done: '操作成功',
  },
}

/** The queue of payments on contracts' bills. The menu's code says whether they are paid, received or reviewed. */
export const systemFlows = queueKind<RentFlow>({
  load: leaseBaseApi.getPageListFlow,
  query: { status: 1, code: '', fkCompanyName: '所属公司' },
  keys: ['code'],
  company: ['所属公司', '所属公司'],
  amount: 'amount',
  title: (row) => joinedNames(row.houseNames, row.objPersonName),
  tag: '未收款',
  // Conditions that fail leave false in the list instead of a pair. A deduction that is zero or
  // absent gives no line, since NaN > 0 is false too.
  lines: (row, { code }) => [
    code === '913' && ['所属公司', row.fkCompanyName],
    ['账单日期', row.flowTime],
    ['账单名称', row.billName],
    ['账单金额', price(row.amount)],
    Number(row.deductionAmount) > 0 && ['抵扣金额', price(row.deductionAmount)],
    ['备注', row.memo],
  ],
  detail: ({ id, type }, { code }) =>
    code === '913' || code === '920'
      ? ['/pagesB/batch/batchPaymentAdd', { id, title: '详情', detailState: code === '913' ? 3 : 2 }]
      : [Number(type) === 1 ? '/pagesB/batch/batchPaymentAddReceive' : '/pagesB/batch/batchPaymentAdd', { id }],
  // A code that isn't in the table gives undefined, thus no step.
  step: ({ code }) => steps[code],
})
