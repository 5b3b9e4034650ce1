/**
 * Makes values comparable: forms turn numbers into text and back, and leave out empty fields. A revision is text even
 * if it looks like a number.
 */
const comparableValue = (value: unknown) =>
  JSON.stringify([value], (key, part) => {
    if (part === null || part === '') return undefined
    if (typeof part === 'object' || key === 'revision') return part
    return /^-?\d+\.\d+$/.test(String(part)) ? String(Number(part)) : String(part)
  })

const isRecord = (value: unknown) => Boolean(value) && typeof value === 'object' && !Array.isArray(value)
const sameRows = (lists: any[]) =>
  lists.every((list) => Array.isArray(list) && list.length === lists[0].length) &&
  lists[0].every((row: any, index: number) => lists.every((list) => list[index]?.id === row?.id))

/** Merges field by field, and row by row if all versions have the same rows. */
function merge(mine: any, begun: any, now: any, clash: (theirs: unknown) => void): any {
  if (comparableValue(mine) === comparableValue(begun)) return now === undefined ? mine : now
  if ([begun, mine].some((known) => comparableValue(now) === comparableValue(known))) return mine
  const all = [mine, begun, now]
  if (sameRows(all)) return mine.map((row: any, index: number) => merge(row, begun[index], now[index], clash))
  if (!all.every(isRecord)) {
    clash(now)
    return mine
  }
  const known = (key: string) => (/^revision$|Id$/.test(key) ? () => {} : clash)
  const keys = Object.keys({ ...now, ...mine })
  return Object.fromEntries(keys.map((key) => [key, merge(mine[key], begun[key], now[key], known(key))]))
}

/** Returns the record `now` with the user's changes since the form had `begun`. */
export const mergeTyped = <T extends object>(form: T, begun: object, now: object): T =>
  merge(form, begun, now, () => {})

/** Values that others have saved in fields that the user has changed, too. */
export function clashingValues(form: object, begun: object, now: object): string[] {
  const theirs: unknown[] = []
  merge(form, begun, now, (value) => theirs.push(value))
  return theirs.filter((value) => value && typeof value !== 'object').map(String)
}
