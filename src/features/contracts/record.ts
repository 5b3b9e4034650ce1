import type { RentCompany } from '@/records/company'
import type { Contract, ContractRoom } from '@/records/contract'
import { cycleName, termEnd } from '@/records/term'
import { getNowDate } from '@/utils/common'
import { amount, sum, type Amount } from '@/utils/money'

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

const names = (rooms: ContractRoom[]) => rooms.map((room) => room.fkHousingName).join(',')
const size = (rooms: ContractRoom[]) => sum(rooms.map((room) => room.fkHousingSize))

/** A stored contract as its form needs it. */
export const storedContract = <C extends Contract>(stored: C): C => ({
  ...stored,
  ...(stored.housingFormList?.length && {
    showHouseName: names(stored.housingFormList),
    showHouseSize: size(stored.housingFormList),
  }),
  periodValName: cycleName(stored.periodVal),
  increaseIntervalYearNum: stored.increaseIntervalYearNum || '0',
})

/** What a contract keeps of the company, as it is on the day of signing. */
export const companyFields = (company: Partial<RentCompany>) => ({
  fkCompanyId: company.id,
  fkCompanyName: company.name,
  fkCompanyCode: company.idno,
  fkCompanyContact: company.contact,
  fkCompanyTel: company.tel,
  fkCompanyAddress: company.address,
  fkCompanyAccountName: company.accountName,
  fkCompanyBankName: company.bankName,
  fkCompanyBankNo: company.bankNo,
  fkCompanyInvoiceEmail: company.invoiceEmail,
})

export interface PickedRoom {
  id: string
  houseNo: string
  houseSize?: number | null
}

export function roomFields(rooms: readonly PickedRoom[]) {
  const housingFormList = rooms.map(({ id, houseNo, houseSize }) => ({
    fkHousingId: id,
    id,
    fkHousingName: houseNo,
    fkHousingSize: houseSize as number,
  }))
  return { housingFormList, showHouseName: names(housingFormList), showHouseSize: size(housingFormList).toFixed(2) }
}

/** Typed numbers count as filled in, a typed 0 too; the 0 of a stored contract does not. */
export const filled = (value: Amount) => value !== 0 && hasNumber(value)
export const hasNumber = (value: Amount) => amount(value) !== undefined
