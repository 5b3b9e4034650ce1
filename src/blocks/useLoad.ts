import { computed, onScopeDispose, ref, shallowRef } from 'vue'
import type { Answer } from '@/api/endpoints'
import { succeeded } from '@/utils/succeeded'

/** How long what is shown may stay while it is asked for anew, in ms. A quick answer takes its place without a flash. */
const patience = 400

/**
 * One section of a page, rows or a record, that is loaded by itself. Only the answer to the newest question counts; a
 * question that fails leaves what is shown. `clear` forgets it, with any answer still under way.
 */
export function useLoad<Data>(load: () => Promise<Answer<Data>>, initial: Data) {
  const data = shallowRef(initial)
  const state = ref<'new' | 'busy' | 'ended'>('new')
  let newest = 0
  onScopeDispose(() => newest++, true) // nothing arrives for a page that is closed

  /** Gives what arrived, or nothing when it failed or was asked anew meanwhile. */
  async function reload(): Promise<Data | undefined> {
    const turn = ++newest
    state.value = 'busy'
    try {
      const answer = await succeeded(load())
      if (answer && turn === newest) return (data.value = answer.data ?? initial)
    } finally {
      if (turn === newest) state.value = 'ended'
    }
  }

  return {
    data,
    busy: computed(() => state.value === 'busy'),
    /** asked, and nothing is there */
    empty: computed(() => state.value === 'ended' && !(Array.isArray(data.value) ? data.value.length : data.value)),
    reload,
    /** Reloads what must not stay when it may be wrong: a question that fails or takes long leaves nothing. */
    async renew() {
      const answer = reload()
      const turn = newest
      const forget = () => {
        if (turn === newest) data.value = initial
      }
      const timer = setTimeout(forget, patience)
      try {
        const came = await answer
        if (came === undefined) forget()
        return came
      } finally {
        clearTimeout(timer)
      }
    },
    clear() {
      newest++
      data.value = initial
      state.value = 'new'
    },
  }
}
