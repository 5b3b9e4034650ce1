/*
 * Serves follow-ups to a calendar, either as days with counts or as a plain list. `follows` picks
 * the records of a style group, `calendarEntry` gives them the shape for display, and `followDays`
 * groups them by date and counts them by type. Of the query, only `staticParam` has an effect.
 */
import { leaseBaseApi } from '../../../src/api/leaseBaseApi'
import { followStyles, type FollowCount, type FollowEntry } from '../../../src/records/follow'
import { groupBy } from '../../../src/utils/groupBy'
import { show } from '../../kernel/kind'
import { serveTo } from '../../kernel/serve'
import type { Doc } from '../../kernel/store'
import type { World } from '../../kernel/world'
import { follows, styleGroups } from '../../model/follows'
import { seesDeals } from '../../model/people'

const { viewing, dunning, oneBill } = followStyles

const calendarEntry = (w: World) => (follow: Doc) => {
  // The style's name and the room names come from the view declared for this kind, so that
  // declaration must have run before the first request.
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
const followDays = (styles: readonly number[]) => (query: Record<string, any>, w: World) =>
  groupBy(follows(w, { staticParam: query.staticParam }, styles), ({ followTime }) => followTime.slice(0, 10))
    .map((day): FollowCount => {
      // A group shares the first ten characters of its times, so its first entry can give the
      // date: '2024-05-03 09:17:00' gives '2024-05-03', of which `slice(8)` leaves '03'.
      const date = day[0]!.followTime.slice(0, 10)
      const list = day.map(calendarEntry(w))
      // Counts the converted types, in which a reminder of one bill is already a dunning. Each
      // entry fits exactly one of the three tests below, so the totals add up to the length of the
      // list.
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
  getPageStaticFollowByYM: (query, w) => ({ list: followDays(styleGroups.contacts)(query, w) }),
  getPageStaticFollowTwoByYM: (query, w) => ({ list: followDays(styleGroups.dunning)(query, w) }),
  getPageStaticFollowTwoByM: (query, w) =>
    follows(w, { staticParam: query.staticParam }, styleGroups.dunning).map(calendarEntry(w)),
})
