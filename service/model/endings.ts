import type { Side } from '../../src/records/billPlan'
import { contractStates } from '../../src/records/contract'
import type { Ends } from '../../src/records/ending'
import { roomState } from '../../src/records/room'
import { given } from '../kernel/kind'
import type { Doc } from '../kernel/store'
import { refuse, type World } from '../kernel/world'
import { settlementOf, sides } from './contractBills'
import { release, roomFault, termOf } from './contractRooms'
import { leftOpen, stayLonger } from './doors'
import { may, tellHolders } from './people'
import { correctable } from './refunds'
import { roomNames, setRoomStatus } from './rooms'

const { draft, locked, ended } = contractStates

const lastMoment = ({ abortDate }: Doc) => `${abortDate} 23:59:59`

/**
 * A contract ends with a day, which may lie ahead; until then it is in force. Its bills claim nothing for the time after
 * it. As long as nothing is settled the day can be corrected.
 */
export function end(w: World, side: Side, id: unknown, { memo, img, ...dates }: Ends & Record<string, any>) {
  const { kind } = sides[side]
  const contract = w.need(kind, id)
  const { abortDate, abortDateRent, abortDateProperty } = dates
  if (contract.status === draft) refuse('合约未锁定，不需终止，可直接删除')
  if (!given(abortDate)) refuse('请选择终止日期')
  const said = Object.entries({ abortDate, abortDateRent, abortDateProperty }).filter(([, day]) => given(day))
  if (said.every(([key, day]) => contract[key] === day)) return contract
  if ([abortDate, abortDateRent, abortDateProperty].some((day) => given(day) && day! < contract.begDate))
    refuse('终止日期不能早于合约开始日期')
  const settlement = settlementOf(w, side, contract.id)
  if (settlement && !correctable(settlement)) refuse('合约已结算，请先撤回结算账单；已付款的请管理员删除流水')
  const isOver = abortDate! <= w.today
  const next = w.put(kind, contract.id, {
    abortDate,
    abortDateRent,
    abortDateProperty,
    abortMemo: memo,
    abortImg: img,
    status: isOver ? contract.status : locked,
  })
  const longer = termOf(next)[1] > termOf(contract)[1]
  const fault = longer && roomFault(w, kind, next, termOf(next), next.id)
  if (fault) refuse(fault)
  if (isOver) return contract.status === locked ? leave(w, side, next) : next
  if (side === 'lease' && contract.status === ended)
    for (const { fkHousingId } of next.housingFormList) {
      setRoomStatus(w, fkHousingId, roomState.let, '修改终止日期')
      stayLonger(w, fkHousingId, lastMoment(contract), lastMoment(next))
    }
  return next
}

/** What still opens the doors is up to those who keep them, unless one of them has ended the lease and read so. */
function tellKeepers(w: World, lease: Doc) {
  const open = leftOpen(w, lease)
  if (!open || may(w, '智能设备', '门禁设备')) return
  const message = `${lease.name}（${roomNames(w, lease.housingFormList)}）已终止，${open}`
  tellHolders(w, '智能设备', { header: '门禁待处理', message, sourceUrl: '/pagesA/mindDevice/index' })
}

/** The last day of a contract has come. */
function leave(w: World, side: Side, contract: Doc, keysUntil?: string) {
  const over = w.put(sides[side].kind, contract.id, { status: ended })
  release(w, side, over, over.housingFormList, '合约终止', keysUntil)
  if (side === 'lease') tellKeepers(w, over)
  return over
}

/** Contracts whose last day was chosen beforehand end with its beginning; on that day people still move out. */
export function endDue(w: World) {
  for (const side of ['lease', 'owner'] as const)
    for (const contract of w.by(sides[side].kind, 'status', locked))
      if (contract.abortDate && contract.abortDate <= w.today) leave(w, side, contract, lastMoment(contract))
}
