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
  /** what somebody set in its place; 0 means nothing did */
  newAmount?: Amount
  newMemo?: string
  /** who pays it */
  fkCompanyId?: string
  fkCompanyName?: string
  /** property fees stand under their rooms */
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

/** A bill that stands on a sheet already, as it goes back to the service. */
export interface HeldItem {
  id: string
  payAmount: number
  oldAmount: number
  newAmount: number
  memo: string
  newMemo?: string
  houseNames: string
  billName: string
  /** who gets the money */
  objPersonId?: string
  objPersonName?: string
  fkCompanyId?: string
  fkCompanyName?: string
}

/** A line of a sheet as the service gives it. */
export interface SheetLine {
  fromBillPayId: string
  amountPlan?: Amount
  /** what of it is confirmed */
  amount?: Amount
  memo?: string
  houseNames?: string
  billName?: string
  objPersonId?: string
  objPersonName?: string
  /** paid so far, by either reading of a sheet */
  flowAmountOk?: Amount
  billAmount?: Amount
}

const number = (value: Amount) => decimal(value).toNumber()

export function heldItem({ fromBillPayId, amountPlan, amount, memo, ...line }: SheetLine): HeldItem {
  const { houseNames = '', billName = '', objPersonId, objPersonName } = line
  const [payAmount, newAmount] = [number(amountPlan), number(amount)]
  return {
    id: fromBillPayId,
    payAmount,
    oldAmount: payAmount,
    newAmount,
    memo: memo ?? '',
    houseNames,
    billName,
    objPersonId,
    objPersonName,
    fkCompanyId: objPersonId,
    fkCompanyName: objPersonName,
  }
}

/** What a sheet asks for on a bill: an adjustment to 0 counts as none. */
export const confirmed = ({ newAmount, payAmount }: PayItem) => number(newAmount) || number(payAmount)

export const total = <Row>(rows: readonly Row[], amount: (row: Row) => Amount) => round(sum(rows.map(amount)))

interface Company {
  id?: string
  name?: string
}
/** who gets the money */
export const [owners, tenants, propertyCompany] = [5, 6, 9]

/** Everything that a sheet is saved with. */
export interface Sheet {
  /** 1 deposits, 2 rents, 3 property fees, 4 settlements */
  billType: number | string
  /** of settlements, which can be tenants' too */
  objPersonType?: number
  company: Company
  items: readonly PayItem[]
  /** of a sheet that is there already */
  id?: string
  revision?: string
  held?: readonly HeldItem[]
}
export interface Naming {
  summaryName: string
  /** 1 draft, 2 handed in */
  status: 1 | 2
  objPersonType: number
  /** the property company that gets the money */
  payee?: Company
}

const [gathers, save, remove] = [210, 2, 3]

export function saveRequest({ billType, company, items, id, revision, held = [] }: Sheet, naming: Naming) {
  const { payee, ...named } = naming
  const children = items.map((item) => ({
    id: item.fkContractBillPayId,
    newAmount: confirmed(item),
    oldAmount: number(item.payAmount),
    payAmount: number(item.payAmount),
    memo: item.newMemo ?? '',
    fkCompanyId: (payee ? payee.id : item.fkCompanyId) ?? '',
    fkCompanyName: (payee ? payee.name : item.fkCompanyName) ?? '',
  }))
  return {
    ...named,
    dataType: gathers,
    operaType: save,
    childList: [...children, ...held],
    ids: children.map((child) => child.id),
    saveType: id ? 2 : 1,
    billType,
    fkCompanyId: company.id,
    fkCompanyName: company.name,
    ...(id && { fkCollectId: id, revision }),
  }
}

export const removeRequest = ({ id, billType }: Pick<Sheet, 'id' | 'billType'>, status: Naming['status']) => ({
  fkCollectId: id,
  dataType: gathers,
  operaType: remove,
  childList: [],
  ids: [],
  saveType: remove,
  status,
  billType,
})

/** A sheet in the lists. */
export interface SheetRow {
  id: string
  name: string
  /** how many bills stand on it, what they come to, and what of it is paid */
  billNum?: number
  amount?: number
  billAmount?: number
  createTime?: string
  createName?: string
  /** which reading of it serves */
  collectModule?: number
}

export const sheetTabs = [
  { id: 1, name: '草稿' },
  { id: 2, name: '未付完' },
  { id: 5, name: '已付完' },
  { id: 4, name: '驳回' },
]
/** Only what is not under way can be changed. */
export const isOpen = (tab: number) => tab === 1 || tab === 4
