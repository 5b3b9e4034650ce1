import { minus, round, showAmount, sum, type Amount } from '../../src/utils/money'
import type { Side } from '../../src/records/billPlan'
import { contractStates } from '../../src/records/contract'
import type { Doc } from '../kernel/store'
import { refuse, type World } from '../kernel/world'
import { document, processes, states, submit } from './approvals'
import { amounts, billOf } from './bills'
import { depositOf, forgo, refundOf, settlementOf, sides } from './contracts'

for (const { bill } of Object.values(sides)) document(bill, { process: () => processes.settlement })

/** A subject with the amount that is settled under it, as forms send them. */
interface Line {
  id: string
  name: string
  amount?: Amount
  memo?: string
}
interface Form {
  abortDate?: string
  inFeeItemList?: Line[]
  outFeeItemList?: Line[]
  memo?: string
  [field: string]: unknown
}

/** 1 the team receives, 2 it pays */
const lines = (list: Line[] = [], fkFeeItemType: 1 | 2) =>
  list.map(({ id, name, amount, memo }) => ({
    fkFeeItemId: id,
    fkFeeItemName: name,
    fkFeeItemType,
    memo,
    realAmount: round(amount),
  }))
const total = (list: ReturnType<typeof lines>) => sum(list.map((line) => line.realAmount))

/** What the settled lines come to: an amount, and who owes it. */
function balance({ abortDate, inFeeItemList, outFeeItemList, memo, ...form }: Form) {
  const [income, expense] = [lines(inFeeItemList, 1), lines(outFeeItemList, 2)]
  const feeItemList = [...income, ...expense]
  if (!abortDate) refuse('请选择结算日期')
  if (feeItemList.some((line) => line.realAmount < 0)) refuse('费用金额不能小于0')
  const owed = round(minus(total(income), total(expense)))
  const { picPaths, videoPaths, objPersonAccountMemo, objPersonAccountName, objPersonAccountNo } = form
  return {
    billDate: abortDate,
    payDateCreate: abortDate,
    billMemo: memo,
    feeItemList,
    picPaths,
    videoPaths,
    objPersonAccountMemo,
    objPersonAccountName,
    objPersonAccountNo,
    direction: owed < 0 ? 2 : 1,
    totalAmountAble: Math.abs(owed),
    totalAmountReal: Math.abs(owed),
  }
}

/** The last bill of an ended contract. Once it is approved it is paid, or pays bills of the contract that follows. */
export function settle(w: World, side: Side, contractId: unknown, form: Form): Doc {
  const { kind, bill } = sides[side]
  const contract = w.need(kind, contractId)
  if (contract.status !== contractStates.ended) refuse('合约未终止，不能结算')
  if (settlementOf(w, side, contract.id)) refuse('合约已结算，请勿重复操作')
  const fields = { contractId: contract.id, type: 4, billName: '结算账单', periodNum: 0, status: states.draft }
  const settlement = w.add(bill, { ...balance(form), ...fields, createName: w.member?.name })
  if (side === 'owner') w.put(kind, contract.id, { adviceTag: 1 })
  return handIn(w, side, contract, settlement)
}

/** A settlement that was rejected is handed in again. What others have used of it stays used. */
export function resettle(w: World, side: Side, id: unknown, form: Form): Doc {
  const { kind, bill } = sides[side]
  const before = w.need(bill, id)
  if (before.type !== 4) refuse('该账单不是结算账单')
  if (before.status !== states.draft && before.status !== states.rejected) refuse('该单据已提交，请勿重复操作')
  const settlement = w.put(bill, id, balance(form))
  const { raised, open } = amounts(w, billOf(w, id))
  if (raised && (open < 0 || settlement.direction !== before.direction))
    refuse(`该结算已使用${showAmount(raised)}元，不能改为更少`)
  return handIn(w, side, w.need(kind, before.contractId), settlement)
}

/** Only a deposit that was paid goes back. What is on its way may never come, or come when all else is settled. */
function handIn(w: World, side: Side, contract: Doc, settlement: Doc): Doc {
  const { raised, paid } = depositOf(w, side, contract.id)
  if (raised > paid) refuse('押金有款项尚未入账，请先入账或撤回')
  if ((refundOf(side, settlement) ?? 0) > paid) refuse(`押金实付${showAmount(paid)}元，不能结算更多`)
  forgo(w, side, contract)
  return submit(w, sides[side].bill, settlement.id)
}
