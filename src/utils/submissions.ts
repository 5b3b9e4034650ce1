import { phoneStorage } from '@/platform/storage'
import { topPage, type OpenPage } from '@/shell/stack'

/**
 * A submission is stored once, however often it arrives: the service knows it by its idempotency key (`?once=`). The key
 * belongs to the form, which is the page that was opened:
 *
 * | the form is | from                     | until                            | the next tap                        |
 * | ----------- | ------------------------ | -------------------------------- | ----------------------------------- |
 * | new         | it opens, or `renewForm` | it sends                         | is done                             |
 * | unanswered  | it sends                 | the service answers              | is answered as before if it says    |
 * |             |                          |                                  | the same, else another submission   |
 * | saved       | all of it has succeeded  | the page goes on; then it is new | waits                               |
 *
 * A refusal changes nothing: a form that was unanswered before still is. `useKeptInput` keeps an unanswered form with its
 * key when the app or the login ends, and the form of a new record also when it is closed, until its key is forgotten.
 * Any other page shows what has arrived when it is opened again, and is new.
 */
interface Form {
  key: string
  state: 'new' | 'unanswered' | 'saved'
  /** the value of `lostAnswerCount` in `request.ts` after this form's last lost answer, or 0 */
  lost: number
}

const forms = new WeakMap<OpenPage, Form>()
const newForm = (): Form => ({
  // phones in the same network load the app over plain http, where there is no `randomUUID`
  key: [Date.now(), ...crypto.getRandomValues(new Uint32Array(2))].join('-'),
  state: 'new',
  lost: 0,
})
export function formOf(page: OpenPage) {
  const form = forms.get(page) ?? newForm()
  forms.set(page, form)
  return form
}

/** Whether the service still knows an idempotency key, which begins with the time when it was first sent. */
export const isKnown = (key = '') => Date.now() - parseInt(key) < 7 * 86_400_000

/** Makes the form new: even if it sends the same again, that is another submission. */
export const renewForm = (page: OpenPage) => void forms.set(page, newForm())

/** the forms that are being sent, by the page on top */
const sending = new Map<OpenPage, Form>()

/** Whether a form is being sent, perhaps by a page that its user has closed meanwhile. */
export const isSending = () => sending.size > 0

/** Gives all requests of `send` an idempotency key. */
export async function submitOnce<T>(send: () => Promise<T>, page = topPage.value!): Promise<T> {
  const shown = topPage.value!
  sending.set(shown, formOf(page))
  try {
    return await send()
  } finally {
    sending.delete(shown)
  }
}

/**
 * Replaces the last part of the form's key, which never leaves the phone, by a hash of that part and the text, so that
 * other requests of the same form have other keys. A hash of the text alone would reveal passwords in the service's log.
 */
const keyFor = (form: Form, text: string) =>
  form.key.replace(/\d+$/, (secret) => {
    let hash = Number(secret)
    for (let at = 0; at < text.length; at++) hash = Math.imul(hash ^ text.charCodeAt(at), 0x01000193)
    return String(hash >>> 0)
  })

/** Called for each request. Returns its key and what to call after a failure, if the request belongs to a submission. */
export function trackSubmission(text: string) {
  const form = sending.get(topPage.value!)
  if (!form) return
  const { state } = form
  if (state === 'new') form.key = newForm().key // the page may have been open for days
  form.state = 'unanswered'
  return {
    // the same text in another team is another submission
    once: keyFor(form, `${phoneStorage.houseUserInfo?.enterpriseId} ${text}`),
    lost: (lost: number) => (form.lost = lost),
    /**
     * The service stores nothing of a refused request. A new key, unless something else may have arrived under the old
     * one, also keeps the passwords that somebody tries one after another from being compared by their hashes.
     */
    refused: () => state === 'unanswered' || Object.assign(form, newForm()),
  }
}
