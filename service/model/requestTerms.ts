/*
 * Lists which fields of the two request records a form may set, and which make up the payee's
 * account. `requestFields` picks a submitted form by the first list, and `declareRequests` closes
 * the second to users who may not see the account.
 */
import type { PayeeAccount, RentNovationBill, RentOtherBill } from '../../src/records/otherBill'
import { fieldsOf } from '../kernel/kind'

/** The kinds of bills that `declareRequests` makes, with their records. */
export interface Requests {
  RentOtherBill: RentOtherBill
  RentNovationBill: RentNovationBill
}
/**
 * Mapping over the kinds first gives the keys of both records together; `keyof` on a union of the
 * records would keep only the keys they share.
 */
type Field = { [Kind in keyof Requests]: keyof Requests[Kind] }[keyof Requests]

/** The fields that their forms edit. */
export const requestFormFields = fieldsOf<Field>({
  billDate: true,
  novationDate: true,
  inOutDate: true,
  fkCompanyId: true,
  fkCompanyName: true,
  fkProjectId: true,
  fkProjectName: true,
  fkHousingId: true,
  fkHousingName: true,
  fkFeeItemId: true,
  fkFeeItemName: true,
  fkFeeItemIdOne: true,
  fkFeeItemNameOne: true,
  fkFeeItemIdTwo: true,
  fkFeeItemNameTwo: true,
  fkFeeItemType: true,
  objPersonId: true,
  objPersonName: true,
  objPersonType: true,
  objPersonAccountType: true,
  objPersonAccountMemo: true,
  objPersonAccountName: true,
  objPersonAccountNo: true,
  applyAmount: true,
  otherAmount: true,
  billMemo: true,
  billActive: true,
  picPaths: true,
  id: false,
  revision: false,
  type: false,
  status: false,
  cancelTag: false,
  ofOthers: false,
  realAmount: false,
  fkProcessLevel: false,
  curAuditLevel: false,
  createName: false,
  createTime: false,
  auditList: false,
  sendAmountOk: false,
  sendAmountEnable: false,
  flowAmountOk: false,
  flowAmountEnable: false,
  claimedAt: false,
  dividendId: false,
})

/**
 * `lastAccount` also copies these from an earlier bill and `flow` adds them to a payment's row, so
 * a field added here reaches both answers.
 */
export const payeeAccountFields = fieldsOf<keyof PayeeAccount>({
  objPersonAccountType: true,
  objPersonAccountMemo: true,
  objPersonAccountName: true,
  objPersonAccountNo: true,
})
