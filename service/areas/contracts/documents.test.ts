// @vitest-environment node
import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { beforeEach, expect, inject, test } from 'vitest'
import { leaseApi } from '../../../src/api/leaseApi'
import { newfunctionApi } from '../../../src/api/newfunctionApi'
import { showAmount } from '../../../src/utils/money'
import { unpacked } from '../../../tests/office'
import { openService, type TestService } from '../../../tests/service'

let service: TestService
let ask: TestService['ask']
// Each test gets a newly opened service, and `ask` has to be taken from it again.
beforeEach(async () => {
  service = await openService()
  ask = service.ask
})

/** The text of a Word document, one line for each paragraph. */
function read(path: string) {
  // The service answers with the path of the PDF. The Word document lies beside it under the same
  // name, and its text is easier to read.
  const { bytes } = service.w.files.read(path.replace('/files/', '').replace('.pdf', '.docx'))!
  return unpacked(bytes, 'word/document.xml')
    .replaceAll('</w:p>', '\n')
    .replace(/<[^>]+>/g, '')
}

/**
 * The requests and field names that differ between leases and owners' contracts, so that one test
 * can take both through the same steps.
 */
const sides = [
  {
    name: 'lease.draft',
    dataType: 101,
    detail: leaseApi.detailRentAgreement,
    find: leaseApi.downPdfAgreementById,
    adjust: leaseApi.updateRentAgreementBillAmount,
    billId: 'fkAgreementBillId',
    end: leaseApi.updateRentAgreementStatus,
    settle: newfunctionApi.createRentAgreementBillAbort,
    person: 'fkTenantId',
    kind: 'RentTenant',
    correct: leaseApi.updateRenter,
  },
  {
    name: 'contract.draft',
    dataType: 100,
    detail: leaseApi.detailRentContract,
    find: leaseApi.downPdfContractById,
    adjust: leaseApi.updateRentContractBillAmount,
    billId: 'fkContractBillId',
    end: leaseApi.updateRentContractStatus,
    settle: newfunctionApi.createRentContractBillAbort,
    person: 'fkOwnerId',
    kind: 'RentOwner',
    correct: leaseApi.updateOwner,
  },
]

// Corrects the person, the address and two bills of a draft, locks it, and then repeats such
// corrections, ends the contract and settles it. The text has to change before the lock and stay
// identical after it.
test.each(sides)('the document of $name follows every correction until it is locked, and none after that', (side) => {
  const reqId = service.id(side.name)
  const contract = ask(side.detail, { reqId })
  // Every call asks for the document again, which would write a new one if the facts had changed.
  const paper = () => read(ask(side.find, { reqId }).retId)
  const { revision: _, ...person } = service.w.need(side.kind, contract[side.person])
  const room = service.w.need('RentHousing', contract.housingFormList[0].fkHousingId)
  // Changes data that lies outside the contract's own record: the person and the building of its
  // first room.
  const change = (idno: string, address: string) => {
    ask(side.correct, { ...person, name: '改名', idno })
    ask(leaseApi.updateBuild, { id: room.fkBuildingId, address })
  }

  const first = ask(side.find, { reqId }).retId
  // Without a change in between, the hash of the facts is the same, so the stored path is
  // returned.
  expect(ask(side.find, { reqId }).retId).toBe(first)
  change('310115199001010017', '云栖路1号')
  ask(side.adjust, { [side.billId]: contract.billFormList[1].id, totalAmountReal: '61234.56' })
  // The first bill is the deposit: its new amount is expected in the deposit clause below, as
  // 4,321.00.
  ask(side.adjust, { [side.billId]: contract.billFormList[0].id, totalAmountReal: '4321' })
  const signed = paper()
  // The file is named after the person in the facts, so the corrected name has to appear in the
  // path, too.
  expect(ask(side.find, { reqId }).retId).toMatch(/\/改名的合约\.pdf$/)
  const corrected = ['310115199001010017', '上海市浦东新区云栖路1号', '61,234.56', '押金为人民币4,321.00元']
  for (const one of corrected) expect(signed).toContain(one)

  // This locks the contract. The corrections after it may no longer reach the document.
  ask(leaseApi.saveBatchSubmit, { operaType: 1, dataType: side.dataType, ids: [reqId] })
  change('310115199001010025', '云栖路2号')
  // The field name is derived from the person's: `fkTenantId` becomes `fkTenantIdno`. The number
  // expected is the one from before the lock.
  expect(ask(side.detail, { reqId })[side.person.replace('Id', 'Idno')]).toBe('310115199001010017')
  // but the pages from which staff call have the current number
  ask(side.correct, { ...person, tel: '13600000000', name: '更名' })
  // The house names an owner or, failing that, a tenant. Whichever is there has to have the new
  // telephone number.
  const { owner, tenant } = ask(leaseApi.detailHouse, { reqId: room.id })
  const called = [ask(side.detail, { reqId })[side.person.replace('Id', 'Tel')], (owner ?? tenant).phone]
  expect(called).toEqual(['13600000000', '13600000000'])
  expect(paper()).toBe(signed)
  // an early end reduces the claims, but the document keeps the bills as agreed
  ask(side.end, { reqId, abortDate: contract.begDate })
  // Ending on the very first day has to remove bills from the detail. Otherwise the unchanged text
  // below would prove nothing.
  const ended = ask(side.detail, { reqId })
  expect([ended.abortDate, ended.billFormList.length < contract.billFormList.length]).toEqual([contract.begDate, true])
  ask(side.settle, { id: reqId, abortDate: contract.begDate, inFeeItemList: [], outFeeItemList: [] })
  expect(paper()).toBe(signed)
})

