/** A page with its query as text: addresses, and the ready links that the service sends. */

const decode = (text: string) => {
  try {
    return decodeURIComponent(text)
  } catch {
    return text // a lone "%" is a percent sign
  }
}

/** Some links carry "&key=value" without any "?". An outside address names no page and so opens none. */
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

/** Ids and codes may stand in an address; names, phone and identity numbers and whole records may not. */
const isCode = (value: string) => /^[\w,.:-]{0,40}$/.test(value) && !/^(1\d{10}|\d{17}[\dX])$/.test(value)

export function writeLink(path: string, query: Record<string, string>) {
  const pairs = Object.entries(query).filter(([, value]) => isCode(value))
  return `/${path}${pairs.length ? '?' : ''}${pairs.map((pair) => pair.map(encodeURIComponent).join('=')).join('&')}`
}
