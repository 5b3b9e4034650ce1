import type { Doc } from '../kernel/store'
import type { World } from '../kernel/world'
import { payeeOf, type Bill } from './bills'

/** Where somebody gets their money. */
export interface PayeeAccount {
  accountName?: string
  bankName?: string
  bankNo?: string
}

/**
 * The account that money on a contract's bill goes to: that of whoever gets it, as their record says it now. Money that
 * has moved keeps the one it went to.
 */
export function payeeAccount(w: World, { doc, person }: Bill, payment?: Doc): PayeeAccount {
  if (payment?.payeeAccount) return payment.payeeAccount
  // a settlement says itself where its money goes
  const { objPersonAccountName, objPersonAccountMemo, objPersonAccountNo } = doc
  if (objPersonAccountNo)
    return { accountName: objPersonAccountName, bankName: objPersonAccountMemo, bankNo: objPersonAccountNo }
  const payee = payment?.payeeId
    ? w.get('RentCompany', payment.payeeId)
    : w.get('RentOwner', payeeOf(payment, { person }).id)
  return { accountName: payee?.accountName, bankName: payee?.bankName, bankNo: payee?.bankNo }
}
