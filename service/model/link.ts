import { given } from '../kernel/kind'

/** A link that asks its page for something in particular. More can always be added with "&". */
export const linkTo = (link: string, query: object = {}) =>
  Object.entries(query)
    .filter(([, value]) => given(value))
    .reduce(
      (all, [key, value]) => `${all}&${key}=${encodeURIComponent(String(value))}`,
      link + (link.includes('?') ? '' : '?'),
    )
