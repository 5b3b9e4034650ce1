/*
 * Defines the queues by handing queueKind a loader, a starting query, the texts of a row and a
 * step that sends the user's decision. Batch endpoints are adapted first, by batchList for the
 * shape of the answer and by unpagedList for the page size, while the collective sheets share
 * listSheets and sheetSettings. The dataType of the current tab picks the field that is read from
 * the answer and goes back to the service with the decision. Selected rows are sent either as ids
 * or as collectId objects, depending on the endpoint.
 */
import type { Answer } from '@/api/endpoints'
import { leaseApi } from '@/api/leaseApi'
import type { RentCollect } from '@/records/sheet'
import { price } from '@/utils/money'
import { idsOf, queueKind, type QueueKind } from './queue'

// The queues of collective sheets of owners' bills, from their approval to their payment.

type Load<Row extends { id: string } = RentCollect> = QueueKind<Row>['load']

/** Wraps an endpoint whose answer has all rows, so that no further pages are loaded. */
export const unpagedList = <Row extends { id: string }>(
  load: Load<Row>,
  pageSize: number,
): Pick<QueueKind<Row>, 'load' | 'query'> => ({
  // The real size is spread last, so it replaces the Infinity from the query below, which
  // therefore never reaches the endpoint.
  load: (query) => load({ ...query, pageSize }),
  query: { pageSize: Infinity },
})

/** Wraps a batch endpoint, whose rows are in a field named after `dataType`. */
export const batchList =
  <Row extends { id: string }>(load: (query: object) => Promise<Answer>): Load<Row> =>
  async (query) => {
    // For dataType 301 the rows are taken from data.data301, then from data.data, and finally an
    // empty list is used. The recordCount is cleared even if the service sent one.
    const { data, ...answer } = await load(query)
    return { ...answer, data: data?.[`data${query.dataType}`] ?? data?.data ?? [], recordCount: undefined }
  }

/**
 * Only for lookup: integer-like keys such as 10 and 20 enumerate before '00', so the order of tabs
 * comes from the lists of codes instead.
 */
const kindNames: Record<string, string> = {
  '00': '业主押金',
  '01': '业主租金',
  '10': '物业费用',
  '02': '业主结算',
  20: '租客结算',
}
/** The tabs of a batch page, one for each kind of bill. */
const batchTabs = (operaType: number, codes: string[]) =>
  codes.map((code) => ({ text: kindNames[code]!, query: { dataType: Number(`${operaType}${code}`) } }))

/**
 * The codes are joined as text before conversion, which keeps their leading zero: 3 and '01' give
 * 301, not 31.
 */
export const auditTabs = (operaType: number) => batchTabs(operaType, ['00', '01', '10', '02', '20'])

/**
 * Both types come from the query in use, so the same step serves operaType 3 and 4 and follows a
 * change of tab.
 */
const batchStep: QueueKind<RentCollect>['step'] = ({ operaType, dataType }) => ({
  button: '批量审核',
  nothing: '请至少选择一项审核',
  send: (decision, rows) => leaseApi.saveBatchSubmit({ ...decision, ids: idsOf(rows), dataType, operaType }),
  done: '审核成功',
})

/** with `optStatus` 2, for links from pending work, it shows a single kind */
export function batchAuditKind({ optStatus = '1', billType }: Record<string, string>) {
  // A missing optStatus counts as 1; a value other than 1 switches the loader, hides the tabs and
  // replaces the send function.
  const batch = Number(optStatus) === 1
  const tabs = auditTabs(3)
  const { load, query } = unpagedList(
    batchList<RentCollect>(batch ? leaseApi.getPageListBatchOperaData : leaseApi.getPageListBatchCollectData),
    30,
  )
  // billType counts the tabs from 1, so '2' selects dataType 301. If it is missing, the index is
  // NaN, and the first tab applies.
  return queueKind<RentCollect>({
    load,
    query: { ...query, status: 1, operaType: 3, ...(tabs[Number(billType) - 1] ?? tabs[0])!.query },
    tabs: batch ? tabs : undefined,
    amount: 'amount',
    title: ({ name }) => name,
    lines: (row) => [
      ['汇总金额', price(row.amount)],
      ['账单数量', row.billNum || 0],
      ['发起日期', row.createTime],
      ['发起人', row.createName],
    ],
    detail: (row, { dataType }) => ['/pagesB/batch/batchAuditDetail', { id: row.id, str: row, dataType, optStatus }],
    step: (asked) => ({
      ...batchStep(asked)!,
      ...(!batch && {
        // Overrides only the send of batchStep, because single kinds are saved through another
        // endpoint; button and messages stay. When batch is true, false is spread, which adds
        // nothing.
        send: (decision, rows) =>
          leaseApi.saveBatchCollect({ ...decision, ids: idsOf(rows), dataType: asked.dataType, operaType: 3 }),
      }),
    }),
  })
}

