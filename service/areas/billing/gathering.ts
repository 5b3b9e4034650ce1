/*
 * Finds the bills that can be gathered on a new sheet, and saves a sheet from those the user
 * chose. Listing narrows the open bills by the query and adds any payment fault or warning to each
 * row. Saving renames the amount the user saw to the field that `saveSheet` receives. Both take
 * the sheet's kind from `sheetKind`, so they read the request alike.
 */
import { billTypes } from '../../../src/records/billPlan'
import type { World } from '../../kernel/world'
import { amounts, billFilter, billOf, paymentFault } from '../../model/bills'
import { chosenIds } from '../../model/desks'
import { approvalStates } from '../../model/documents'
import { dues, type DueBill } from '../../model/dues'
import { paymentWarning } from '../../model/paymentNews'
import { roomNames } from '../../model/rooms'
import { nameWithRest } from './duesRows'
import { sheetKind, tenantType, type SheetKind } from './sheetRows'
import { saveSheet } from './sheets'

type Body = Record<string, any>

/** The bills with an amount for a new sheet: those up to the end of next month, or all settlements. */
function gatherableBills(w: World, { billType, objPersonType }: SheetKind): DueBill[] {
  if (billType !== billTypes.settlement)
    return [1, 5].flatMap((time) => dues(w, 2, time)).filter(({ doc }) => doc.type === billType)
  // Settlements are read from the records and not from `dues`, so their open amount is worked out
  // here and those with nothing left are dropped.
  return w
    .by(objPersonType === tenantType ? 'RentAgreementBill' : 'RentContractBill', 'status', approvalStates.agreed)
    .map((doc) => billOf(w, doc.id))
    .filter(({ doc, direction }) => doc.type === billTypes.settlement && direction === 2)
    .map((bill) => ({ ...bill, open: amounts(w, bill).open }))
    .filter(({ open }) => open > 0)
}

const gatherableRow = (w: World, bill: DueBill) => ({
  id: bill.doc.id,
  houseNames: roomNames(w, bill.rooms),
  fkOwnerName: bill.person.name,
  fkCompanyId: bill.companyId,
  billName: nameWithRest(bill),
  payAmount: bill.open,
  billDate: bill.doc.billDate,
  payDateCreate: bill.due,
  memo: bill.doc.billMemo ?? '',
  barred: paymentFault(w, bill),
  accountNews: paymentWarning(w, bill),
})

export const listGatherable = (query: Body, w: World) =>
  gatherableBills(w, sheetKind(query))
    .filter(billFilter(w, query))
    .map((bill) => gatherableRow(w, bill))

export function gatherBills(body: Body, w: World) {
  // The result isn't used; the call matters because it can stop the request before anything is
  // saved.
  chosenIds(body)
  // `oldAmount` is the open amount that the user saw
  const childList = ((body.childList ?? []) as Body[]).map((bill) => ({ ...bill, totalAmountSurplus: bill.oldAmount }))
  // Later keys win: the kind from `sheetKind` replaces the form's own, and an `operaType` in the
  // form is dropped.
  saveSheet({ ...body, childList, ...sheetKind(body), operaType: undefined }, w)
}
