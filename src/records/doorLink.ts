/**
 * The address that a door's code carries: a phone's camera opens the app with it, on the page that opens the door.
 * With a `key` it hands over the key that somebody shared.
 */
export function doorLink(app: string, sn: string, key?: string) {
  const door = `${app}/door?${new URLSearchParams({ sn, ...(key && { key }) })}`
  return `${app}/#/pagesA/wmj/login?q=${encodeURIComponent(door)}`
}

/** Reads a door's code, which may arrive URL-encoded a second time. A damaged code gives an empty `sn`. */
export function readDoorLink(link = ''): { sn: string; key?: string } {
  let text = link
  try {
    if (!link.includes('?')) text = decodeURIComponent(link)
  } catch {
    // a lone "%" is no code of ours
  }
  const fields = new URLSearchParams(text.split('?').slice(1).join('?').split('#')[0])
  return { sn: fields.get('sn') ?? '', key: fields.get('key') ?? undefined }
}
