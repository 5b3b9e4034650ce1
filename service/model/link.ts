import { isGiven } from '../kernel/kind'

/** Adds a query to a link, which always gets a "?", so that more can be added with "&". */
export const linkTo = (link: string, query: object = {}) =>
  Object.entries(query)
    .filter(([, value]) => isGiven(value))
    .reduce(
      (all, [key, value]) => `${all}&${key}=${encodeURIComponent(String(value))}`,
      link + (link.includes('?') ? '' : '?'),
    )
