import type { Side } from '@/records/billPlan'
import {
  roomNames,
  totalRoomSize,
  type Contract,
  type ContractRoom,
  type RentAgreement,
  type RentContract,
} from '@/records/contract'
import { shortName } from '@/records/room'
import { usualCycleName, termEnd } from '@/records/term'
import { getDayDate, getNowDate } from '@/utils/common'
import { validAmount, type Amount } from '@/utils/money'

/** A new contract of either side that begins today. Numbers are text, as if they had been typed. */
export function newContract(years: number) {
  const today = getNowDate()
  return {
    begDate: today,
    endDate: termEnd(today, years),
    signDate: today,
    housingFormList: [] as ContractRoom[],
    showHouseSize: '0.00',
    freeMonthNum: '0',
    preYearMonthNum: '0',
    increaseStartYearNum: '2',
    increaseIntervalYearNum: '0',
    increaseConfigType: '1',
    increaseConfigPercentage: '0',
    payConfigType: '1',
    payConfigValDayType: '1',
    begDateAfterDayNum: '0',
    callConfigType: '1',
    callConfigValDay: '7',
    callConfigValHour: '9',
    propertyPrice: '',
    garbagePrice: '',
  }
}

/** A stored contract as its form needs it, with the current areas of its rooms. */
export function storedContract<C extends Contract>(stored: C): C {
  const rooms = stored.housingFormList?.map(({ houseSize, ...room }) => ({
    ...room,
    fkHousingSize: houseSize || room.fkHousingSize,
  }))
  return {
    ...stored,
    ...(rooms?.length && {
      housingFormList: rooms,
      showHouseName: roomNames(rooms),
      showHouseSize: totalRoomSize(rooms),
    }),
    isSelect: 0,
    periodValName: usualCycleName(stored),
    increaseIntervalYearNum: stored.increaseIntervalYearNum || '0',
  }
}

/**
 * The form of a renewal or move: it begins the day after the old contract and keeps its terms. Length and rent are
 * agreed anew; one-off fees and rent-free time are left out.
 */
export const followingContract = <C extends Contract>(old: C): C => ({
  ...storedContract(old),
  // a contract may be ended after it has run out
  begDate: getDayDate(1, old.abortDate && old.abortDate < old.endDate ? old.abortDate : old.endDate),
  endDate: '',
  signDate: '',
  priceIssue: '',
  freeMonthNum: '0',
  begDateAfterDayNum: '0',
  commAmount: 0,
  commAmountDesc: '',
  payConfigValDayType: String(old.payConfigValDayType ?? ''),
  renewalFault: undefined,
})

export interface PickedRoom {
  id: string
  simpleName?: string
  noPrefix?: string
  houseNo: string
  houseSize?: number | null
}

export function roomFields(rooms: readonly PickedRoom[]) {
  const housingFormList = rooms.map((room) => ({
    fkHousingId: room.id,
    id: room.id,
    fkHousingName: shortName(room),
    fkHousingSize: room.houseSize as number,
  }))
  return {
    housingFormList,
    showHouseName: roomNames(housingFormList),
    showHouseSize: totalRoomSize(housingFormList).toFixed(2),
  }
}

export const hasNumber = (value: Amount) => validAmount(value) !== undefined
/** Whether a number was filled in: a typed 0 counts, the number 0 of a stored contract doesn't. */
const hasTypedNumber = (value: Amount) => value !== 0 && hasNumber(value)

/** The first missing field, in the order of the form. Renewals and moves keep the rule for due dates. */
export function contractFault(form: RentAgreement & RentContract, side: Side, follows: boolean) {
  const isLease = side === 'lease'
  const payDay =
    Number(form.payConfigType) === 2 ? [form.payConfigValMonth, form.payConfigFixedDay] : [form.payConfigValDay]
  return [
    isLease ? !form.fkCompanyName && '请选择出租方' : !form.fkOwnerName && '请先选择出租方',
    isLease && !form.fkTenantName && '请选择租客方',
    !form.housingFormList?.length && '请选择合约房源',
    !hasNumber(form.periodVal) && '请选择付租周期',
    !form.begDate && (isLease ? '请选择开始日期' : '请选择合约开始日期'),
    !form.endDate && (isLease ? '请选择结束日期' : '请选择合约结束日期'),
    !form.signDate && '请选择签约日期',
    !hasTypedNumber(form.priceIssue) && '请填写租金',
    !hasTypedNumber(form.deposit) && '请填写押金',
    isLease && !follows && !payDay.every(hasTypedNumber) && '请填写付租日',
    isLease && !hasTypedNumber(form.configDelayDay) && '请填写逾期天数',
    !hasNumber(form.propertyPrice) && '请填写物业费',
    !hasNumber(form.garbagePrice) && '请填写垃圾费',
  ].find(Boolean)
}
