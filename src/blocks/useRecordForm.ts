import { computed, reactive } from 'vue'
import type { Answer } from '@/api/endpoints'
import { usePage } from '@/shell/page'
import { clashingValues, mergeTyped } from '@/utils/mergeTyped'
import { parseRecord } from '@/utils/parse'
import { plainCopy } from '@/utils/plainCopy'
import { lostAnswerCount } from '@/utils/request'
import { useLoad } from './useLoad'
import { useSubmit, type Submission } from './useSubmit'
import { useKeptInput } from './useKeptInput'

/**
 * The form of one record: the one with which the page was opened, the one whose id is in its query, or a new one, which
 * is named after the user's search. Pass presets in `fresh`, since typed values from before a reload are merged into
 * it; a function may start from the stored record. `send` saves or deletes the record and goes back to the list, which
 * then shows the change. If others have saved it meanwhile, the form merges their changes, and the user submits again.
 * `ofToday` is for figures of one day: a new record without an answer isn't kept once its form is closed.
 */
export function useRecordForm<T extends { id?: string }, Stored = T>(
  fresh?: T | ((stored?: Stored) => T),
  editTitle?: string,
  load?: (query: { reqId?: string }) => Promise<Answer>,
  { ofToday = false } = {},
) {
  /** the form with its confirming question, since a draft differs from a submission */
  type Tried = { form: T; ask: unknown }
  const { query, back, below, setTitle } = usePage()
  const submit = useSubmit()
  const begin = (stored?: Stored) => (typeof fresh === 'function' ? fresh(stored) : ((stored ?? fresh ?? {}) as T))
  const opened = parseRecord<Stored & object>(query.str)
  const first = { ...begin(opened), ...(!opened && query.keyword && { name: query.keyword }) }
  const typed = useKeptInput(
    (): { form: T; begun: T; tried?: Tried } => ({ form, begun, tried }),
    (): boolean => !form.id && !ofToday,
  )
  const form = reactive({ ...first, ...typed?.form }) as T
  /** the record as last loaded; all differences from it were typed here */
  let begun = typed?.begun ?? plainCopy(first)
  /** the last submission without an answer, which may have been stored */
  let tried = typed?.tried

  /** values of others in fields that were edited here, too */
  let theirs: string[] = []
  function take(record: Stored) {
    const now = begin(record)
    // values that arrived without an answer are the user's own
    const others = clashingValues(tried?.form ?? form, begun, now)
    theirs = clashingValues(form, begun, now).filter((text) => others.includes(text))
    Object.assign(form, mergeTyped(form, begun, now))
    begun = plainCopy(now)
  }
  const stored = useLoad<Stored | null>(
    () => load!({ reqId: query.id }),
    null,
    (record) => record && take(record),
  )
  const loads = Boolean(load && (query.id || !fresh))
  if (loads) void stored.reload()
  if ((form.id || loads) && editTitle) setTitle(editTitle)

  async function overtaken(record: Stored) {
    if (loads) await stored.reload()
    else take(record)
    return theirs
  }
  /** Remembers a submission while it is under way, since the app may end before its answer. */
  async function remember<A>(ask: unknown, send: () => Promise<A>) {
    const [before, former] = [lostAnswerCount, tried]
    tried = plainCopy({ form, ask }) as Tried
    try {
      return await send()
    } finally {
      if (lostAnswerCount === before) tried = former // it was answered
    }
  }
  /** Whether a changed new record could be stored twice. The service recognises an unchanged one. */
  const mayBeThere = (ask: unknown) => tried && !form.id && JSON.stringify(tried) !== JSON.stringify({ form, ask })
  const save = <A extends Answer>(submission: Submission<A>) =>
    submit({
      overtaken,
      ...submission,
      ...(mayBeThere(submission.ask) && {
        ask: '上次提交没有收到回复，可能已经保存，请先返回列表核对。仍要再提交一份吗？',
      }),
      send: (text) => remember(submission.ask, () => submission.send(text)),
      accepted() {
        tried = undefined // also an earlier one without an answer
        submission.accepted?.()
      },
    })

  return {
    form,
    /** `<Loaded v-else :of="stored" />` stands in place of the form until it is `ready` */
    stored,
    ready: computed(() => !loads || Boolean(form.id)),
    /** like `send`, but stays on the page */
    save,
    /** `status` is the record's new state */
    async send<A extends Answer>(
      { status, ...submission }: Submission<A> & { status?: number },
      to: number | string = 1,
    ) {
      if (!(await save(submission))) return
      if (status && typeof to === 'number') below('savedAs', { status }, to)
      back(to, 'initData')
    },
  }
}
