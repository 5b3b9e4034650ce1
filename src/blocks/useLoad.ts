import { computed, shallowRef } from 'vue'
import type { Answer } from '@/api/endpoints'
import { succeeded } from '@/utils/succeeded'
import { isThere, useAsking } from './useAsking'

/**
 * One section of a page, rows or a record, that is loaded by itself: `<Loaded :of="section">` shows it, and how far it is
 * until then. What else is to be done with an answer stands in `arrived`, since it may come by a later try.
 */
export function useLoad<Data, Query = any>(
  load: (query: Query) => Promise<Answer<Data>>,
  initial: Data,
  arrived?: (data: Data) => void,
) {
  const data = shallowRef(initial)
  const { ask, ...asking } = useAsking(() => (data.value = initial))
  let last: Query

  async function reload(question: unknown): Promise<Data | undefined> {
    const take = (answer: Answer<Data>) => {
      data.value = answer.data ?? initial
      arrived?.(data.value)
    }
    return (await ask(question, () => succeeded(load(last)), take)) && data.value
  }

  return {
    ...asking,
    data,
    /** there is something to show, also while it is asked for anew */
    known: computed(() => isThere(data.value)),
    /** asked, and nothing is there */
    empty: computed(() => asking.answered.value && !isThere(data.value)),
    /** Gives what arrived, or nothing when it failed or was asked anew meanwhile. */
    reload(query = last) {
      last = query
      return reload({ query })
    },
    /** Reloads what must not stay when it may be wrong: a question that fails or takes long leaves nothing. */
    renew(query = last) {
      last = query
      return reload(undefined)
    },
  }
}
