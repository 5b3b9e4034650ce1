import { computed, hasInjectionContext, inject, onScopeDispose, ref, watch } from 'vue'
import { pageKey } from '@/shell/page'
import { lineBack } from '@/utils/line'
import { lost } from '@/utils/request'
import { formOf } from '@/utils/submissions'

/** How long what is shown may stay under another question, in ms. A quick answer takes its place without a flash. */
const patience = 400

/**
 * How a list or a section asks the service. Only the answer to the newest question counts. What answers another question
 * is forgotten when the new one fails or takes long; the same question, asked again, leaves what is shown. What failed is
 * asked again as soon as the line is back.
 */
export function useAsking(forget: () => void) {
  const state = ref<'new' | 'busy' | 'answered' | 'failed'>('new')
  const outdated = ref(false)
  let newest = 0
  let answered: string | undefined
  /** how many answers were lost when what is shown was asked for */
  let before = 0
  let again = (): unknown => undefined
  const drop = () => {
    answered = undefined
    outdated.value = false
    forget()
  }

  const page = hasInjectionContext() ? inject(pageKey, undefined) : undefined
  /** The page stays as it is while something that it has sent may have arrived: the next tap then sends just the same. */
  const stays = () => answered !== undefined && page !== undefined && formOf(page).lost > before
  watch(lineBack, () => state.value === 'failed' && !stays() && again())
  onScopeDispose(() => newest++, true) // nothing arrives for a page that is closed

  /**
   * Gives what was taken, or nothing when it failed or was asked anew meanwhile. A question that is `undefined` is like no
   * other: nothing of what is shown answers it.
   */
  async function ask<A>(question: unknown, send: () => Promise<A | undefined>, take: (answer: A) => void) {
    again = () => ask(question, send, take)
    const turn = ++newest
    const isNewest = () => turn === newest
    const lostByNow = lost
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
      if (isNewest()) state.value = 'answered' // whoever takes it may have asked on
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
    /** asks what was asked last */
    again: () => again(),
    clear() {
      newest++
      state.value = 'new'
      drop()
    },
    busy: computed(() => state.value === 'busy'),
    /** What is shown answers another query than the newest, whose answer is on its way. */
    outdated,
    /** The newest question came to nothing: what is not there may exist all the same. */
    failed: computed(() => state.value === 'failed'),
    answered: computed(() => state.value === 'answered'),
  }
}

/** Whether there is anything to show: rows, or a record with any field. */
export const isThere = (value: unknown) => Object.keys(value ?? {}).length > 0
