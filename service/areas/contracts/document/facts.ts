import { billTypes, type Side } from '../../../../src/records/billPlan'
import type { RentAgreement, RentContract } from '../../../../src/records/contract'
import type { Amount } from '../../../../src/utils/money'
import { pick } from '../../../kernel/kind'
import type { Doc } from '../../../kernel/store'
import type { World } from '../../../kernel/world'
import { billsOf } from '../../../model/contractBills'
import { dealOf, partyOf, type Deal } from '../parties'

/** All that differs from one written contract to another: while this is the same, so is the paper. */
export interface Facts extends Deal {
  terms: Partial<RentAgreement & RentContract>
  /** the plan as it was agreed on, whatever became of it */
  bills: { name: string; billDate: string; payDate: string; amount: Amount }[]
}

/** the terms that stand on paper */
const printed =
  /^(id|(beg|end|sign)Date|begDateAfterDayNum|freeMonthNum|preYearMonthNum|priceIssue|period(Val|Unit)|deposit|increase\w+|(property|garbage)Price|other(Amount|Memo)|commAmount(Desc)?|configDelayDay|delayAmount|memo|relet\w+Id|replaceAgreementId)$/

export function factsOf(w: World, side: Side, contract: Doc): Facts {
  const { company, person, rooms, earnest } = dealOf(w, side, contract)
  const terms = pick(contract, printed)
  const bills = billsOf(w, side, contract.id)
    // settlements and charges for being late came later
    .filter(({ type }) => type !== billTypes.settlement && type !== billTypes.late)
    .map(({ periodNum, billName, billDate, payDateCreate, totalAmountReal }) => ({
      name: `${periodNum ? `${periodNum}期、` : ''}${billName}`,
      billDate,
      payDate: payDateCreate,
      amount: totalAmountReal,
    }))
  return { company, person, rooms, terms, bills, earnest }
}

/** What is to be filled in by hand. */
export const noFacts: Facts = { company: partyOf({}), person: partyOf({}), rooms: [], terms: {}, bills: [] }
