import type { Answer } from '@/api/endpoints'
import { leaseApi } from '@/api/leaseApi'
import type { Load } from '@/blocks/usePagedList'
import type { Decision } from '@/records/decision'
import { contractPage, type RentCollect, type RentCollectBill } from '@/records/sheet'
import { fewRooms, isBlank } from '@/utils/common'
import { price, showAmount } from '@/utils/money'
import { unpagedList } from './sheets'

type Line = RentCollectBill

/** The settings of a page on which the user decides on a sheet. */
export interface SheetKind {
  load: Load<Line>
  query: object
  /** the data of the sheet */
  head(sheet: RentCollect): [name: string, text: string | number | undefined][]
  /** the query for the sheet's own page, if its name links there */
  sheetPage?: object
  /** the field with the amount of a line without a correction */
  amount: 'amount' | 'deptAuditAmount'
  title(line: Line): string
  lines(line: Line): ([name: string, text: unknown] | false)[]
  detail(line: Line): readonly [path: string, query: object]
  /** the texts of the popup for correcting a line, if that is allowed */
  adjust?: { title: string; amountHint?: string; memoHint?: string }
  /** the decision concerns only ticked lines */
  ticked?: boolean
  button: string
  dialog: { title: string; launch?: boolean }
  pays?: boolean
  send(decision: Decision, lines: readonly Line[], sheet: RentCollect): Promise<Answer>
  done: string
}

/** The amount of a line, corrected if it was. A line without an approved amount can't be corrected. */
export const adjustedAmount = (line: Line, field: SheetKind['amount']) =>
  isBlank(line.newAmount) || isBlank(line[field]) ? line[field] : line.newAmount

const lineTitle = ({ objPersonName, houseNames }: Line) => `${objPersonName}（${fewRooms(houseNames)}）`
/** The page with the account to which a line is paid: of an owner's bill, or of a tenant's settlement. */
const payeeAccountPage = ({ fromBillTable, fromBillId: id, id: payId }: Line) =>
  fromBillTable === 'contractBillPay'
    ? (['/pagesB/rentContarct/billDetail', { id, payId }] as const)
    : (['/pagesC/rentHouse/clearRent/detail', { id, checkStatus: true, billType: 1 }] as const)

/** All lines with their amounts, in the format of the batch endpoints. */
const childList = (lines: readonly Line[], field: SheetKind['amount']) =>
  lines.map(({ id, newAmount, oldAmount, newMemo, [field]: amount }) => ({
    newAmount: isBlank(newAmount) ? amount : newAmount,
    oldAmount: Number(oldAmount) ? oldAmount : amount,
    memo: newMemo || '',
    id,
  }))
const auditAmount = ({ newAmount, amount }: Line) => (Number(newAmount) ? newAmount : amount)

/** the typed remark on a line, such as why its amount is lower */
const remark = ({ memo }: Line): [string, unknown] | false => Boolean(memo) && ['备注', memo]
const adjustment = ({ newAmount, newMemo }: Line): ([string, unknown] | false)[] => [
  !isBlank(newAmount) && ['调整金额', showAmount(newAmount)],
  Boolean(newMemo) && ['调整备注', newMemo],
]

type Link = Record<string, string>

/** the approval of a sheet, in which amounts can be corrected */
export const sheetAudit = ({ optStatus = '1', dataType = '300' }: Link): SheetKind => {
  const operation = { operaType: 3, dataType: Number(dataType) }
  const save = Number(optStatus) === 1 ? leaseApi.saveSingleSubmit : leaseApi.saveSingleCollect
  return {
    load: leaseApi.getPageListRentCollectBill,
    query: { status: 1, ...operation },
    head: ({ name, amount, billNum }) => [
      ['汇总表名', name],
      ['汇总金额', showAmount(amount)],
      ['汇总数量', billNum || 0],
    ],
    amount: 'amount',
    title: lineTitle,
    lines: (line) => [
      ['账单名称', line.billName],
      ['发起金额', showAmount(line.amount)],
      remark(line),
      ...adjustment(line),
    ],
    detail: contractPage,
    adjust: { title: '发起金额' },
    button: '单一审核',
    dialog: { title: '单一审核' },
    send: (decision, lines, { id: fkCollectId }) =>
      save({ childList: childList(lines, 'amount'), fkCollectId, ...operation, ...decision }),
    done: '审核成功',
  }
}

