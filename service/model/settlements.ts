import { round, showAmount, type Amount } from '../../src/utils/money'
import { billTypes, type Side } from '../../src/records/billPlan'
import type { Doc } from '../kernel/store'
import { refuse, type World } from '../kernel/world'
import { document, processes, states, submit } from './approvals'
import { amounts, billOf } from './bills'
import { billsOf, settlementOf, sides } from './contractBills'
import { correctable, depositOf, settled, speaksOf } from './refunds'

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

/** What a form says of a settlement: its lines, of which that of the deposit gives back what is held, and what they come to. */
function fieldsOf(
  w: World,
  side: Side,
  contract: Doc,
  { abortDate, inFeeItemList, outFeeItemList, memo, ...form }: Form,
) {
  const said = [...lines(inFeeItemList, 1), ...lines(outFeeItemList, 2)]
  if (!abortDate) refuse('请选择结算日期')
  if (said.some((line) => line.realAmount < 0)) refuse('费用金额不能小于0')
  const { picPaths, videoPaths, objPersonAccountMemo, objPersonAccountName, objPersonAccountNo } = form
  return {
    billDate: abortDate,
    payDateCreate: abortDate,
    billMemo: memo,
    picPaths,
    videoPaths,
    objPersonAccountMemo,
    objPersonAccountName,
    objPersonAccountNo,
    ...settled(w, side, said, depositOf(w, side, contract.id)),
  }
}

/** The last bill of a contract that ends. Once it is approved it is paid, or pays bills of the contract that follows. */
export function settle(w: World, side: Side, contractId: unknown, form: Form): Doc {
  const { kind, bill } = sides[side]
  const contract = w.need(kind, contractId)
  if (!contract.abortDate) refuse('合约未终止，不能结算')
  const before = settlementOf(w, side, contract.id)
  if (before)
    return correctable(before) ? resettle(w, side, before.id, form) : refuse('合约已结算，如需更正请先撤回结算账单')
  const fields = {
    contractId: contract.id,
    type: billTypes.settlement,
    billName: '结算账单',
    periodNum: 0,
    status: states.draft,
  }
  const settlement = w.add(bill, {
    ...fieldsOf(w, side, contract, form),
    ...fields,
    createName: w.member?.name,
  })
  return handIn(w, side, settlement)
}

/** A settlement that was rejected is handed in again. What others have used of it stays used. */
export function resettle(w: World, side: Side, id: unknown, form: Form): Doc {
  const { kind, bill } = sides[side]
  const before = w.need(bill, id)
  if (before.type !== billTypes.settlement) refuse('该账单不是结算账单')
  if (!correctable(before)) refuse('结算已提交，如需更正请先撤回')
  const settlement = w.put(bill, id, fieldsOf(w, side, w.need(kind, before.contractId), form))
  const { raised, open } = amounts(w, billOf(w, id))
  if (raised && (open < 0 || settlement.direction !== before.direction))
    refuse(`该结算已使用${showAmount(raised)}元，不能改为更少`)
  return handIn(w, side, settlement)
}

/** What it speaks of is paid with it, so that the contract's bills no longer claim what is open of that. */
function handIn(w: World, side: Side, { id, contractId }: Doc): Doc {
  const { bill } = sides[side]
  const { feeItemList } = w.put(bill, id, { covers: {} })
  const others = billsOf(w, side, contractId).filter(({ type }) => type !== billTypes.settlement)
  for (const one of others) if (one.type === billTypes.deposit && one.reopened) w.put(bill, one.id, { reopened: 0 })
  const open = others
    .map((one) => billOf(w, one.id))
    .filter(({ feeItemId }) => speaksOf(w, side, feeItemList, feeItemId))
    .map((one) => [one.doc.id, amounts(w, one).open] as const)
  w.put(bill, id, { covers: Object.fromEntries(open.filter(([, amount]) => amount > 0)) })
  return submit(w, bill, id)
}
