import { createHash } from 'node:crypto'
import { compareSeen } from '../kernel/overtaken'
import type { World } from '../kernel/world'
import { namesOf } from './approvals'
import { paymentsUnder } from './bills'

/**
 * What a row that is decided on stands for at this moment, in a few letters: they change with its record, and with the
 * payments that its amount is made of. Rows bring them as `seen`, and decisions send them back.
 */
export function seenOf(w: World, id: string) {
  const revisions = [w.find(id)?.doc, ...paymentsUnder(w, id)].map((doc) => doc?.revision)
  return `${id}.${createHash('sha256').update(revisions.join()).digest('base64url').slice(0, 8)}`
}

/** What was decided on and is no longer as it was seen, by name. Of a single record its revision says as much. */
compareSeen(({ objPayFlow, ...body }, w) => {
  const { seen } = { ...objPayFlow, ...body }
  // a form that sends back a whole row has its text, and is compared by its revision
  const tokens = (Array.isArray(seen) ? seen : []).filter(Boolean).map(String)
  const changed = tokens.flatMap((token) => {
    const [id = ''] = token.split('.')
    return [seenOf(w, id), w.find(id)?.doc.revision].includes(token) ? [] : [id]
  })
  return changed.length ? namesOf(w, changed) : ''
})
