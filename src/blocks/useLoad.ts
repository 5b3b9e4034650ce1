import { computed, shallowRef } from 'vue'
import type { Answer } from '@/api/endpoints'
import { successfulAnswer } from '@/utils/successfulAnswer'
import { isThere, useNewestQuery } from './useNewestQuery'

/**
 * Loads one section of a page, rows or a record. `<Loaded :of="section">` shows it, or its progress. Handle answers in
 * `arrived`, since they may also come from a retry.
 */
export function useLoad<Data, Query = any>(
  load: (query: Query) => Promise<Answer<Data>>,
  initial: Data,
  arrived?: (data: Data) => void,
) {
  const data = shallowRef(initial)
  const { ask, ...asking } = useNewestQuery(() => (data.value = initial))
  let last: Query

  async function reload(question: unknown): Promise<Data | undefined> {
    const take = (answer: Answer<Data>) => {
      data.value = answer.data ?? initial
      arrived?.(data.value)
    }
    return (await ask(question, () => successfulAnswer(load(last)), take)) && data.value
  }

  return {
    ...asking,
    data,
    /** there is data to show, even while it is reloaded */
    known: computed(() => isThere(data.value)),
    /** answered, but without data */
    empty: computed(() => asking.answered.value && !isThere(data.value)),
    /** Returns the data; undefined if the request failed or was replaced by a newer one. */
    reload(query = last) {
      last = query
      return reload({ query })
    },
    /**
     * Like `reload`, but removes the old data if the request fails or takes long, for data that must not be outdated.
     */
    renew(query = last) {
      last = query
      return reload(undefined)
    },
  }
}
