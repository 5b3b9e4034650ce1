import { hasInjectionContext, inject } from 'vue'
import type { Answer } from '@/api/endpoints'
import { answerTo, type Question } from '@/shell/dialog'
import { showFault } from '@/shell/fault'
import { withLoading, toast, toastSuccess } from '@/shell/feedback'
import { pageKey } from '@/shell/page'
import { callOn, isPageOpen, topPage } from '@/shell/stack'
import { lostAnswerCount } from '@/utils/request'
import { formOf, submitOnce, renewForm } from '@/utils/submissions'
import { successfulAnswer } from '@/utils/successfulAnswer'
import { keepTyped } from './useKeptInput'

export interface Submission<A extends Answer> {
  /** messages for invalid fields, in order; the first one is shown, with its row, and nothing is sent */
  check?: (string | false | null | undefined | 0)[]
  /** the confirming question; a function may load something for it */
  ask?: string | Question | (() => Promise<string>)
  loading?: string
  /** `text` is the answer to an editable question */
  send(text: string): Promise<A>
  /**
   * Merges the record that others have changed meanwhile, and returns their values of fields that were edited here,
   * too. Without it, the page reloads.
   */
  overtaken?(record: any): string[] | void | Promise<string[] | void>
  /**
   * Runs after a refusal, perhaps since others were quicker; queues reload here. It doesn't run after a lost answer:
   * the page then stays as it is, and the next tap sends exactly the same.
   */
  refused?(): unknown
  /** closes the popup, which keeps its input until the service has accepted it */
  accepted?(): void
  /** the message of success; an empty one shows none */
  toast?: string | ((answer: A) => string)
  /** how long the success is shown before the page goes on, in milliseconds */
  pause?: number
  /**
   * The form began on the page below and is complete with this one, so it is sent with the key of that page. It stays
   * unanswered until both pages have closed: if the app ends before, it comes back with everything that was sent. After
   * a lost answer, the next tap warns that the form may be stored already.
   */
  completes?: boolean
}

/** Includes failed submissions, which may have arrived. */
export let submissionCount = 0

/** Asked in place of `ask` when a form over two pages may be stored already, whether it was changed since or not. */
const resubmissionQuestion =
  '上次提交没有收到回复，可能已经保存。原样提交不会重复；如有修改，请先返回列表核对。确认提交?'

/**
 * Returns a function that submits a form once: until the request has failed or its pause is over, further taps are
 * ignored.
 */
export function useSubmit() {
  const own = hasInjectionContext() ? inject(pageKey, undefined) : undefined
  let busy = false

  return async function submit<A extends Answer>(form: Submission<A>): Promise<A | undefined> {
    const page = own ?? topPage.value!
    const first = (form.completes && page.below) || page
    if (busy || formOf(first).state === 'saved') return
    const wrong = form.check?.find(Boolean)
    if (wrong) {
      showFault(wrong)
      return
    }
    busy = true
    try {
      const asked = form.completes && formOf(first).state === 'unanswered' ? resubmissionQuestion : form.ask
      const question = typeof asked === 'function' ? await withLoading('加载中', asked()) : asked
      // asked even while another form is being sent: with weak reception, taps would do nothing for up to a minute
      const text = question && isPageOpen(page) ? await answerTo(question) : ''
      // the page may have closed meanwhile, if an earlier submission of the same form was slow and has succeeded after all
      if (text === undefined || !isPageOpen(page)) return
      const before = lostAnswerCount
      const sending = submitOnce(() => form.send(text), first)
      keepTyped()
      const answer = await successfulAnswer(withLoading(form.loading ?? '提交中', sending), async (record) => {
        if (!form.overtaken) return callOn(topPage.value!, 'initData')
        const theirs = (await form.overtaken(record)) ?? []
        const same = theirs.length ? `（对方填写的是：${theirs.join('、')}）` : ''
        toast(`有人刚修改了这条记录。您填写的内容已保留${same}，其余已更新，请核对后再次提交`, 5000)
      })
      submissionCount++
      if (answer && !form.completes) formOf(first).state = 'saved'
      keepTyped()
      if (!answer) {
        if (lostAnswerCount === before) void form.refused?.()
        return
      }
      form.accepted?.()
      const done = typeof form.toast === 'function' ? form.toast(answer) : (form.toast ?? '操作成功')
      if (done) toastSuccess(done)
      await new Promise((resolve) => setTimeout(resolve, form.pause ?? 500))
      renewForm(first)
      return answer
    } finally {
      busy = false
    }
  }
}
