type Fields = Record<string, any>

/** Forms turn figures into text and back, and leave out what is empty. */
const text = (value: unknown) =>
  JSON.stringify([value], (_, part) => {
    if (part === null || part === '') return undefined
    if (typeof part === 'object') return part
    return /^-?\d+\.\d+$/.test(String(part)) ? String(Number(part)) : String(part)
  })

const changes = (form: Fields, begun: Fields) =>
  Object.entries(form).filter(([key, value]) => text(value) !== text(begun[key]))

/** The record as it is `now`, with all that the user has changed in it since the form had `begun`. */
export const mergeTyped = <T extends object>(form: T, begun: object, now: object): T =>
  ({ ...now, ...Object.fromEntries(changes(form, begun)) }) as T

/** What others have written where the user has written something else. */
export const clashes = (form: object, begun: object, now: object): string[] =>
  changes(now, begun)
    .filter(([key, value]) => !/^revision$|Id$/.test(key) && typeof value !== 'object' && value !== '')
    .filter(([key, value]) => changes(form, begun).some(([typed, mine]) => typed === key && text(mine) !== text(value)))
    .map(([, value]) => String(value))
