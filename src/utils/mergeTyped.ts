type Fields = Record<string, any>

/** Forms turn figures into text and back, and leave out what is empty. */
const text = (value: unknown) =>
  JSON.stringify([value], (_, part) => {
    if (part === null || part === '') return undefined
    if (typeof part === 'object') return part
    return /^-?\d+\.\d+$/.test(String(part)) ? String(Number(part)) : String(part)
  })

/** The record as it is `now`, with all that the user has changed in it since the form had `begun`. */
export function mergeTyped<T extends object>(form: T, begun: object, now: object): T {
  const typed = Object.entries(form).filter(([key, value]) => text(value) !== text((begun as Fields)[key]))
  return { ...now, ...Object.fromEntries(typed) } as T
}
