/*
 * Selects the follow-ups that match a query, and can bring the names stored in them up to date.
 * `follows` starts from the records that `sortFollows` has filtered and ordered, then narrows them
 * by style, day, author, person, and room or person type. The text search comes last, so that
 * names are looked up only for records that passed the rest. It reads current names, but the
 * result still holds the stored ones. The style groups overlap, so their counts can't be added up.
 */
import { followStyles, type FollowedRoom } from '../../src/records/follow'
import { everyRecord } from '../kernel/group'
import { isFound, isGiven, searchText } from '../kernel/kind'
import type { Doc } from '../kernel/store'
import type { World } from '../kernel/world'
import { isWithin, period } from './period'
import { shortName } from './rooms'

const { viewing, dunning, online, offline, oneBill } = followStyles

/** Kinds of follow-ups that are counted together. */
export const styleGroups = {
  viewings: [viewing],
  talks: [online, offline],
  dunning: [dunning, oneBill],
  contacts: [viewing, online, offline],
} as const satisfies Record<string, number[]>

/** Whether a record is a tenant's report, which is stored among the follow-ups, with its rooms as text. */
export const isReport = ({ houseNames }: Doc) => isGiven(houseNames)

/**
 * Dropping records without a `followTime` lets `follows` slice it unchecked. The id gives records
 * of the same time a fixed order, and `filter` makes a new array, so sorting leaves `docs` as it
 * was.
 */
const sortFollows = (docs: readonly Doc[]) =>
  docs
    .filter((doc) => !isReport(doc) && doc.followTime)
    .sort((a, b) => (`${a.followTime} ${a.id}` < `${b.followTime} ${b.id}` ? 1 : -1))

/** Follow-ups by their date, newest first. Lists, calendars and figures are made of these. */
export function follows(w: World, query: Record<string, any>, styles?: readonly number[]): Doc[] {
  const days = period(w.today, query)
  const text = searchText(query)
  const { homeId, objPersonId, objPersonType } = query
  // Both keys are compared with the author of the record; `fkPersonId` wins if both are filled.
  const staff = query.fkPersonId || query.fkEnterpriseEmpId
  return w.fold('RentFollow', everyRecord, '', sortFollows).filter(
    (follow) =>
      (!styles || styles.includes(follow.followStyle)) &&
      isWithin(follow.followTime.slice(0, 10), days) &&
      (!isGiven(staff) || follow.createId === String(staff)) &&
      (!isGiven(objPersonId) || follow.objPersonId === String(objPersonId)) &&
      // a room's follow-ups are those with tenants and with its owner
      (isGiven(homeId) ? followedRooms(follow).includes(String(homeId)) : isWith(follow, objPersonType)) &&
      (!text || isFound([followText(withCurrentNames(w, follow))], text)),
  )
}

/**
 * Returns a copy and leaves the record unchanged. A person or room that can't be found keeps its
 * stored name, and a missing room list becomes an empty one.
 */
export const withCurrentNames = <Follow extends Doc>(w: World, follow: Follow): Follow => ({
  ...follow,
  objPersonName: w.find(follow.objPersonId)?.doc.name ?? follow.objPersonName,
  housingIdList: (follow.housingIdList ?? []).map(({ housingId, housingName }: FollowedRoom): FollowedRoom => {
    const room = w.get('RentHousing', housingId)
    return { housingId, housingName: room ? shortName(w, room) : housingName }
  }),
})

const followedRooms = ({ housingIdList }: Doc): string[] => (housingIdList ?? []).map(({ housingId }: Doc) => housingId)
const isWith = (follow: Doc, type: unknown) => !isGiven(type) || follow.objPersonType === Number(type)
const followText = ({ objPersonName, content, createName, housingIdList }: Doc) =>
  [objPersonName, content, createName, ...(housingIdList ?? []).map(({ housingName }: Doc) => housingName)].join(' ')
