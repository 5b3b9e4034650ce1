import { inject, onScopeDispose } from 'vue'
import { stored } from '@/platform/storage'
import { pageKey } from '@/shell/page'
import { getNowDate } from '@/utils/common'
import { plainCopy } from '@/utils/plainCopy'

const open = new Map<string, () => object | undefined>()
const left = new Map(Object.entries(stored.typed ?? {}))
delete stored.typed

// A phone that needs memory, for its camera perhaps, ends a page that nobody sees without telling it.
document.addEventListener('visibilitychange', () => {
  if (document.hidden) stored.typed = Object.fromEntries([...open].map(([key, form]) => [key, form()]))
  else delete stored.typed
})

/**
 * What was typed into this form when a reload or the end of the login closed it. It comes back once, to the same person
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
  })
  return typed as Partial<T> | undefined
}
