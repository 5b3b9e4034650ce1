/** Converts between pages with a query and links, as in the address bar and in answers of the service. */

const decode = (text: string) => {
  try {
    return decodeURIComponent(text)
  } catch {
    return text // a lone "%" is a percent sign
  }
}

/** Splits a link into path and query. Some links have "&key=value" without a "?". External addresses match no page. */
export function readLink(link: string) {
  const [, path = '', rest = ''] = link.match(/^([^?&]*)[?&]?([^]*)$/) ?? []
  const pairs = rest.split('&').filter((pair) => pair.includes('='))
  return {
    path: path.trim(),
    query: Object.fromEntries(
      pairs.map((pair) => {
        const at = pair.indexOf('=')
        return [decode(pair.slice(0, at)), decode(pair.slice(at + 1))]
      }),
    ),
  }
}

/**
 * Whether a value may appear in the address bar: ids and codes may; names, phone and identity numbers and whole records
 * may not.
 */
const isCode = (value: string) => /^[\w,.:-]{0,40}$/.test(value) && !/^(1\d{10}|\d{17}[\dX])$/.test(value)

export function writeLink(path: string, query: Record<string, string>) {
  const pairs = Object.entries(query).filter(([, value]) => isCode(value))
  return `/${path}${pairs.length ? '?' : ''}${pairs.map((pair) => pair.map(encodeURIComponent).join('=')).join('&')}`
}
