import type { World } from '../../kernel/world'
import { states } from '../../model/approvals'
import { amounts, asked, billOf, type Bill } from '../../model/bills'
import { idsOf } from '../../model/desks'
import { dues } from '../../model/dues'
import { roomNames } from '../../model/rooms'
import { sheetKind, settlement, tenant, type SheetKind } from './sheetRows'
import { saveSheet } from './sheets'

type Body = Record<string, any>
type Payable = Bill & { open: number }

/** The bills with an amount for a new sheet: those up to the end of next month, or all settlements. */
function payable(w: World, { billType, objPersonType }: SheetKind): Payable[] {
  if (billType !== settlement)
    return [1, 5].flatMap((time) => dues(w, 2, time)).filter(({ doc }) => doc.type === billType)
  return w
    .by(objPersonType === tenant ? 'RentAgreementBill' : 'RentContractBill', 'status', states.agreed)
    .map((doc) => billOf(w, doc.id))
    .filter(({ doc, direction }) => doc.type === settlement && direction === 2)
    .map((bill) => ({ ...bill, open: amounts(w, bill).open }))
    .filter(({ open }) => open > 0)
}

const row = (w: World, { doc, person, rooms, companyId, due, open }: Payable) => ({
  id: doc.id,
  houseNames: roomNames(w, rooms),
  fkOwnerName: person.name,
  fkCompanyId: companyId,
  billName: doc.billName,
  payAmount: open,
  billDate: doc.billDate,
  payDateCreate: due,
  memo: doc.billMemo ?? '',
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
