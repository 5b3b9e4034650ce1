import type { World } from '../../kernel/world'
import { states } from '../../model/approvals'
import { amounts, asked, barred, billOf } from '../../model/bills'
import { idsOf } from '../../model/desks'
import { dues, type Due } from '../../model/dues'
import { accountNews } from '../../model/paymentNews'
import { roomNames } from '../../model/rooms'
import { openName } from './duesRows'
import { sheetKind, settlement, tenant, type SheetKind } from './sheetRows'
import { saveSheet } from './sheets'

type Body = Record<string, any>

/** The bills with an amount for a new sheet: those up to the end of next month, or all settlements. */
function payable(w: World, { billType, objPersonType }: SheetKind): Due[] {
  if (billType !== settlement)
    return [1, 5].flatMap((time) => dues(w, 2, time)).filter(({ doc }) => doc.type === billType)
  return w
    .by(objPersonType === tenant ? 'RentAgreementBill' : 'RentContractBill', 'status', states.agreed)
    .map((doc) => billOf(w, doc.id))
    .filter(({ doc, direction }) => doc.type === settlement && direction === 2)
    .map((bill) => ({ ...bill, open: amounts(w, bill).open }))
    .filter(({ open }) => open > 0)
}

const row = (w: World, bill: Due) => ({
  id: bill.doc.id,
  houseNames: roomNames(w, bill.rooms),
  fkOwnerName: bill.person.name,
  fkCompanyId: bill.companyId,
  billName: openName(bill),
  payAmount: bill.open,
  billDate: bill.doc.billDate,
  payDateCreate: bill.due,
  memo: bill.doc.billMemo ?? '',
  barred: barred(w, bill),
  accountNews: accountNews(w, bill),
})

export const listPayable = (query: Body, w: World) =>
  payable(w, sheetKind(query))
    .filter(asked(w, query))
    .map((bill) => row(w, bill))

export function gather(body: Body, w: World) {
  idsOf(body)
  // `oldAmount` is the open amount that the user saw
  const childList = ((body.childList ?? []) as Body[]).map((bill) => ({ ...bill, totalAmountSurplus: bill.oldAmount }))
  saveSheet({ ...body, childList, ...sheetKind(body), operaType: undefined }, w)
}
