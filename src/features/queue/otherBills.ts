import { leaseBaseApi } from '@/api/leaseBaseApi'
import type { RentOtherBill, RentOtherFlow } from '@/records/otherBill'
import { groupKeys, idsOf, joined, price, queueKind } from './queue'

/** Bills outside contracts, from their approval until somebody has checked what was paid. */
const paged = { status: 1, fkCompanyName: '所属公司' }
const own = { title: '批量审核', question: '', memoPlaceholder: '请输入备注' }

export const otherAudit = queueKind<RentOtherBill>({
  load: leaseBaseApi.getPageListRentOtherBill,
  query: { ...paged, queryType: 20 },
  keys: groupKeys,
  company: ['所属公司', '请选择所属公司'],
  amount: 'applyAmount',
  title: (row) => joined(row.fkHousingName, row.objPersonName),
  lines: (row) => [
    ['账单金额', price(row.applyAmount)],
    ['科目名称', row.fkFeeItemName],
  ],
  info: (row) => [`创 建 人 ：${row.createName}`, row.billDate],
  detail: ({ type, id }) => [`/pagesC/noHouseBill/${type === 1 ? 'receive' : 'pay'}/detail`, { id }],
  step: () => ({
    button: '批量审核',
    nothing: '请至少选择一项审核',
    send: (decision, rows) => leaseBaseApi.auditRentOtherBill({ ...decision, ids: idsOf(rows) }),
    done: '审核成功',
  }),
})

const flows = { keys: groupKeys, amount: 'amount', load: leaseBaseApi.getPageListRentOtherFlow } as const

export const otherPay = queueKind<RentOtherFlow>({
  ...flows,
  query: { ...paged, queryType: 20, fkCompanyId: null },
  company: ['所属公司', '所属公司'],
  forgetsCompany: true,
  title: (row) => joined(row.houseNames, row.objPersonName),
  lines: (row) => [
    ['账单金额', price(row.amount)],
    ['科目名称', row.fkFeeItemName],
    ['账单日期', row.flowTime],
  ],
  info: (row) => [`创 建 人 ：${row.createName}`],
  detail: ({ id }) => ['/pagesC/batch/finance/detail', { id, optState: 1 }],
  step: () => ({
    button: '批量付款',
    nothing: '请至少选择一项',
    pays: 'chosen',
    send: (payment, rows) => leaseBaseApi.payRentOtherFlow({ ...payment, ids: idsOf(rows) }),
    done: '操作成功',
  }),
})

const received = (row: RentOtherFlow) =>
  [
    ['科目名称', row.fkFeeItemName],
    ['账单对象', row.objPersonName],
    ['账单金额', price(row.amount)],
    ['房源名称', row.houseNames],
  ] as [string, string][]

export const otherReceive = queueKind<RentOtherFlow>({
  ...flows,
  query: { ...paged, queryType: 30, fkCompanyId: null },
  company: ['所属公司', '所属公司'],
  forgetsCompany: true,
  title: (row) => row.createName,
  lines: (row) => [...received(row), ['账单日期', row.flowTime]],
  detail: ({ id }) => ['/pagesC/batch/finance/detailReceive', { id, optState: 1 }],
  step: () => ({
    button: '批量收款',
    nothing: '请至少选择一项',
    pays: 'chosen',
    send: (payment, rows) => leaseBaseApi.receiveRentOtherFlow({ ...payment, ids: idsOf(rows) }),
    done: '操作成功',
  }),
})

export const otherReview = queueKind<RentOtherFlow>({
  ...flows,
  query: { ...paged, queryType: 21 },
  company: ['所属公司', '请选择所属公司'],
  title: (row) => row.createName,
  lines: received,
  detail: ({ type, id }) => [`/pagesC/batch/finance/${type === 1 ? 'detailReceive' : 'detail'}`, { id, optState: 2 }],
  step: () => ({
    button: '批量审核',
    nothing: '请至少选择一项',
    dialog: own,
    send: (decision, rows) => leaseBaseApi.reviewRentOtherFlow({ ...decision, ids: idsOf(rows) }),
    done: '审核成功',
  }),
})