// The path stands for the content here, since every rewriting stores a new document.
test('the document of a locked contract stays the same when its room is sold or its wording changes', () => {
  const [reqId, ownerId] = [service.id('contract.main'), service.id('owner.second')]
  const { retId } = ask(leaseApi.downPdfContractById, { reqId })
  ask(newfunctionApi.transferOwner, { contractId: reqId, ownerId })
  // This asks for a new document even if the facts are the same, but `writeDocument` grants that
  // to drafts only.
  ask(newfunctionApi.createDocContractById, { reqId })
  expect(ask(leaseApi.downPdfContractById, { reqId }).retId).toBe(retId)
})

test('a stored document of only a few bytes is written again, also for a locked contract', () => {
  const reqId = service.id('lease.main')
  const find = () => service.w.files.read(ask(leaseApi.downPdfAgreementById, { reqId }).retId.replace('/files/', ''))!
  // The length has to be taken before the file is overwritten, for comparison with the one written
  // afterwards.
  const { length } = find().bytes
  const [path] = [...service.w.files.written.keys()]
  // Written straight to the disk, past the service. Its 8 bytes are below the 1000 under which
  // `isBroken` has the document written again, although the hash still matches.
  writeFileSync(join(inject('samples'), path!), '%PDF-1.3')
  expect(find().bytes).toHaveLength(length)
})

test('the document of a renewed lease names the company’s current account', () => {
  const { id, ...old } = ask(leaseApi.detailRentAgreement, { reqId: service.id('lease.ended') })
  // The account changes after `old` was read, so the document can't rely on what the form copies
  // from the former lease.
  ask(leaseApi.updateFiliale, { ...service.w.need('RentCompany', old.fkCompanyId), bankNo: '6226000011112222' })
  const renewal = { ...old, begDate: '2027-01-01', endDate: '2027-12-31', reletAgreementId: id }
  // The bills are proposed from the same form with which the lease is then saved.
  const billFormList = ask(leaseApi.createAgreenPrevBill, renewal)
  const reqId = ask(leaseApi.addRentAgreement, { ...renewal, billFormList }).id
  const text = read(ask(leaseApi.downPdfAgreementById, { reqId }).retId)
  expect(text).toContain('6226000011112222')
  expect(text).toContain(`原合同（合同编号：${id}）的续签`)
})

test('the document of a renewal promises the former refund to the same tenant only, and stays as signed', () => {
  const { id, ...old } = ask(leaseApi.detailRentAgreement, { reqId: service.id('lease.ended') })
  const renewal = { ...old, begDate: '2027-01-01', endDate: '2027-12-31', reletAgreementId: id }
  const billFormList = ask(leaseApi.createAgreenPrevBill, renewal)
  const reqId = ask(leaseApi.addRentAgreement, { ...renewal, billFormList }).id
  // Looks for a phrase from the credit sentence in `formerClause`, which is left out if the former
  // contract had another tenant.
  const promises = () => read(ask(leaseApi.downPdfAgreementById, { reqId }).retId).includes('可以抵付本合同的账单')
  expect(promises()).toBe(true)
  // The tenant of a different lease takes over the draft, so the refund is no longer due to the
  // person who signs.
  const { fkTenantId } = ask(leaseApi.detailRentAgreement, { reqId: service.id('lease.main') })
  ask(newfunctionApi.editRentAgreement, { ...renewal, billFormList, id: reqId, fkTenantId })
  expect(promises()).toBe(false)
  ask(leaseApi.saveBatchSubmit, { operaType: 1, dataType: 101, ids: [reqId] })
  expect(promises()).toBe(false)
  // contracts that were signed before this was stored promised it to everybody
  const [signing] = service.w.by('Signing', 'contractId', reqId)
  // An undefined `otherTenant` falls back to false in `formerClause`, which brings the promise
  // back.
  service.does(() => service.w.put('Signing', signing!.id, { otherTenant: undefined }))
  expect(promises()).toBe(true)
  service.does(() => service.w.remove('Signing', signing!.id))
  expect(promises()).toBe(true)
})

test('the document of a lease with a reservation names the deposit already paid', () => {
  const reservation = service.w.need('PredetermineHome', service.id('reservation.main'))
  const old = ask(leaseApi.detailRentAgreement, { reqId: service.id('lease.main') })
  const [room] = reservation.housingIds
  const { fkCompanyId, houseSize } = service.w.need('RentHousing', room)
  // Ties the new lease to the reservation and the company of its room. The relet id is emptied so
  // that the lease doesn't count as a renewal.
  const terms = {
    begDate: '2027-01-01',
    endDate: '2027-12-31',
    fkPredId: reservation.id,
    fkCompanyId,
    reletAgreementId: '',
  }
  // The order of the spreads matters: `terms` and the room replace what was copied from the old
  // lease.
  const form = { ...old, ...terms, housingFormList: [{ fkHousingId: room, fkHousingSize: houseSize }] }
  const reqId = ask(leaseApi.addRentAgreement, { ...form, billFormList: ask(leaseApi.createAgreenPrevBill, form) }).id
  expect(read(ask(leaseApi.downPdfAgreementById, { reqId }).retId)).toContain(
    `已付定金人民币${showAmount(reservation.collectionMoney)}元`,
  )
})
