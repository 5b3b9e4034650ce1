/** The account of a payee. */
export interface Payee {
  objPersonAccountMemo?: string
  objPersonAccountName?: string
  /** `null` if the user may not read the account */
  objPersonAccountNo?: string | null
}

/** Replaces a former payee's account. The texts are empty, since an edit keeps the stored value of missing fields. */
export const emptyAccount = { objPersonAccountMemo: '', objPersonAccountName: '', objPersonAccountNo: '' }

/** The keyboard for an account number: numbers of payment apps may have letters. */
export const keyboardFor = (bank?: string | null) => (bank?.includes('银行') ? 'numeric' : undefined)

/** The payee's account as rows of a detail page. No rows if the user may not read it. */
export const payeeFacts = (payee: Payee) =>
  payee.objPersonAccountNo === null
    ? []
    : ([
        ['开户行', payee.objPersonAccountMemo],
        ['账户名称', payee.objPersonAccountName],
        ['账户账号', payee.objPersonAccountNo],
      ] as const)
