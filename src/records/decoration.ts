import type { Amount } from '@/utils/money'

/** A renovation of a room. The plan, the budget and the acceptance are pictures. */
export interface RentHousingRenovation {
  id?: string
  status: number
  fkHousingId?: string
  fkHousingName?: string
  fkCompanyId?: string
  fkCompanyName?: string
  decorationPlan?: string
  decorationBudget?: string
  decorationBudgetMoney?: Amount
  checkAndAccept?: string
  checkAndAcceptNotes?: string
}