/** the second approval of a sheet, before its payment */
export const sheetPayAudit = ({ dataType }: Link): SheetKind => {
  const operation = { operaType: 4, dataType: Number(dataType) }
  return {
    load: leaseApi.getPageListRentCollectBillPay,
    query: { status: 1, ...operation },
    head: (sheet) => [
      ['汇总表名', sheet.name],
      ['汇总金额', showAmount(sheet.amount)],
      ['审核时间', sheet.deptAuditTime],
      ['审核人', sheet.deptAuditName],
      ['审核金额', showAmount(sheet.deptAuditAmount)],
    ],
    amount: 'deptAuditAmount',
    title: lineTitle,
    lines: (line) => [
      ['账单名称', line.billName],
      ['发起金额', showAmount(line.amount)],
      remark(line),
      ['审核金额', showAmount(line.deptAuditAmount)],
      ['审核备注', line.deptAuditMemo],
      ...adjustment(line),
    ],
    detail: contractPage,
    adjust: { title: '审核金额', amountHint: '请输入调整金额', memoHint: '请输入备注' },
    button: '单一审核',
    dialog: { title: '单一审核' },
    send: (decision, lines, { id: fkCollectId }) =>
      leaseApi.saveSingleSubmit({
        childList: childList(lines, 'deptAuditAmount'),
        fkCollectId,
        ...operation,
        ...decision,
      }),
    done: '审核成功',
  }
}

const lineSettings = {
  amount: 'amount',
  title: lineTitle,
  lines: (line: Line) => [['账单名称', line.billName], ['发起金额', price(line.amount)], remark(line)],
} satisfies Partial<SheetKind>

export const wholeSheetAudit: SheetKind = {
  ...lineSettings,
  load: leaseApi.getPageListRentCollectBill,
  query: { queryType: 60 },
  head: ({ name }) => [['汇总表名称', name]],
  sheetPage: {},
  detail: contractPage,
  button: '单一审核',
  dialog: { title: '单一审核' },
  send: (decision, _, { id: collectId }) =>
    leaseApi.saveBatchBillAuditCollect({ ...decision, collectList: [{ collectId }] }),
  done: '审核成功',
}

/** the approval of a sheet's payment, or the payment itself */
export const sheetPayment = ({ optState = '1' }: Link): SheetKind => {
  const pays = Number(optState) === 2
  return {
    ...lineSettings,
    load: leaseApi.getPageListRentCollectBillPay,
    query: { pageSize: 200 },
    head: ({ name }) => [['汇总表名', name]],
    detail: payeeAccountPage,
    button: '提 交',
    pays,
    dialog: pays ? { title: '审核提交' } : { title: '提 交', launch: true },
    send(decision, lines, { id: collectId }) {
      const itemList = lines.map((line) => ({ auditAmount: auditAmount(line), billId: line.id }))
      const { status, memo, seen } = decision
      const body = { status, memo, seen, collectList: [{ collectId, itemList }] }
      return pays
        ? leaseApi.saveBatchPayAuditCollectFlow({ ...body, objPayFlow: decision })
        : leaseApi.saveBatchPayAuditCollect(body)
    },
    done: pays ? '审核成功' : '操作成功',
  }
}

const approvedLines = unpagedList<Line>(leaseApi.getPageListRentCollectBill, 6000)
/** Approved lines, to submit for payment. All load at once, so that 全选 means the whole sheet. */
export const sheetSending = ({ dataType }: Link): SheetKind => ({
  load: approvedLines.load,
  query: { ...approvedLines.query, queryType: 60, ...(dataType && { dataType }) },
  head: ({ name }) => [['汇总表名', name]],
  sheetPage: { optState: 1 },
  amount: 'amount',
  title: ({ houseNames, objPersonName }) => `${fewRooms(houseNames)}-${objPersonName || ''}`,
  lines: (line) => [
    ['账单名称', line.billName],
    ['账单金额', price(line.amountPlan)],
    ['确认金额', price(line.amount)],
    remark(line),
  ],
  detail: contractPage,
  ticked: true,
  button: '审 核',
  dialog: { title: '审 核', launch: true },
  send(decision, lines, { id: collectId }) {
    const itemList = lines.map((line) => ({
      auditAmount: auditAmount(line),
      billId: line.id,
      enableAmount: line.flowAmountEnable,
    }))
    return leaseApi.saveBatchBillAuditCollectLast({ ...decision, collectList: [{ collectId, itemList }] })
  },
  done: '审核成功',
})
