/** Where somebody gets their money. */
export interface Payee {
  objPersonAccountMemo?: string
  objPersonAccountName?: string
  objPersonAccountNo?: string
}

/** The keyboard for an account's number: those of payment apps have letters too. */
export const keyboardFor = (bank?: string | null) => (bank?.includes('银行') ? 'numeric' : undefined)

/** The same as lines of a record. */
export const payeeFacts = (payee: Payee) =>
  [
    ['开户行', payee.objPersonAccountMemo],
    ['账户名称', payee.objPersonAccountName],
    ['账户账号', payee.objPersonAccountNo],
  ] as const
