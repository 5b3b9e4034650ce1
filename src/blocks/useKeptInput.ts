import { inject, onScopeDispose } from 'vue'
import { phoneStorage, type TypedForm } from '@/platform/storage'
import { ask } from '@/shell/dialog'
import { hasWaitingUploads } from '@/shell/fault'
import { toast } from '@/shell/feedback'
import { footerKey, pageKey, usePage } from '@/shell/page'
import { replacePage } from '@/shell/stack'
import { formatDate, getNowDate } from '@/utils/common'
import { plainCopy } from '@/utils/plainCopy'
import { formOf, isKnown, renewForm } from '@/utils/submissions'

type FormReader = () => TypedForm | undefined
const openForms = new Map<string, FormReader>()

/** forms of an earlier run of the app or of a login that has ended, and those that were closed before their answer came */
const closedForms = new Map(
  Object.entries(phoneStorage.typed ?? {}).map(([place, form]): [string, FormReader] => [
    place,
    // another tab may have saved the form since; only with its key can it be submitted again and not be stored twice
    () => (form?.key ? form : phoneStorage.typed?.[place]),
  ]),
)

// An earlier version kept several keys for each form. Without them, what was sent would be stored a second time.
for (const [place, form] of closedForms)
  if (Object.keys((form() as { numbers?: object })?.numbers ?? {}).length) closedForms.delete(place)
delete (phoneStorage as { unanswered?: unknown }).unanswered

/** The place of a form without the day on which it was opened. */
const withoutDay = (place: string) => place.slice('["2026-12-25"'.length)
/**
 * Whether a form still comes back: on its day, since forms begin with today's date, and later only a new record without
 * an answer, which asks first.
 */
const comesBack = (place: string, form?: TypedForm) =>
  form && (place.startsWith(`["${getNowDate()}`) || (form.isNew && isKnown(form.key)))

/**
 * Stores all open and closed forms of this tab. If the phone's storage was cleared, the closed ones are gone. What other
 * tabs have begun since isn't among them: a form that was sent there must not come back here, or it is stored twice.
 */
export function keepTyped(place?: string, closed?: FormReader) {
  if (!phoneStorage.typed) closedForms.clear()
  if (place && closed) closedForms.set(place, closed)
  for (const [place, form] of closedForms) if (!comesBack(place, form())) closedForms.delete(place)
  phoneStorage.typed = Object.fromEntries([...closedForms, ...openForms].map(([place, form]) => [place, form()]))
}
// A phone that needs memory, perhaps for its camera, ends a hidden page without telling it.
document.addEventListener('visibilitychange', () => document.hidden && keepTyped())

/**
 * Returns what was typed into this form before the end of the app or of the login closed it. It comes back once, to the
 * same user on the same page of the same team, and only on that day. `form` returns the record as it stands, or nothing
 * until it has loaded. The form of a new record (`isNew`) that got no answer is kept for a week, even if its user closes
 * it; opened again, it asks whether to go on with it. Pictures and videos that weren't uploaded yet don't come back, so
 * the user is told.
 */
export function useKeptInput<T extends object>(form: () => T | undefined, isNew = () => false): Partial<T> | undefined {
  const page = inject(pageKey)!
  const { phone, enterpriseId } = phoneStorage.houseUserInfo ?? {}
  const place = JSON.stringify([getNowDate(), phone, enterpriseId, page.info.path, page.query])
  const [before = '', kept] =
    [...closedForms].find(([other, form]) => withoutDay(other) === withoutDay(place) && comesBack(other, form())) ?? []
  const typed = phoneStorage.typed && kept?.()
  closedForms.delete(before)
  const isUnanswered = () => formOf(page).state === 'unanswered'
  const footer = inject(footerKey)
  const now = (): TypedForm | undefined => {
    if (formOf(page).state === 'saved') return
    const record = form()
    if (!record) return typed
    const lacksFile = typed?.lacksFile || hasWaitingUploads(footer?.value?.parentElement)
    return { record, lacksFile, ...(isUnanswered() && { key: formOf(page).key, isNew: isNew() }) }
  }
  openForms.set(place, now)

  async function offerNew() {
    const day = formatDate(parseInt(formOf(page).key)) // when it was first sent
    const content = `${day}的提交没有收到回复，可能已经保存。原样继续提交不会重复；已撤回的请重新填写。`
    if (!(await ask({ content, cancelText: '继续提交', confirmText: '重新填写' }))) return
    renewForm(page)
    replacePage(page, page.info.path, page.query)
  }
  function tellOfFile() {
    const text = '有图片或视频未上传成功，请重新添加'
    toast(text)
    setTimeout(toast, 1000, text) // without a connection, the message of a failed request takes its place at once
  }
  if (typed?.key) Object.assign(formOf(page), { key: typed.key, state: 'unanswered', lost: Infinity })
  // not below the second page of a form: with a new key, what stands there would be stored again
  let asks = typed?.isNew
  usePage().on('show', () => {
    if (asks) void offerNew()
    asks = false
    if (!typed?.lacksFile) return
    typed.lacksFile = false
    tellOfFile()
  })

  onScopeDispose(() => {
    openForms.delete(place)
    const last = now()
    const copy = last && (last.isNew || !phoneStorage.mobileInfo?.token) ? plainCopy(last) : undefined
    keepTyped(place, copy && (() => (copy.isNew && !isUnanswered() ? undefined : copy))) // its answer may still come
  })
  return typed?.record as Partial<T> | undefined
}
