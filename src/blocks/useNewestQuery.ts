import { computed, hasInjectionContext, inject, onScopeDispose, ref, watch } from 'vue'
import { pageKey } from '@/shell/page'
import { reconnections } from '@/utils/line'
import { lostAnswerCount } from '@/utils/request'
import { formOf } from '@/utils/submissions'

/**
 * How long data of the former query stays visible, in milliseconds, so that a quick answer replaces it without a flash.
 */
const patience = 400

/**
 * Loads a list or a section. Only the answer to the newest query counts. Data of a former query is removed if the new
 * one fails or takes long; repeating the same query keeps it. A failed query is repeated once the connection is back.
 */
export function useNewestQuery(forget: () => void) {
  const state = ref<'new' | 'busy' | 'answered' | 'failed'>('new')
  const outdated = ref(false)
  let newest = 0
  let answered: string | undefined
  /** the number of lost answers when the shown data was requested */
  let before = 0
  let again = (): unknown => undefined
  const drop = () => {
    answered = undefined
    outdated.value = false
    forget()
  }

  const page = hasInjectionContext() ? inject(pageKey, undefined) : undefined
  /**
   * Whether to keep the data, since a submission of the page may have arrived without an answer: the next tap then
   * sends exactly the same.
   */
  const stays = () => answered !== undefined && page !== undefined && formOf(page).lost > before
  watch(reconnections, () => state.value === 'failed' && !stays() && again())
  onScopeDispose(() => newest++, true) // ignores answers after the page was closed

  /**
   * Runs a query. Returns its answer, or nothing if it failed or a newer one has started. With `undefined` as query,
   * the shown data always counts as outdated.
   */
  async function ask<A>(question: unknown, send: () => Promise<A | undefined>, take: (answer: A) => void) {
    again = () => ask(question, send, take)
    const turn = ++newest
    const isNewest = () => turn === newest
    const lostByNow = lostAnswerCount
    const key = JSON.stringify(question)
    const shownIsOther = key === undefined || (answered !== undefined && answered !== key)
    const dropOther = () => isNewest() && shownIsOther && drop()
    function fail() {
      if (!isNewest()) return
      dropOther()
      state.value = 'failed'
    }

    state.value = 'busy'
    outdated.value = shownIsOther
    const timer = setTimeout(dropOther, patience)
    try {
      const answer = await send()
      if (answer === undefined) fail()
      if (answer === undefined || !isNewest()) return
      take(answer)
      answered = key
      outdated.value = false
      before = lostByNow
      if (isNewest()) state.value = 'answered' // `take` may have started another query
      return answer
    } catch (error) {
      fail()
      throw error
    } finally {
      clearTimeout(timer)
    }
  }

  return {
    ask,
    /** repeats the last query */
    again: () => again(),
    clear() {
      newest++
      state.value = 'new'
      drop()
    },
    busy: computed(() => state.value === 'busy'),
    /** True while the shown data belongs to a former query. */
    outdated,
    /** The newest query failed, so missing data may exist all the same. */
    failed: computed(() => state.value === 'failed'),
    answered: computed(() => state.value === 'answered'),
  }
}

/** Whether there is anything to show: rows, or a record with any field. */
export const isThere = (value: unknown) => Object.keys(value ?? {}).length > 0
