import type { Company } from '@/components/selectCompany/company'
import type { Subject } from '@/components/threeList/subject'
import type { Person } from '@/features/select/person'
import type { Room } from '@/features/select/room'
import type { PayItem, RoomItems } from '@/features/sheets/items'
import type { AccountBalance } from '@/records/account'
import type { RentBuilding } from '@/records/building'
import type { CatalogueItem } from '@/records/catalogue'
import type { OwnerRow, SignedContract } from '@/records/contract'
import type { RentDict } from '@/records/dict'
import type { DueBill } from '@/records/due'
import type { PictureField, EnterpriseEmp } from '@/records/employee'
import type { InvoiceUser, PrintedRoom } from '@/records/invoice'
import type { PersonInfoItem } from '@/records/person'
import type { Role } from '@/records/role'
import type { RentHousing, RoomFloor } from '@/records/room'
import type { RentTenant } from '@/records/tenant'

interface Named {
  id: string
  name: string
}

type Colleague = Partial<EnterpriseEmp> & { name: string }

/** The names and types of all values that pages hand to each other. */
export interface GivenValues {
  // choices
  accountResult: { phone: string; passWord: string }
  addData: Named | { id?: string; name?: string; tel?: string }
  addResultConfig: CatalogueItem[]
  changeAttend: Named[]
  changeRole: Role[]
  getCourseReuslt: Subject
  getItemReuslt: object[]
  getObjccResult: { ids: string[]; names: string[] }
  getResultDept: Named
  handleSelectUpdate: PersonInfoItem
  registerResult: { phone: string; passWord: string }
  selectAccountResult: Named | Named[] | AccountBalance
  selectAllRoomResult: RoomFloor[]
  selectBankResult: string
  selectBorrowEmpResult: Person
  selectChangeResult: SignedContract[]
  selectCompanyResult: Company
  selectEmpResult: Named
  selectFirmResult: InvoiceUser
  selectFreeResult: Named | Named[]
  selectHolderResult: Named
  selectHouseResult: Room | Room[] | PrintedRoom
  selectIconResult: string
  selectInnerEmpResult: Colleague | (Named & { mobile?: string; empTag: number | string })[]
  selectItemResult: Named | Person | Person[]
  selectMsgTypeResult: RentDict
  selectOwnerResult: OwnerRow
  selectProjectResult: Named
  selectRenterResult: RentTenant
  selectResult: { id?: string; name?: string }
  selectResultBill: DueBill | PayItem[] | RoomItems[]
  selectResultBuild: RentBuilding & { id: string }
  selectTicketObjResult: { id?: string; companyName: string }
  selectUnitResult: Person
  setAddress: { name: string; address: string; latitude?: number; longitude?: number }
  setPictures: { field: PictureField; paths: string[] }
  signatureResult: string

  // calls to a page below
  commonUpdateMethod: Partial<RentHousing>
  /** the contract's new state */
  contractStatus: number
  getContactList: void
  getList: void
  getSmartList: void
  getUserInfo: void
  getWaterElGaps: void
  /** reload */
  initData: void
  /** asks whether a line may be added */
  repeatData: unknown
  /** the tabs of the list under which the saved record is found */
  savedAs: { status?: number; collectQueryStatus?: number; type?: number }
  takeStored: void
  /** the member whose line of a wage sheet was saved */
  updateData: string

  // calls to a page above
  /** the stored pictures of a room, joined by commas */
  storedPictures: string
}

/** For a name with several types: the opener knows which one the page gives, and may accept only that. */
type Taken<Form> = (Form extends unknown ? (form: Form) => void : never) extends (form: infer All) => void ? All : never
export type Calls = { [Name in keyof GivenValues]?: (given: Taken<GivenValues[Name]>) => unknown }
