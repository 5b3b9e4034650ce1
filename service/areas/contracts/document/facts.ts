import { billTypes, type Side } from '../../../../src/records/billPlan'
import type { RentAgreement, RentContract } from '../../../../src/records/contract'
import type { Amount } from '../../../../src/utils/money'
import { pick } from '../../../kernel/kind'
import type { World } from '../../../kernel/world'
import { billsOf } from '../../../model/contractBills'
import type { Contract } from '../../../model/stored'
import { dealOf, partyOf, type Deal } from '../parties'

/** The terms that a written contract contains. */
const printedTerms = [
  'id',
  'begDate',
  'endDate',
  'signDate',
  'begDateAfterDayNum',
  'freeMonthNum',
  'preYearMonthNum',
  'priceIssue',
  'periodVal',
  'periodUnit',
  'deposit',
  'increaseStartYearNum',
  'increaseIntervalYearNum',
  'increaseConfigType',
  'increaseConfigPercentage',
  'increaseConfigAmount',
  'propertyPrice',
  'garbagePrice',
  'otherAmount',
  'otherMemo',
  'commAmount',
  'commAmountDesc',
  'configDelayDay',
  'delayAmount',
  'memo',
  'reletAgreementId',
  'reletContractId',
  'replaceAgreementId',
] as const satisfies (keyof (RentAgreement & RentContract))[]

/** All data of a written contract. As long as it is unchanged, so is the document. */
export interface Facts extends Deal {
  terms: Partial<Pick<RentAgreement & RentContract, (typeof printedTerms)[number]>>
  /** the bills as agreed, even if less is due by now */
  bills: { name: string; billDate: string; payDate: string; amount: Amount }[]
}

export function factsOf(w: World, side: Side, contract: Contract): Facts {
  const { company, person, rooms, earnest, otherTenant } = dealOf(w, side, contract)
  const terms = pick(contract, printedTerms)
  const bills = billsOf(w, side, contract.id)
    // without settlements and late charges, which come later
    .filter(({ type }) => type !== billTypes.settlement && type !== billTypes.late)
    .map(({ periodNum, billName, billDate, payDateCreate, totalAmountReal }) => ({
      name: `${periodNum ? `${periodNum}期、` : ''}${billName}`,
      billDate,
      payDate: payDateCreate,
      amount: totalAmountReal,
    }))
  return { company, person, rooms, terms, bills, earnest, otherTenant }
}

/** The data of a template, which is filled in by hand. */
export const noFacts: Facts = { company: partyOf({}), person: partyOf({}), rooms: [], terms: {}, bills: [] }
