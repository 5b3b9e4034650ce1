import type { Doc } from '../kernel/store'
import type { World } from '../kernel/world'
import { findBuiltIn, withBuiltIn } from './builtIn'

/** What money is for: a tree of three levels, partly the service's and partly the team's, in display order. */
export const subjects = (w: World): Doc[] =>
  withBuiltIn(w, 'RentFeeItem').sort((a, b) => Number(a.weight || 999) - Number(b.weight || 999))

export const subjectOf = (w: World, id: unknown) => findBuiltIn(w, 'RentFeeItem', id)
