/*
 * Describes two queues for money collected from tenants, one with a single bill per row and one
 * with a group of bills per row. Both spread the same collectionSettings and take their step from
 * one factory, so they differ in endpoint, amount field, card texts, detail page and the label of
 * the approval. The submitFlag given to step picks approval for 0 and receipt for 1, and within a
 * queue both go to the same endpoint through levelDecision.
 */
import type { Answer } from '@/api/endpoints'
import { leaseBaseApi } from '@/api/leaseBaseApi'
import { newfunctionApi } from '@/api/newfunctionApi'
import { joinedNames } from '@/utils/common'
import { price } from '@/utils/money'
import { levelDecision, levelSettings } from './levels'
import { queueKind, type QueueKind, type Step } from './queue'

/** tenant, creator and date of a collection */
interface Registered {
  id: string
  payAmount: number
  fkCompanyId: string
  fkCompanyName: string
  createName: string
  createTime: string
}
interface Single extends Registered {
  fkAgreementBillId: string
  houseNames: string
  fkTenantName: string
  billName: string
  payDate: string
  /** the part that an earlier settlement pays */
  deductionAmount: number
}
interface Group extends Registered {
  name: string
  realAmount: number
  billNum: number
}

/** Collections from tenants, on single or several bills: first approved if the process wants it, then received. */
const collectionSettings = {
  ...levelSettings,
  keys: [...levelSettings.keys, 'code', 'status'],
  search: { key: 'keyWord', box: true },
  tag: '待审核',
} as const

/**
 * Binds the label and endpoint of one queue and returns its step function. Rows must have
 * payAmount even where the queue names another field as its amount, as groupedCollections does
 * with realAmount.
 */
const step =
  <Row extends { id: string; payAmount: number }>(
    approval: string,
    decide: (body: object) => Promise<Answer>,
  ): QueueKind<Row>['step'] =>
  ({ submitFlag }) => {
    const send: Step<Row>['send'] = (decision, rows) => decide(levelDecision(decision, rows, submitFlag, true))
    const steps: Record<number, Step<Row>> = {
      0: { button: approval, nothing: '请至少选择一项审核', send, done: '操作成功' },
      1: { button: '收 款', tag: '未收款', nothing: '请至少选择一项', pays: 'shared', send, done: '操作成功' },
    }
    // Number lets the flag of a link, '1', find the same entry as 1. A missing flag becomes NaN
    // and finds no entry, so the result is then undefined.
    return steps[Number(submitFlag)]
  }

export const singleCollections = queueKind<Single>({
  ...collectionSettings,
  load: leaseBaseApi.getPageListRentAgreementBillPay,
  amount: 'payAmount',
  title: (row) => joinedNames(row.houseNames, row.fkTenantName),
  // The deduction line becomes false when nothing is deducted. Number also covers a missing
  // amount, as NaN > 0 is false.
  lines: (row) => [
    ['账单名称', row.billName],
    ['账单日期', row.payDate],
    ['账单金额', price(row.payAmount)],
    Number(row.deductionAmount) > 0 && ['抵扣金额', price(row.deductionAmount)],
  ],
  info: (row) => [row.createName, row.createTime, row.fkCompanyName],
  // Opens the bill by fkAgreementBillId; the row's own id is a different one.
  detail: (row) => ['/pagesC/rentHouse/returnReceiveBill/detailBillInfo', { id: row.fkAgreementBillId }],
  step: step('批量审核', leaseBaseApi.payBillAgreementNew),
})

export const groupedCollections = queueKind<Group>({
  ...collectionSettings,
  load: newfunctionApi.getcollectList,
  amount: 'realAmount',
  title: ({ name }) => name,
  lines: (row) => [
    ['汇总金额', price(row.realAmount)],
    ['汇总数量', row.billNum || 0],
  ],
  info: (row) => [row.createName, row.createTime, row.fkCompanyName],
  detail: ({ id }) => ['/pagesD/auditPay/batchReceiveDetail', { id }],
  step: step('审 核', newfunctionApi.payBillAgreementNew),
})
