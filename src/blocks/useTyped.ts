import { inject, onScopeDispose } from 'vue'
import { stored, type TypedForm } from '@/platform/storage'
import { ask } from '@/shell/dialog'
import { pageKey } from '@/shell/page'
import { replace } from '@/shell/stack'
import { getNowDate } from '@/utils/common'
import { plainCopy } from '@/utils/plainCopy'
import { forgetNumbers, numbersOf, succeededOn, useNumbers } from '@/utils/submissions'

type Keep = () => TypedForm | undefined
const open = new Map<string, Keep>()

/** of an earlier run of the app, of a login that has ended, or closed before its answer came */
const left = new Map(Object.entries(stored.typed ?? {}).map(([key, form]): [string, Keep] => [key, () => form]))

function keep() {
  const today = [...left].filter(([key]) => key.startsWith(`["${getNowDate()}`))
  stored.typed = Object.fromEntries([...today, ...open].map(([key, form]) => [key, form()]))
}
if (stored.typed) keep()
// A phone that needs memory, for its camera perhaps, ends a page that nobody sees without telling it.
document.addEventListener('visibilitychange', () => document.hidden && keep())

/**
 * What was typed into this form when the end of the app or of the login closed it. It comes back once, to the same person
 * on the same page of the same team, and only on that day: forms begin with today's date. `form` gives the record as it
 * stands, or nothing while it is not worth keeping. While it is `unanswered` it is kept when its user closes it, too, who
 * is asked on coming back whether to go on with it.
 */
export function useTyped<T extends object>(
  form: () => T | undefined,
  unanswered = () => false,
): Partial<T> | undefined {
  const page = inject(pageKey)
  const { phone, enterpriseId } = stored.houseUserInfo ?? {}
  const key = JSON.stringify([getNowDate(), phone, enterpriseId, page?.info.path, page?.query])
  // where the phone's storage was cleared, what was typed is meant to be gone, too
  const typed = stored.typed && left.get(key)?.()
  left.delete(key)
  const now = () => {
    const record = succeededOn.has(page) ? undefined : form()
    return record && { record, numbers: numbersOf(page) }
  }
  open.set(key, now)

  let dropped = false
  async function offerNew() {
    const content = '上次提交没有收到回复，可能已经保存。原样继续提交不会重复；已撤回的请重新填写。'
    if (!(await ask({ content, cancelText: '继续提交', confirmText: '重新填写' }))) return
    dropped = true
    forgetNumbers(page)
    replace(page!, page!.info.path, page!.query)
  }
  if (typed) useNumbers(typed.numbers, page)
  if (typed?.closed) void offerNew()

  onScopeDispose(() => {
    open.delete(key)
    const closed = unanswered() && !dropped
    const last = (closed || !stored.mobileInfo?.token) && now()
    if (last) {
      const copy = plainCopy({ ...last, closed })
      left.set(key, () => (closed && !unanswered() ? undefined : copy)) // its answer may still come
      forgetNumbers(page)
    }
    if (stored.typed || last) keep()
  })
  return typed?.record as Partial<T> | undefined
}