/**
 * The order differs from auditTabs: here 02 comes before 10. The first entry, 400, is also the
 * starting query below, so the two must stay in step.
 */
const payTabs = batchTabs(4, ['00', '01', '02', '10', '20'])
const payBatch = unpagedList(batchList<RentCollect>(leaseApi.getPageListBatchOperaData), 50)
export const batchPay = queueKind<RentCollect>({
  load: payBatch.load,
  query: { ...payBatch.query, status: 1, operaType: 4, ...payTabs[0]!.query },
  search: { typed: true },
  tabs: payTabs,
  amount: 'deptAuditAmount',
  title: ({ name }) => name,
  lines: (row) => [
    ['审核金额', price(row.deptAuditAmount)],
    ['账单数量', row.billNum || 0],
    ['发起日期', row.createTime],
    ['审核日期', row.deptAuditTime],
  ],
  detail: (row, { dataType }) => ['/pagesB/batch/batchPayDetail', { id: row.id, str: row, dataType }],
  step: batchStep,
})

/** Loads sheets; converts codes, which are text in links. */
const listSheets: Load = ({ billType, queryType, ...query }) =>
  leaseApi.getPageListAuditCollect({
    ...query,
    ...(billType && { billType: Number(billType) }),
    queryType: queryType && Number(queryType),
  })
/**
 * The collective endpoints take objects with a collectId instead of the plain ids of the batch
 * endpoints.
 */
const collectList = (rows: readonly RentCollect[]) => rows.map(({ id: collectId }) => ({ collectId }))
/**
 * Spread first in each of the three queues below, so that whatever a queue states itself wins over
 * these defaults.
 */
const sheetSettings = {
  load: listSheets,
  query: {},
  amount: 'amount',
  title: ({ name }: RentCollect) => name,
  // Each pair is const by itself, which types it as a label with its value rather than as a loose
  // array.
  lines: (row: RentCollect) => [['汇总金额', price(row.amount)] as const, ['汇总数量', row.billNum || 0] as const],
  info: (row: RentCollect) => [row.createName, row.createTime, row.fkCompanyName],
} as const

export const sheetAudits = queueKind<RentCollect>({
  ...sheetSettings,
  keys: ['billType', 'queryType'],
  lines: (row) => [
    ['账单数量', row.billNum || 0],
    ['汇总金额', price(row.amount)],
  ],
  info: (row) => [`创 建 人 ：${row.createName}`, row.createTime],
  detail: (row) => ['/pagesD/gather/audit/singleGather', { id: row.id, str: row }],
  step: () => ({
    button: '批量审核',
    nothing: '请至少选择一项审核',
    send: (decision, rows) => leaseApi.saveBatchBillAuditCollect({ ...decision, collectList: collectList(rows) }),
    done: '审核成功',
  }),
})

export const sheetPayAudits = queueKind<RentCollect>({
  ...sheetSettings,
  query: { queryType: '' },
  keys: ['billType', 'queryType'],
  tag: '待审核',
  // Shares its page with sheetPayments; optState 1 is sent from approval and 2 from payment.
  detail: (row) => ['/pagesD/gather/pay/launchPay', { id: row.id, str: row, optState: 1 }],
  step: () => ({
    button: '审 核',
    nothing: '请至少选择一项审核',
    send: (decision, rows) => leaseApi.saveBatchPayAuditCollect({ ...decision, collectList: collectList(rows) }),
    done: '审核成功',
  }),
})

/**
 * Starts with billType 3 and queryType 70, both of which are also listed as keys. The company name
 * in the query repeats the first text of `company`.
 */
export const sheetPayments = queueKind<RentCollect>({
  ...sheetSettings,
  query: { billType: 3, queryType: 70, fkCompanyName: '所属公司' },
  keys: ['billType', 'queryType'],
  company: ['所属公司', '请选择所属公司'],
  search: { box: true },
  tag: '未付款',
  detail: (row) => ['/pagesD/gather/pay/launchPay', { id: row.id, str: row, optState: 2 }],
  step: () => ({
    button: '付 款',
    nothing: '请至少选择一项',
    pays: 'shared',
    // The payment is sent whole as objPayFlow, and its memo and status are repeated beside it for
    // the sheets.
    send: (objPayFlow, rows) =>
      leaseApi.saveBatchPayAuditCollectFlow({
        collectList: collectList(rows),
        objPayFlow,
        memo: objPayFlow.memo,
        status: objPayFlow.status,
      }),
    done: '操作成功',
  }),
})
