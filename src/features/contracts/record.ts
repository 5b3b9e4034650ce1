import { roomNames, roomSize, type Contract, type ContractRoom } from '@/records/contract'
import { shortName } from '@/records/room'
import { cycleName, termEnd } from '@/records/term'
import { getDayDate, getNowDate } from '@/utils/common'
import { amount, type Amount } from '@/utils/money'

/** A new contract of either side that begins today. Numbers are texts, as if they had been typed. */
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

/** A stored contract as its form needs it. */
export const storedContract = <C extends Contract>(stored: C): C => ({
  ...stored,
  ...(stored.housingFormList?.length && {
    showHouseName: roomNames(stored.housingFormList),
    showHouseSize: roomSize(stored.housingFormList),
  }),
  periodValName: cycleName(stored),
  increaseIntervalYearNum: stored.increaseIntervalYearNum || '0',
})

/** What follows a contract begins the day after it and keeps its terms. How long and at what rent is agreed on anew. */
export const following = <C extends Contract>(old: C): C => ({
  ...storedContract(old),
  begDate: getDayDate(1, old.abortDate || old.endDate),
  endDate: '',
  signDate: '',
  priceIssue: '',
  payConfigValDayType: String(old.payConfigValDayType ?? ''),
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
    showHouseSize: roomSize(housingFormList).toFixed(2),
  }
}

/** Typed numbers count as filled in, a typed 0 too; the 0 of a stored contract does not. */
export const filled = (value: Amount) => value !== 0 && hasNumber(value)
export const hasNumber = (value: Amount) => amount(value) !== undefined
