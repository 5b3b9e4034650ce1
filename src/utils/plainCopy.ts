/** A deep copy of a record, without Vue's reactivity. */
export const plainCopy = <T>(record: T): T => JSON.parse(JSON.stringify(record))
