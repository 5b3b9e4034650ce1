/*
 * Deletes records from the root store only where they still hold the exact values listed here, so
 * a second run finds nothing more to remove.
 */
import type { Change } from '../kernel/changes'

/**
 * Part of the compared values: with another prefix, neither the operator nor the videos would
 * match.
 */
const pictures = 'upload/other/'

const madeUp = Object.entries({
  phone: '4008207120',
  mail: 'service@example.com',
  address: '上海市浦东新区云栖路88号3幢1201室',
  logo: `${pictures}appLogo108.png`,
  softNess: `${pictures}certificate-1.png,${pictures}certificate-2.png`,
  trademark: `${pictures}certificate-3.png`,
  icp: `${pictures}certificate-4.png`,
  businessLicense: `${pictures}certificate-5.png`,
  qrVideo: `${pictures}qrVideo.png`,
  qrGzh: `${pictures}qrGzh.png`,
})

/** Removes the sample's made-up operator and its empty videos. */
export const change: Change = (root) => {
  // One edited field, such as a new phone, is enough to keep the record; fields outside the list
  // don't count.
  for (const operator of root.all('SystemInfo'))
    if (madeUp.every(([field, value]) => operator[field] === value)) root.remove('SystemInfo', operator.id)
  // The url alone decides here, so a changed title doesn't keep a video.
  for (const { id } of root.by('HelpVideo', 'url', `${pictures}help.webm`)) root.remove('HelpVideo', id)
}
