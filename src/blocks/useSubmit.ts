import type { Answer } from '@/api/endpoints'
import { ask, type Question } from '@/shell/dialog'
import { loading, toast, toastSuccess } from '@/shell/feedback'
import { succeeded } from '@/utils/succeeded'

export interface Submission<A extends Answer> {
  /** what is wrong with the form, in order; the first text is shown and nothing is sent */
  check?: (string | false | null | undefined | 0)[]
  ask?: string | Question
  loading?: string
  send(): Promise<A>
  /** what is said of the success; an empty text says nothing */
  toast?: string
  /** how long the success can be read before the page goes on, in milliseconds */
  pause?: number
}

/** How often anything was sent. Also what failed may have arrived, or tells of a record that others have changed. */
export let sent = 0

/** Saves once: from the confirmation until the request has failed, or its pause is over, nothing is sent again. */
export function useSubmit() {
  let busy = false

  return async function submit<A extends Answer>(form: Submission<A>): Promise<A | undefined> {
    if (busy) return
    const fault = form.check?.find(Boolean)
    if (fault) {
      toast(fault)
      return
    }
    busy = true
    try {
      if (form.ask && !(await ask(form.ask))) return
      const answer = await succeeded(loading(form.loading ?? '提交中', form.send()))
      sent++
      if (!answer) return
      if (form.toast !== '') toastSuccess(form.toast ?? '操作成功')
      await new Promise((resolve) => setTimeout(resolve, form.pause ?? 500))
      return answer
    } finally {
      busy = false
    }
  }
}
