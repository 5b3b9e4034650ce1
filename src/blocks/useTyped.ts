import { inject, onScopeDispose } from 'vue'
import { stored } from '@/platform/storage'
import { pageKey } from '@/shell/page'
import { getNowDate } from '@/utils/common'
import { plainCopy } from '@/utils/plainCopy'

const open = new Map<string, () => object | undefined>()
/** of an earlier run of the app today, or of a login that has ended */
const left = new Map(Object.entries(stored.typed ?? {}).filter(([key]) => key.startsWith(`["${getNowDate()}`)))

function keep() {
  stored.typed = Object.fromEntries([...left, ...[...open].map(([key, form]) => [key, form()] as const)])
}
// A phone that needs memory, for its camera perhaps, ends a page that nobody sees without telling it.
document.addEventListener('visibilitychange', () => document.hidden && keep())

/**
 * What was typed into this form when the end of the app or of the login closed it. It comes back once, to the same person
 * on the same page, and only on that day: forms begin with today's date. `form` gives the record as it stands, or
 * nothing while it is not worth keeping.
 */
export function useTyped<T extends object>(form: () => T | undefined): Partial<T> | undefined {
  const page = inject(pageKey)
  const key = JSON.stringify([getNowDate(), stored.houseUserInfo?.phone, page?.info.path, page?.query])
  const typed = left.get(key)
  left.delete(key)
  open.set(key, form)
  onScopeDispose(() => {
    open.delete(key)
    const record = form()
    if (record && !stored.mobileInfo?.token) left.set(key, plainCopy(record))
    if (stored.typed) keep()
  })
  return typed as Partial<T> | undefined
}
