import { billTypes, type Side } from '../../src/records/billPlan'
import { contractStates } from '../../src/records/contract'
import type { LastDays } from '../../src/records/ending'
import { minus, sum } from '../../src/utils/money'
import { isGiven, show } from '../kernel/kind'
import type { Doc } from '../kernel/store'
import { refuse, type World } from '../kernel/world'
import { amounts, billOf } from './bills'
import { billsOf, clearReopenedAmounts, settlementOf, sides } from './contractBills'
import { occupiedDays, releaseRooms, reservedFault, roomFault } from './contractRooms'
import { deleteBill, noEarlyEnd } from './contracts'
import { canBeCorrected } from './documents'
import { leaseEndWarning, tellDeviceKeepers } from './doors'
import { deleteMessages } from './messages'
import { owedUntilEnd } from './owedAmounts'
import { lettingStatus, setRoomStatus } from './rooms'
import type { Contract } from './stored'

const { draft, locked, ended } = contractStates

/**
 * Ends a contract on a day that may lie in the future; until then it stays in force. Its bills claim nothing for the
 * time after it. A contract that ends before its beginning never begins, and releases its rooms at once. The day can be
 * corrected until the contract is settled.
 */
export function endContract(
  w: World,
  side: Side,
  id: unknown,
  { memo, img, ...dates }: LastDays & Record<string, any>,
) {
  const { kind } = sides[side]
  const contract = w.need(kind, id)
  const { abortDate, abortDateRent, abortDateProperty } = dates
  if (contract.status === draft) refuse('合约未锁定，不需终止，可直接删除')
  if (!isGiven(abortDate)) refuse('请选择终止日期')
  const sentDays = Object.entries({ abortDate, abortDateRent, abortDateProperty }).filter(([, day]) => isGiven(day))
  if (sentDays.every(([key, day]) => (contract as Doc)[key] === day)) return contract
  const neverBegins = abortDate! < contract.begDate
  if (!neverBegins && [abortDateRent, abortDateProperty].some((day) => isGiven(day) && day! < contract.begDate))
    refuse('租金和物业的终止日期不能早于合约开始日期')
  const settlement = settlementOf(w, side, contract.id)
  if (settlement && !canBeCorrected(settlement)) refuse('合约已结算，请先撤回结算账单；已付款的请管理员删除流水')
  const isOver = neverBegins || abortDate! <= w.today
  const next = w.put(kind, contract.id, {
    abortDate,
    abortDateRent,
    abortDateProperty,
    abortMemo: memo,
    abortImg: img,
    abortTime: contract.abortDate && contract.abortDate < w.today ? contract.abortTime : w.now,
    status: isOver ? contract.status : locked,
  })
  const longer = occupiedDays(next)[1] > occupiedDays(contract)[1]
  const fault = longer && roomFault(w, kind, next, occupiedDays(next), next.id)
  if (fault) refuse(fault)
  if (isOver) return contract.status === locked ? finishContract(w, side, next) : next
  if (contract.status === ended) restoreRooms(w, side, contract, '修改终止日期')
  return next
}

/** Sets the rooms' letting status after an end was revoked or postponed, and deletes the message about open doors. */
function restoreRooms(w: World, side: Side, contract: Contract, reason: string) {
  if (side === 'owner') return
  deleteMessages(w, `${contract.id} 已终止`)
  for (const { fkHousingId } of contract.housingFormList)
    setRoomStatus(w, fkHousingId, lettingStatus(w, fkHousingId), reason)
}

/** The amount due by today that would be claimed again if the contract's early end were revoked. */
export const dueAgain = (w: World, side: Side, contract: Contract) =>
  sum(
    billsOf(w, side, contract.id)
      .filter(({ type, payDateCreate }) => type !== billTypes.settlement && payDateCreate <= w.today)
      .filter(({ waived }) => !waived)
      .map((doc) => {
        const { amount } = owedUntilEnd(w, side, { ...contract, ...noEarlyEnd }, doc)
        const rest = minus(amount, amounts(w, { doc, real: 0 }).raised)
        return minus(Math.max(0, rest), amounts(w, billOf(w, doc.id)).open)
      }),
  )

/**
 * Revokes a contract's early end, such as after a withdrawn notice. The settlement is deleted; payments on it must be
 * withdrawn before.
 */
export function revokeEnd(w: World, side: Side, id: unknown) {
  const { kind } = sides[side]
  const contract = w.need(kind, id)
  if (!contract.abortDate) refuse('合约未终止，请刷新查看')
  const settlement = settlementOf(w, side, contract.id)
  if (settlement && amounts(w, { doc: settlement, real: 0 }).raised)
    refuse('结算账单已有收付款或抵扣，不能撤销终止；未入账的请先撤回，已入账的请管理员删除流水')
  const fault =
    roomFault(w, kind, contract, [contract.begDate, contract.endDate], contract.id) ??
    (side === 'lease' ? reservedFault(w, contract.housingFormList) : undefined)
  if (fault) refuse(fault)
  if (settlement) {
    deleteMessages(w, settlement.id)
    deleteBill(w, side, settlement)
  }
  clearReopenedAmounts(w, side, contract.id)
  const goesOn = w.put(kind, contract.id, { status: locked, ...noEarlyEnd })
  if (contract.status === ended) restoreRooms(w, side, contract, '撤销终止')
  return goesOn
}

const openDoorsWarning = (w: World, side: Side, contract: Contract) =>
  side === 'lease' ? leaseEndWarning(w, contract) : ''

/** Ends a contract on its last day. */
function finishContract(w: World, side: Side, contract: Contract, doorWarning = openDoorsWarning(w, side, contract)) {
  const endedContract = w.put(sides[side].kind, contract.id, { status: ended })
  releaseRooms(w, side, endedContract, endedContract.housingFormList, '合约终止')
  tellDeviceKeepers(w, show(sides[side].kind, endedContract, w), '已终止', doorWarning)
  return endedContract
}

/**
 * Ends contracts at the beginning of their last day, on which people still move out: their keys work until midnight, and
 * the next contract can begin on the day after.
 */
export function endDueContracts(w: World) {
  for (const side of ['lease', 'owner'] as const) {
    const due = w.by(sides[side].kind, 'status', locked).filter((one) => one.abortDate && one.abortDate <= w.today)
    // computed before the first one ends, since after each change the residents of all rooms would be computed again
    const open = due.map((contract) => openDoorsWarning(w, side, contract))
    for (const [index, contract] of due.entries()) finishContract(w, side, contract, open[index])
  }
}
