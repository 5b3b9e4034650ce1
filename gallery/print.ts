const printed = document.querySelector('#printed')!

/** Makes a listener that prints its arguments, the newest on top. */
export const print =
  (name: string) =>
  (...values: unknown[]) =>
    printed.prepend(`${name}(${values.map((value) => JSON.stringify(value)).join(', ')})\n`)
