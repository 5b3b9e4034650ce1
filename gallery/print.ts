const printed = document.querySelector('#printed')!

/** A listener that shows what it was called with, the newest on top. */
export const print =
  (name: string) =>
  (...values: unknown[]) =>
    printed.prepend(`${name}(${values.map((value) => JSON.stringify(value)).join(', ')})\n`)
