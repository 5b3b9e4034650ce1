import { computed, reactive } from 'vue'
import type { Answer } from '@/api/endpoints'
import { usePage } from '@/shell/page'
import { clashes, mergeTyped } from '@/utils/mergeTyped'
import { parseRecord } from '@/utils/parse'
import { plainCopy } from '@/utils/plainCopy'
import { lost } from '@/utils/request'
import { useLoad } from './useLoad'
import { useSubmit, type Submission } from './useSubmit'
import { useTyped } from './useTyped'

/**
 * The form of one record: of the one that the page was opened with, or of which it was told the id, else of a new one,
 * which is called what the user had searched for. What a page presets belongs into `fresh`, since what was typed before a
 * reload is laid over it; a function may begin with the stored record. `send` saves or deletes it and goes back to the
 * list, which then shows the change. If others have saved the record meanwhile, the form takes theirs and keeps what was
 * typed, and is sent once more.
 */
export function useRecordForm<T extends { id?: string }, Stored = T>(
  fresh?: T | ((stored?: Stored) => T),
  editTitle?: string,
  load?: (query: { reqId?: string }) => Promise<Answer>,
) {
  /** in answer to which question: a draft is not what is handed in */
  type Tried = { form: T; ask: unknown }
  const { query, back, below, setTitle } = usePage()
  const submit = useSubmit()
  const begin = (stored?: Stored) => (typeof fresh === 'function' ? fresh(stored) : ((stored ?? fresh ?? {}) as T))
  const opened = parseRecord<Stored & object>(query.str)
  const first = { ...begin(opened), ...(!opened && query.keyword && { name: query.keyword }) }
  const typed = useTyped(
    (): { form: T; begun: T; tried?: Tried } => ({ form, begun, tried }),
    (): boolean => !form.id,
  )
  const form = reactive({ ...first, ...typed?.form }) as T
  /** the record as others have left it: what differs from it was typed here */
  let begun = typed?.begun ?? plainCopy(first)
  /** what was sent last and has no answer, or none yet: the record may have it by now */
  let tried = typed?.tried

  /** what others have written where something was typed here too */
  let theirs: string[] = []
  function take(record: Stored) {
    const now = begin(record)
    // what has arrived without an answer is the user's own
    const others = clashes(tried?.form ?? form, begun, now)
    theirs = clashes(form, begun, now).filter((text) => others.includes(text))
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
  /** Whoever closes the app while it is on its way never learns whether it has arrived. */
  async function remember<A>(ask: unknown, send: () => Promise<A>) {
    const [before, former] = [lost, tried]
    tried = plainCopy({ form, ask }) as Tried
    try {
      return await send()
    } finally {
      if (lost === before) tried = former // it was answered
    }
  }
  /** What is sent again just as it was is recognised; a new record that was changed since would be there twice. */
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
        tried = undefined // also what got no answer at first
        submission.accepted?.()
      },
    })

  return {
    form,
    /** `<Loaded v-else :of="stored" />` stands in place of the form until it is `ready` */
    stored,
    ready: computed(() => !loads || Boolean(form.id)),
    /** the same as `send` for what does not lead back to the list */
    save,
    /** `status` is the state that the record has from then on */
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
