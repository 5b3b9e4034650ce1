/*
 * Makes sample contracts by calling the lease endpoints instead of writing the records itself.
 * `partiesAndRooms` turns stored records into the fields of a form; with terms added, these go to
 * `signContract`, which plans the bills, saves the contract with them and can lock it.
 */
import { leaseApi } from '../../../src/api/leaseApi'
import type { Side, Terms } from '../../../src/records/billPlan'
import { companyFields, type ContractRoom } from '../../../src/records/contract'
import type { Sample } from '../../kernel/sample'
import type { Doc } from '../../kernel/store'
import { sides } from '../../model/contractBills'

interface Parties {
  housingFormList: ContractRoom[]
  [field: string]: unknown
}

/** The fields that a contract copies from its company, its counterpart and its rooms. */
export function partiesAndRooms(sample: Sample, side: Side, person: Doc, rooms: Doc[]): Parties {
  // `rooms` must not be empty: the first one determines the company for all.
  const { world } = sample
  const company = world.need('RentCompany', rooms[0]!.fkCompanyId)
  const { name, tel, idname, idno, address, accountName, bankName, bankNo } = person
  const counterpart = { Id: person.id, Name: name, Tel: tel, Idname: idname, Idno: idno, Address: address }
  const bank = { AccountName: accountName, BankName: bankName, BankNo: bankNo }
  const prefix = side === 'lease' ? 'fkTenant' : 'fkOwner'
  // Prefix and key make the field name, such as `fkTenantName` or `fkOwnerBankNo`. Only owners'
  // contracts get bank data.
  const fields = Object.entries(side === 'lease' ? counterpart : { ...counterpart, ...bank })
  return {
    ...Object.fromEntries(fields.map(([key, value]) => [prefix + key, value])),
    ...companyFields(company),
    housingFormList: rooms.map((room) => ({
      id: room.id,
      fkHousingId: room.id,
      fkHousingSize: room.houseSize,
      fkHousingName: room.houseNo,
    })),
  }
}

const endpoints = {
  lease: { plan: leaseApi.createAgreenPrevBill, add: leaseApi.addRentAgreement, dataType: 101 },
  owner: { plan: leaseApi.createPrevBill, add: leaseApi.addRentContract, dataType: 100 },
}

/** Signs a contract on its `signDate`, with the bills that its terms make; `locked` puts it in force. */
export function signContract(
  sample: Sample,
  side: Side,
  terms: Parties & Terms & { signDate: string },
  locked = true,
): string {
  const { plan, add, dataType } = endpoints[side]
  const reminder = { callConfigType: '1', callConfigValDay: '7', callConfigValHour: '9' }
  // Comes before the calls, so that planning, saving and locking happen on the signing day.
  sample.at(terms.signDate)
  // `terms` is spread after the reminder settings and can override them.
  const { id } = sample.call(add, { ...reminder, ...terms, billFormList: sample.call(plan, terms) })
  const person = sample.world.find(terms.fkTenantId ?? terms.fkOwnerId)!.doc
  const keeper = { fkDefEmpId: person.fkEnterpriseEmpId, fkDefEmpName: person.fkEnterpriseEmpName }
  // The contract takes over the keeper of its tenant or owner; `remindOfBills` addresses its
  // messages to this `fkDefEmpId`.
  sample.world.put(sides[side].kind, id, keeper)
  if (locked) sample.call(leaseApi.saveBatchSubmit, { operaType: 1, dataType, ids: [id] })
  return id
}
