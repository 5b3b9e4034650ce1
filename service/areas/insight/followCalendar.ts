import { leaseBaseApi } from '../../../src/api/leaseBaseApi'
import { newfunctionApi } from '../../../src/api/newfunctionApi'
import { followStyle, type FollowCount, type FollowEntry } from '../../../src/records/follow'
import { groupBy } from '../../../src/utils/groupBy'
import { readable, show } from '../../kernel/kind'
import { serveTo } from '../../kernel/serve'
import type { Doc } from '../../kernel/store'
import type { World } from '../../kernel/world'
import { isSamePerson } from '../../model/causes'
import { dues } from '../../model/dues'
import { followKinds, follows } from '../../model/follows'
import { seesDeals } from '../../model/people'
import { lastBegun } from '../../model/rooms'

const { viewing, dunning, oneBill } = followStyle

const entry = (w: World) => (follow: Doc) => {
  const { id, followStyle: style, followStyleDesc, followHousingName, ...shown } = show('RentFollow', follow, w)
  return {
    id,
    type: style === oneBill ? dunning : style,
    typeDesc: followStyleDesc,
    houseName: followHousingName,
    empName: shown.objPersonName,
    content: shown.content,
    createName: shown.createName,
    createTime: shown.followTime,
    fkAgreementBillName: shown.fkAgreementBillName,
  } satisfies FollowEntry
}

/** The days of a month that have follow-ups. */
const month = (styles: readonly number[]) => (query: Record<string, any>, w: World) =>
  groupBy(follows(w, { staticParam: query.staticParam }, styles), ({ followTime }) => followTime.slice(0, 10))
    .map((day): FollowCount => {
      const date = day[0]!.followTime.slice(0, 10)
      const list = day.map(entry(w))
      const count = (fits: (type: number) => boolean) => list.filter(({ type }) => fits(type)).length
      return {
        staticDateStr: date,
        showDateStr: date.slice(8),
        totalLook: count((type) => type === viewing),
        totalFollow: count((type) => type !== viewing && type !== dunning),
        totalPrompt: count((type) => type === dunning),
        list,
      }
    })
    .reverse()

serveTo(seesDeals, leaseBaseApi, {
  getPageStaticFollowByYM: (query, w) => ({ list: month(followKinds.contacts)(query, w) }),
  getPageStaticFollowTwoByYM: (query, w) => ({ list: month(followKinds.dunning)(query, w) }),
  getPageStaticFollowTwoByM: (query, w) =>
    follows(w, { staticParam: query.staticParam }, followKinds.dunning).map(entry(w)),
})

const leaseOf = (w: World, homeId: unknown) => lastBegun(w, 'RentAgreement', homeId)

/** The tenant of a room and their open bills, for reminders. Open bills of former tenants are left out. */
serveTo(seesDeals, newfunctionApi, {
  getPageListTenantByHouse({ homeId }, w) {
    const lease = leaseOf(w, homeId)
    return lease && { id: lease.fkTenantId, name: show('RentAgreement', lease, w).fkTenantName }
  },
  getPageListAgreementBillByHouse({ homeId }, w) {
    const lease = leaseOf(w, homeId)
    if (!lease) return []
    return dues(w, 1, '')
      .filter(({ rooms }) => rooms.includes(String(homeId)))
      .filter(({ masterId }) => isSamePerson(w, lease, w.need('RentAgreement', masterId)))
      .map(({ doc }) => ({ ...readable(w, doc), billName: `${doc.billName}（${doc.payDateCreate}）` }))
  },
})
