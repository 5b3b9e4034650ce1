import { computed, onScopeDispose, ref, shallowRef } from 'vue'
import type { Answer } from '@/api/endpoints'

/**
 * One section of a page, rows or a record, that is loaded by itself. Only the answer to the newest question counts; a
 * question that fails leaves what is shown. `clear` forgets it, with any answer still under way.
 */
export function useLoad<Data>(load: () => Promise<Answer<Data>>, initial: Data) {
  const data = shallowRef(initial)
  const state = ref<'new' | 'busy' | 'ended'>('new')
  let newest = 0
  onScopeDispose(() => newest++, true) // nothing arrives for a page that is closed

  return {
    data,
    busy: computed(() => state.value === 'busy'),
    /** asked, and nothing is there */
    empty: computed(() => state.value === 'ended' && !(Array.isArray(data.value) ? data.value.length : data.value)),
    /** Gives what arrived, or nothing when it failed or was asked anew meanwhile. */
    async reload(): Promise<Data | undefined> {
      const turn = ++newest
      state.value = 'busy'
      try {
        const answer = await load()
        if (turn === newest && Number(answer.code) === 200) return (data.value = answer.data ?? initial)
      } catch (error) {
        if (typeof error !== 'string') throw error // a text has been shown to the user
      } finally {
        if (turn === newest) state.value = 'ended'
      }
    },
    clear() {
      newest++
      data.value = initial
      state.value = 'new'
    },
  }
}
