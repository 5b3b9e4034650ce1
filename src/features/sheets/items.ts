import { decimal, round, sum, type Amount } from '@/utils/money'

/** An owner's bill that a sheet can gather. */
export interface PayItem {
  fkContractBillPayId: string
  fkContractBillId?: string
  fkContractId?: string
  fkOwnerName?: string
  houseNames?: string
  billName: string
  billDate?: string
  billMemo?: string
  payDateCreate?: string
  payAmount?: Amount
  /** replaces `payAmount`; 0 means no adjustment */
  newAmount?: Amount
  newMemo?: string
  /** the company that pays */
  fkCompanyId?: string
  fkCompanyName?: string
  /** the rooms of a property fee */
  houseNameOwner?: string
  houseSizes?: Amount
}

/** The bills of one owner's rooms. */
export interface RoomItems {
  houseNameOwner: string
  houseSizes?: Amount
  totalAmountVal?: Amount
  retList: PayItem[]
}

/** A stored bill of a sheet, as it is sent. */
export interface HeldItem {
  id: string
  payAmount: number
  oldAmount: number
  newAmount: number
  memo: string
  newMemo?: string
  /** the largest amount that the sheet can pay */
  flowAmountEnable: number
  houseNames: string
  billName: string
  /** the payee */
  objPersonId?: string
  objPersonName?: string
  fkCompanyId?: string
  fkCompanyName?: string
}

/** A line of a sheet, as it is loaded. */
export interface SheetLine {
  fromBillPayId: string
  amountPlan?: Amount
  /** the confirmed amount */
  amount?: Amount
  memo?: string
  flowAmountEnable?: Amount
  houseNames?: string
  billName?: string
  objPersonId?: string
  objPersonName?: string
  /** the paid amount, in one or the other field depending on the endpoint */
  flowAmountOk?: Amount
  billAmount?: Amount
}

const number = (value: Amount) => decimal(value).toNumber()

export function heldItem({ fromBillPayId, amountPlan, amount, memo, flowAmountEnable, ...line }: SheetLine): HeldItem {
  const { houseNames = '', billName = '', objPersonId, objPersonName } = line
  const [payAmount, newAmount] = [number(amountPlan), number(amount)]
  return {
    id: fromBillPayId,
    payAmount,
    oldAmount: payAmount,
    newAmount,
    memo: memo ?? '',
    flowAmountEnable: number(flowAmountEnable),
    houseNames,
    billName,
    objPersonId,
    objPersonName,
    fkCompanyId: objPersonId,
    fkCompanyName: objPersonName,
  }
}

/** An adjustment to 0 counts as none. */
export const confirmedAmount = ({ newAmount, payAmount }: PayItem) => number(newAmount) || number(payAmount)

export const total = <Row>(rows: readonly Row[], amount: (row: Row) => Amount) => round(sum(rows.map(amount)))

interface Company {
  id?: string
  name?: string
}
/** the types of payees */
export const [ownerPayeeType, tenantPayeeType, propertyPayeeType] = [5, 6, 9]

/** The content of a sheet to be saved. */
export interface Sheet {
  /** 1 deposits, 2 rents, 3 property fees, 4 settlements */
  billType: number | string
  /** owners or tenants, only for settlements, since both have them */
  objPersonType?: number
  company: Company
  items: readonly PayItem[]
  /** only for a stored sheet */
  id?: string
  revision?: string
  held?: readonly HeldItem[]
}
export interface Naming {
  summaryName: string
  /** 1 draft, 2 submitted */
  status: 1 | 2
  objPersonType: number
  /** the property company that gets the money */
  payee?: Company
}

const [sheetDataType, saveOperation, removeOperation] = [210, 2, 3]

export function saveRequest({ billType, company, items, id, revision, held = [] }: Sheet, naming: Naming) {
  const { payee, ...named } = naming
  const children = items.map((item) => ({
    id: item.fkContractBillPayId,
    newAmount: confirmedAmount(item),
    oldAmount: number(item.payAmount),
    payAmount: number(item.payAmount),
    memo: item.newMemo ?? '',
    fkCompanyId: (payee ? payee.id : item.fkCompanyId) ?? '',
    fkCompanyName: (payee ? payee.name : item.fkCompanyName) ?? '',
  }))
  // the payee of property fees is chosen for the whole sheet
  const paid = Number(billType) === 3 && { fkCompanyId: payee?.id ?? '', fkCompanyName: payee?.name ?? '' }
  return {
    ...named,
    dataType: sheetDataType,
    operaType: saveOperation,
    childList: [...children, ...held.map((item) => ({ ...item, ...paid }))],
    ids: children.map((child) => child.id),
    saveType: id ? 2 : 1,
    billType,
    fkCompanyId: company.id,
    fkCompanyName: company.name,
    ...(id && { fkCollectId: id, revision }),
  }
}

export const removeRequest = (
  { id, billType, revision }: Pick<Sheet, 'id' | 'billType' | 'revision'>,
  status: Naming['status'],
) => ({
  fkCollectId: id,
  revision,
  dataType: sheetDataType,
  operaType: removeOperation,
  childList: [],
  ids: [],
  saveType: removeOperation,
  status,
  billType,
})

/** A sheet in the lists. */
export interface SheetRow {
  id: string
  name: string
  /** the number of its bills, their total, and the paid part */
  billNum?: number
  amount?: number
  billAmount?: number
  createTime?: string
  createName?: string
  /** code of the endpoint that loads it */
  collectModule?: number
}

export const sheetTabs = [
  { id: 1, name: '草稿' },
  { id: 2, name: '未付完' },
  { id: 5, name: '已付完' },
  { id: 4, name: '驳回' },
]
/** Only drafts and rejected sheets can be changed. */
export const isEditableTab = (tab: number) => tab === 1 || tab === 4
