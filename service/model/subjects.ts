import { inUse } from '../kernel/kind'
import type { Doc } from '../kernel/store'
import type { World } from '../kernel/world'

/** What money is for: a tree of three levels, partly the service's and partly the team's, in display order. */
export const subjects = (w: World): Doc[] =>
  w
    .all('RentFeeItem')
    .filter(inUse)
    .sort((a, b) => Number(a.weight || 999) - Number(b.weight || 999))

/** One that comes with the service, by the name that it came with. */
export const deliveredSubject = (w: World, key: string): Doc => w.root.by('RentFeeItem', 'key', key)[0]!

export const subjectOf = (w: World, id: unknown) => w.get('RentFeeItem', id)

/** A subject with those above it, from the first level down. */
export function subjectPath(w: World, id: unknown): Doc[] {
  const subject = subjectOf(w, id)
  return subject ? [...subjectPath(w, subject.parentId), subject] : []
}
