import { leaseCycles } from '@/features/contracts/cycles'
import { newContract, roomFields, type PickedRoom } from '@/features/contracts/record'
import type { RentCompany } from '@/records/company'
import { companyFields, type RentAgreement } from '@/records/contract'
import { decimal, round, type Amount } from '@/utils/money'

/** The presets of a new lease. */
export const newLease = (years: number): RentAgreement => ({
  ...newContract(years),
  payConfigValDay: '',
  commAmount: 0,
  otherAmount: '0',
  otherMemo: '',
  configDelayDay: '7',
  delayAmount: '0',
  dosTag: 0,
})

/** A vacant room, as its page hands it over. */
export interface VacantRoom extends PickedRoom {
  fkCompanyId: string
  fkCompanyName: string
  fkTenantName?: string
  isSelect?: number
}
export const fromRoom = ({ fkCompanyId, fkCompanyName, fkTenantName, isSelect, ...room }: VacantRoom) => ({
  fkCompanyId,
  fkCompanyName,
  fkTenantName,
  isSelect,
  ...roomFields([room]),
})

/** Rooms that are kept for someone who has paid earnest money. */
export interface Reservation {
  id: string
  revision?: string
  company?: RentCompany | null
  fkTenantId?: string | null
  fkTenantName?: string
  phone?: string
  ccName?: string
  ccCode?: string
  /** one of `payCycles` */
  collectionCycle?: string
  moonRent?: number
  deposit?: number
  homeName?: string
  dataList?: { houseId: string; houseName: string; houseSize?: number | null }[] | null
}
/**
 * The fields for an agreed cycle. 押二付三 means a deposit of two rents, and payment every three months. 半年付 and 年付 name no
 * deposit.
 */
function agreedCycle(way = '', rent: Amount) {
  const [, deposit = 0, months] = /^押(.)付(.)$/.exec(way)?.map((sign) => '一二三四五六'.indexOf(sign) + 1) ?? []
  const cycle = leaseCycles.find(({ periodVal, periodValName }) => periodVal === months || periodValName === way)
  return { ...cycle, ...(deposit && { deposit: round(decimal(rent).times(deposit).toFixed()) }) }
}

export const fromReservation = ({ company, dataList, ...reservation }: Reservation) => ({
  ...(company && companyFields(company)),
  fkTenantId: reservation.fkTenantId || '',
  fkTenantName: reservation.fkTenantName,
  fkTenantTel: reservation.phone,
  fkTenantIdname: reservation.ccName,
  fkTenantIdno: reservation.ccCode,
  priceIssue: reservation.moonRent,
  dospitAmount: reservation.deposit,
  dosTag: 1,
  ...agreedCycle(reservation.collectionCycle, reservation.moonRent),
  fkPredId: reservation.id,
  revision: reservation.revision,
  ...roomFields((dataList ?? []).map(({ houseId: id, houseName: houseNo, houseSize }) => ({ id, houseNo, houseSize }))),
  showHouseName: reservation.homeName,
  housingDisabled: 1,
})
