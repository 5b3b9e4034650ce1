import { stored } from '@/platform/storage'
import { isOpen, top, type Opened } from '@/shell/stack'

interface Sent {
  number: string
  /** the page that it was sent from; of an earlier run of the app nobody knows it */
  page?: Opened
  succeeded?: boolean
  /** got no answer, and may have arrived all the same: how many answers were lost by then */
  lost?: number
  /** holds a password: what tells it from others would tell the password too */
  secret?: boolean
}

const aDay = 86_400_000
const isNew = (number: string) => Date.now() - parseInt(number) < aDay

/**
 * Each submission has a number of its own, by which the service knows it when it arrives again. It keeps it until it has
 * succeeded: browsers send by themselves once more what got no answer, and people do when the line is back, or when the
 * app has begun anew.
 */
const numbers = new Map<string, Sent>(
  Object.entries(stored.unanswered ?? {})
    .filter(([, number]) => isNew(number))
    .map(([question, number]) => [question, { number }]),
)
function keep() {
  const left = [...numbers].filter(([, { secret }]) => !secret)
  if (left.length) stored.unanswered = Object.fromEntries(left.map(([question, { number }]) => [question, number]))
  else delete stored.unanswered
}

/** A few figures stand for what was sent. */
function digest(text: string) {
  let sum = 0x811c9dc5
  for (let at = 0; at < text.length; at++) sum = Math.imul(sum ^ text.charCodeAt(at), 0x01000193)
  return `${text.length}.${sum >>> 0}`
}

/** the pages on which something is being submitted */
const submitting: (Opened | undefined)[] = []

/** What `send` asks for is done once, however often it arrives. */
export async function once<T>(send: () => Promise<T>): Promise<T> {
  const page = top.value
  submitting.push(page)
  try {
    return await send()
  } finally {
    submitting.splice(submitting.indexOf(page), 1)
  }
}

/** What is sent gets its number here, if it belongs to a submission. */
export function numbered(question: string): Sent | undefined {
  if (!submitting.includes(top.value)) return
  // the same words in another team are another submission
  const key = digest(`${stored.houseUserInfo?.enterpriseId} ${question}`)
  // phones in the same network load the app over plain http, where there is no `randomUUID`
  const fresh = () => [Date.now(), ...crypto.getRandomValues(new Uint32Array(2))].join('-')
  const known: Sent = numbers.get(key) ?? { number: fresh() }
  const sent = Object.assign(known, { page: top.value, secret: /passw|pwd/i.test(question), succeeded: false })
  numbers.set(key, sent)
  keep()
  return sent
}

const sentFrom = (page?: Opened) => [...numbers].filter(([, sent]) => page && sent.page === page && !sent.secret)

/**
 * They are kept with what is typed on the page, also once that is closed: a form may send what has changed by then, such
 * as the account's balance, so that the same transfer typed again is another text, and would be paid twice.
 */
export const numbersOf = (page?: Opened) =>
  Object.fromEntries(sentFrom(page).map(([question, { number }]) => [question, number]))

/** Whether something that was sent from this page may have arrived, and nothing that has loaded since would tell. */
export const mayHaveArrived = (page: Opened | undefined, before: number) =>
  sentFrom(page).some(([, { lost = 0 }]) => lost > before)

/** The page's form is open again, and goes on with the numbers that were kept with it. */
export function useNumbers(own: Record<string, string>, page?: Opened) {
  for (const [question, number] of Object.entries(own)) numbers.set(question, { number, page, lost: Infinity })
  keep()
}
/** Whatever is sent from this page from now on is meant anew. */
export function forgetNumbers(page?: Opened) {
  for (const [question] of sentFrom(page)) numbers.delete(question)
  keep()
}

/** the pages that show a success, and go on after it: what was typed there is stored, and nobody needs it again */
export const succeededOn = new Set<Opened | undefined>()

/**
 * All of a submission has succeeded. Who sends the same from now on means it, also what got no answer on a page that is
 * closed: lists show by now what had arrived. An earlier run of the app has left no page, but perhaps a form to go on with;
 * one that its user had closed brings its numbers along.
 */
export function settle() {
  const begun = Object.values(stored.typed ?? {}).some((form) => form && !form.closed)
  for (const [question, { page, succeeded }] of numbers)
    if (succeeded || (page ? !isOpen(page) : !begun)) numbers.delete(question)
  keep()
}
