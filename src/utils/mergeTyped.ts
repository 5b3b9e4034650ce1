/** Forms turn figures into text and back, and leave out what is empty. A revision only looks like a figure. */
const text = (value: unknown) =>
  JSON.stringify([value], (key, part) => {
    if (part === null || part === '') return undefined
    if (typeof part === 'object' || key === 'revision') return part
    return /^-?\d+\.\d+$/.test(String(part)) ? String(Number(part)) : String(part)
  })

const isRecord = (value: unknown) => Boolean(value) && typeof value === 'object' && !Array.isArray(value)
const sameRows = (lists: any[]) =>
  lists.every((list) => Array.isArray(list) && list.length === lists[0].length) &&
  lists[0].every((row: any, index: number) => lists.every((list) => list[index]?.id === row?.id))

/** Goes down to single fields, also of lines, as long as both have the same ones. */
function merge(mine: any, begun: any, now: any, clash: (theirs: unknown) => void): any {
  if (text(mine) === text(begun)) return now === undefined ? mine : now
  if ([begun, mine].some((known) => text(now) === text(known))) return mine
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

/** The record as it is `now`, with all that the user has changed in it since the form had `begun`. */
export const mergeTyped = <T extends object>(form: T, begun: object, now: object): T =>
  merge(form, begun, now, () => {})

/** What others have written where the user has written something else. */
export function clashes(form: object, begun: object, now: object): string[] {
  const theirs: unknown[] = []
  merge(form, begun, now, (value) => theirs.push(value))
  return theirs.filter((value) => value && typeof value !== 'object').map(String)
}
