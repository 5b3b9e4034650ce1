/** The record as it stands now, without what makes a form react to it. */
export const plainCopy = <T>(record: T): T => JSON.parse(JSON.stringify(record))
