import { leaseApi } from '../../../src/api/leaseApi'
import { roomTypes } from '../../../src/records/room'
import { fewRooms } from '../../../src/utils/common'
import { ensureList } from '../../../src/utils/groupBy'
import { edit, isFound, declareKind, list, page, searchText, select, show } from '../../kernel/kind'
import { serve, serveTo } from '../../kernel/serve'
import { cachedForRequest, type World } from '../../kernel/world'
import { addPayee } from '../../model/payee'
import { keepsBase, may, seesDeals } from '../../model/people'
import { currentLease, roomNames, selectRooms } from '../../model/rooms'

/** Kinds of people outside the team, in the order in which they are listed. */
const personTypes: Record<string, string> = {
  1: '股东',
  2: '渠道/物业',
  3: '供应商',
  4: '装修工人',
  9: '银行',
  8: '其他',
}

declareKind('RentPeople', {
  search: ['name', 'mobile'],
  filters: ['type'],
  check: ({ name }) => !name && '请填写人员名称',
  // shareholders have one
  closed: [
    ['accountMemo', 'accountName', 'account'],
    cachedForRequest((w) => may(w, '股东管理', '股东名单', '运营公司', '投资分红')),
  ],
  view: ({ fkDictId }, w) => ({ fkDictName: w.get('RentDict', fkDictId)?.dictName ?? '' }),
})

/** Replaces unknown types by 8 (其他). Forms that were opened for a counterpart send the code of that. */
const withKnownType = (body: Record<string, any>) => ({ ...body, type: personTypes[body.type] ? Number(body.type) : 8 })

/** The people and firms that bills can name, by `objPersonType`. */
const counterpartKinds: Record<string, string> = {
  5: 'RentOwner',
  6: 'RentTenant',
  7: 'EnterpriseEmp',
  10: 'RentPeople',
}

/** The rooms that a text means, by their present tenant or owner, if the user may see contracts. */
function roomsByPerson(w: World, kind: string, keyWord: string) {
  const rooms = new Map<string, string[]>()
  const type = { RentOwner: roomTypes.owned, RentTenant: roomTypes.forLetting }[kind]
  if (!type || !keyWord || !seesDeals(w)) return rooms
  for (const { id, tenantOwnerId } of selectRooms(w, { type, keyWord })) {
    const person = type === roomTypes.owned ? tenantOwnerId : currentLease(w, id)?.fkTenantId
    if (person) ensureList(rooms, person).push(id)
  }
  return rooms
}

/** The rooms in which a tenant lives now, if the user may see contracts. */
const tenantRooms = (w: World, tenantId: string) =>
  (seesDeals(w) ? w.by('RentAgreement', 'fkTenantId', tenantId) : []).flatMap(({ id, housingFormList }) =>
    housingFormList.filter(({ fkHousingId }) => currentLease(w, fkHousingId)?.id === id),
  )

/**
 * A page of the people and firms of one type that match a text by their name, their rooms or their phone number. Tenants
 * are listed with their rooms, since several may have the same name.
 */
export function listCounterparts(w: World, query: Record<string, any>) {
  const { objPersonType, key, keyWord, status = 1 } = query
  const kind = counterpartKinds[objPersonType]
  if (!kind) return page([], query)
  const text = searchText({ keyWord: key ?? keyWord })
  const rooms = roomsByPerson(w, kind, text)
  const found = select(kind, { keyWord: text, status }, w)
  // names come first, since buildings are named like firms; phone numbers come last, since many contain a room number
  const named = found.filter(({ name }) => isFound([name], text))
  const inRooms = [...rooms.keys()].flatMap((id) => w.get(kind, id) ?? [])
  return page([...new Set([...named, ...inRooms, ...found])], query, (doc) => {
    const { id, name, tel, mobile, fkDictName } = show(kind, doc, w)
    const theirs = rooms.get(id) ?? (kind === 'RentTenant' ? tenantRooms(w, id) : [])
    return {
      objPersonId: id,
      objPersonName: name,
      objPersonType: Number(objPersonType),
      objPersonPhone: tel ?? mobile ?? '',
      fkDictName: fkDictName ?? fewRooms(roomNames(w, theirs), 18),
    }
  })
}

serve(leaseApi, {
  listShowUnit: (query, w) => listCounterparts(w, query),
  listCompanyer: list('RentPeople'),
  /** `type` 0 means all. */
  listShowCompanyer: ({ type, ...query }, w) => list('RentPeople')({ ...query, type: Number(type) || '' }, w),
  getPageListRentPeopleByType: (query, w) =>
    Object.entries(personTypes).flatMap(([type, typeName]) => {
      const people = select('RentPeople', { ...query, type }, w).map((person) => show('RentPeople', person, w))
      return people.length ? { type: Number(type), typeName, total: people.length, list: people } : []
    }),
  addCompanyer: (body, w) => addPayee('RentPeople')(withKnownType(body), w),
})
serveTo((w) => keepsBase(w) || may(w, '外部联系人'), leaseApi, {
  updateCompanyer: edit('RentPeople'),
})
