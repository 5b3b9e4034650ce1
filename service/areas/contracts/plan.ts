import { leaseApi } from '../../../src/api/leaseApi'
import { billTypes, planBills, type Side, type Terms } from '../../../src/records/billPlan'
import { contractStates, totalRoomSize, type ContractRoom } from '../../../src/records/contract'
import { fewNames } from '../../../src/utils/common'
import { groupBy } from '../../../src/utils/groupBy'
import { showAmount } from '../../../src/utils/money'
import { reply, serveTo } from '../../kernel/serve'
import type { World } from '../../kernel/world'
import { billOf } from '../../model/bills'
import { settlementOf, sides } from '../../model/contractBills'
import { soldRooms } from '../../model/contractRooms'
import {
  checkTerm,
  lostAmounts,
  ownFormerLease,
  reservationOf,
  takenFault,
  withConfirmedAmounts,
} from '../../model/contracts'
import { letsRooms } from '../../model/people'
import { depositOf } from '../../model/refunds'
import { ownersContractEnd, shortName } from '../../model/rooms'
import type { Contract } from '../../model/stored'
import { partyFields } from './parties'

/**
 * Mentions earlier payments on the deposit's bill: the earnest money of the reservation, or the deposit of the former
 * contract, whose settlement can pay bills here once it is approved.
 */
function withPaidDeposit(w: World, side: Side, reservation: unknown, before?: string) {
  const earnest = Number(w.get('PredetermineHome', reservation)?.collectionMoney)
  const settlement = before && settlementOf(w, side, before)
  const held = before && !settlement ? depositOf(w, side, before) : 0
  const then = side === 'lease' ? '结算后可抵扣' : '结算时收回'
  const depositNote =
    (earnest > 0 ? `，已收定金 ${showAmount(earnest)}` : '') +
    (held > 0 ? `，上一份合约押金 ${showAmount(held)} ${then}` : '') +
    (side === 'lease' && settlement && billOf(w, settlement.id).direction === 2
      ? '，上一份合约的结算款审核后可抵扣'
      : '')
  return (bill: Record<string, any>) =>
    Number(bill.type) === billTypes.deposit ? { ...bill, billMemo: `${bill.billMemo}${depositNote}` } : bill
}

/** A warning about rooms whose owner contracts end before the lease. */
function endingOwnersWarning(w: World, { endDate, housingFormList = [] }: Record<string, any>) {
  const early = (housingFormList as ContractRoom[]).flatMap(({ fkHousingId }) => {
    const room = w.get('RentHousing', fkHousingId)
    const last = room && ownersContractEnd(w, room)
    return last && last < endDate ? `${shortName(w, room)}的业主合约${last < w.today ? '已于' : '将于'}${last}到期` : []
  })
  return early.length ? `${early.join('，')}，早于本合约的结束日期` : ''
}

/** A warning about rooms that will belong to another owner once the contract is locked. */
function newOwnersWarning(w: World, form: Record<string, any>) {
  const rooms = (form.housingFormList as ContractRoom[]).filter(({ fkHousingId }) => w.get('RentHousing', fkHousingId))
  const sold = soldRooms(w, { ...form, housingFormList: rooms } as Contract)
  const owners = groupBy(sold, ({ tenantOwnerId }) => tenantOwnerId).flatMap((rooms) => {
    const owner = w.get('RentOwner', rooms[0]!.tenantOwnerId)
    return owner ? `${fewNames(rooms, (room) => shortName(w, room), '间')}的业主是${owner.name}` : []
  })
  return owners.length > 0 && `${owners.join('，')}，锁定后改为本合约的出租方`
}

const firstRentDay = (bills: readonly Record<string, any>[]): string | undefined =>
  bills.find(({ type }) => type === billTypes.rent)?.billDate

/** A warning that the bills begin too late, so that there are none at all, or none for rent. */
function noBillsWarning(bills: readonly Record<string, any>[]) {
  if (!bills.length)
    return '账单起始日太晚，没有生成账单，合约不能保存，请改为最后一期的开始日期，该期已收付的在锁定后登记'
  return !firstRentDay(bills) && '账单起始日晚于合约结束日期，不会生成租金账单'
}

/**
 * A warning for contracts that have begun already, if the bills start within a period: paid days would be claimed
 * again.
 */
function midPeriodWarning(w: World, side: Side, terms: Terms, bills: readonly Record<string, any>[]) {
  const first = firstRentDay(bills)
  if (!first || terms.begDate >= w.today) return false
  const periods = planBills(side, { ...terms, begDateAfterDayNum: 0 }, 0, first)
  const underWay = firstRentDay(periods.toReversed())
  return (
    underWay !== first && `账单起始日${first}不是某期的开始日期，以后各期将从这天重新计算，如按原周期请改为${underWay}`
  )
}

/** Whether no contract was ever locked. A new team would look for the first bills in vain. */
const neverLocked = (w: World) =>
  Object.values(sides).every(({ kind }) => w.all(kind).every(({ status }) => status === contractStates.draft))

/** The bills that follow from a form's terms, as they would be saved. Nothing is stored. */
const previewBills = (side: Side) => (form: Record<string, any>, w: World) => {
  const terms = form as Terms
  const before = w.get(sides[side].kind, form.id)
  checkTerm(terms, before)
  const bills = withConfirmedAmounts(w, side, form, planBills(side, terms, totalRoomSize(form.housingFormList ?? [])))
  const reservation = reservationOf(form, before)
  const former = side === 'lease' ? form.reletAgreementId || form.replaceAgreementId : form.reletContractId
  const paid = side === 'lease' ? ownFormerLease(w, { ...form, ...partyFields(w, side, form) })?.id : former
  const rooms = { ...form, housingFormList: form.housingFormList ?? [] }
  const lost = before && lostAmounts(w, side, before, bills)
  const warnings = [
    takenFault(w, side, rooms, before),
    side === 'lease' && endingOwnersWarning(w, form),
    side === 'owner' && newOwnersWarning(w, rooms),
    terms.endDate < w.today && `合约已于${terms.endDate}到期`,
    noBillsWarning(bills),
    !former && midPeriodWarning(w, side, terms, bills),
    bills.some(({ totalAmountAble, totalAmountReal }) => totalAmountReal !== totalAmountAble) &&
      '已调整的账单按调整后的金额保存',
    lost && `条款变更后，部分账单的调整金额已失效，请核对，需要时在提交后重新调整：${lost}`,
    neverLocked(w) && '提交后为草稿，锁定后才能收付款',
  ]
  return reply(bills.map(withPaidDeposit(w, side, reservation, paid)), {
    notice: warnings.filter(Boolean).join('；'),
  })
}

serveTo(letsRooms, leaseApi, { createAgreenPrevBill: previewBills('lease'), createPrevBill: previewBills('owner') })
