/*
 * Declares the records of owners and tenants, and serves their lists, details and changes. The
 * declarations hold the required fields, the conditions for deletion and the fields that need the
 * right to see papers. Lists and details build on the generic functions for these kinds, and add
 * follow-ups, account changes or the field names of contracts. Updates are served apart, to users
 * with the right to keep people.
 */
import { leaseApi } from '../../../src/api/leaseApi'
import { reservationStates } from '../../../src/records/reservation'
import { add, detail, edit, idOf, inUse, isGiven, declareKind, list, page, select, show } from '../../kernel/kind'
import { serve, serveTo } from '../../kernel/serve'
import type { Doc } from '../../kernel/store'
import type { World } from '../../kernel/world'
import { amounts, billOf } from '../../model/bills'
import { moveTenantKeys } from '../../model/doors'
import { follows } from '../../model/follows'
import { changeFromToday } from '../../model/history'
import { defaultKeeper } from '../../model/keepers'
import { accountChanges, accountFields, addPayee, editPayee } from '../../model/payee'
import { keepsPayees, keepsPeople, seesDeals, seesPapers } from '../../model/people'

/**
 * Gives the first fault only, so a form with neither field is asked for the name. Without a fault
 * the result is false, and the checks go on to the condition for deletion.
 */
const personFault = ({ name, tel }: Record<string, any>) => (!name && '请输入姓名') || (!tel && '请输入联系电话')
const serviceFields = ['followList', 'isShowState', 'was', 'accountChanges']

/** The former owner, who still gets what was under way when the rooms were sold. */
const formerOwner = ({ person }: Doc) => person?.id
/**
 * A payment without `cashDate` counts unless it was returned; a bill counts while more than 0 of
 * it is open.
 */
const awaitsMoney = (w: World, id: string) =>
  w.by('Payment', formerOwner, id).some(({ cashDate, stage }) => !cashDate && stage !== 'returned') ||
  w.by('RentContractBill', formerOwner, id).some((doc) => amounts(w, billOf(w, doc.id)).open > 0)

declareKind('RentOwner', {
  search: ['name', 'tel'],
  own: serviceFields,
  // Money under way matters only once the record is out of use, so an owner with open bills can
  // still be edited.
  check: (owner, w) =>
    personFault(owner) || (!inUse(owner) && awaitsMoney(w, owner.id) && '还有未付给该业主的款项，不能删除'),
  closed: [['idno', 'address', ...accountFields], seesPapers],
  usedBy: { RentContract: 'fkOwnerId', RentHousing: 'tenantOwnerId' },
})
/** Whether a tenant has an open reservation, and so expects a lease. */
const hasReservation = (w: World, id: string) =>
  w.by('PredetermineHome', 'fkTenantId', id).some(({ status }) => status === reservationStates.open)

declareKind('RentTenant', {
  search: ['name', 'tel'],
  own: [...serviceFields, 'keysTel'],
  check: (tenant, w) =>
    personFault(tenant) || (!inUse(tenant) && hasReservation(w, tenant.id) && '已预定房源，取消预定后才能删除'),
  closed: [['idno', 'address'], seesPapers],
  // An id that is not in the dictionary gives an empty text.
  view({ source, sector, sizeType }, w) {
    const word = (id: unknown) => w.get('RentDict', id)?.dictName ?? ''
    return { sourceDesc: word(source), sectorDesc: word(sector), sizeTypeDesc: word(sizeType) }
  },
  usedBy: { RentAgreement: 'fkTenantId' },
})

/** A person's record with all follow-ups, if the user may list these. */
const detailWithFollows = (kind: string) => (body: Record<string, any>, w: World) => {
  // Without the right to see deals the list is empty, not absent.
  const person = detail(kind)(body, w)
  const done = seesDeals(w) ? follows(w, { objPersonId: person.id }) : []
  return { ...person, followList: done.map((follow) => show('RentFollow', follow, w)) }
}

/** An owner with the field names under which contracts copy identity and bank data. */
export const ownerRow = <Owner extends Doc>(owner: Owner) => ({
  ...owner,
  name: owner.name as string,
  fkOwnerIdname: owner.idname,
  fkOwnerIdno: owner.idno,
  fkOwnerAccountName: owner.accountName,
  fkOwnerBankName: owner.bankName,
  fkOwnerBankNo: owner.bankNo,
})

serve(leaseApi, {
  listOwner: (query, w) => page(select('RentOwner', query, w), query, (doc) => ownerRow(show('RentOwner', doc, w))),
  detailOwner(body, w) {
    const owner = detailWithFollows('RentOwner')(body, w)
    return { ...owner, ...(seesPapers(w) && { accountChanges: accountChanges(w, owner.id) }) }
  },
  addOwner: addPayee('RentOwner'),
  listRenter: list('RentTenant'),
  detailRenter: detailWithFollows('RentTenant'),
  // The default keeper is spread last, so it replaces an empty `fkEnterpriseEmpId` in the form.
  addRenter: (form, w) =>
    add('RentTenant')(isGiven(form.fkEnterpriseEmpId) ? form : { ...form, ...defaultKeeper(w) }, w),
})
serveTo(keepsPeople, leaseApi, {
  updateOwner: editPayee('RentOwner', keepsPayees),
  // A form without a keeper leaves the history of keepers alone.
  updateRenter(body, w) {
    const { fkEnterpriseEmpId, fkEnterpriseEmpName } = body
    if (isGiven(fkEnterpriseEmpId))
      changeFromToday(w, 'RentTenant', body.id, { fkEnterpriseEmpId, fkEnterpriseEmpName })
    // Must be read before the edit, since `moveTenantKeys` takes the tenant's former and new data.
    const before = w.need('RentTenant', idOf(body))
    const tenant = edit('RentTenant')(body, w)
    moveTenantKeys(w, before, tenant)
    return tenant
  },
})
