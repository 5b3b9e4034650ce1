import { inUse } from '../kernel/kind'
import type { Doc } from '../kernel/store'
import type { World } from '../kernel/world'

/** All subjects in display order: a tree of three levels, with built-in ones and the team's own. */
export const subjects = (w: World): Doc[] =>
  w
    .all('RentFeeItem')
    .filter(inUse)
    .sort((a, b) => Number(a.weight || 999) - Number(b.weight || 999))

/** A built-in subject by its original name. */
export const builtInSubject = (w: World, key: string): Doc => w.root.by('RentFeeItem', 'key', key)[0]!

export const subjectOf = (w: World, id: unknown) => w.get('RentFeeItem', id)

/** The path from the first level down to a subject. */
export function subjectPath(w: World, id: unknown): Doc[] {
  const subject = subjectOf(w, id)
  return subject ? [...subjectPath(w, subject.parentId), subject] : []
}
