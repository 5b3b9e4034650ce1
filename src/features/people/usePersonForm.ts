import type { Answer } from '@/api/endpoints'
import { useRecordForm } from '@/blocks/useRecordForm'
import type { Counterpart } from '@/records/tenant'
import { usePage } from '@/shell/page'
import { stack } from '@/shell/stack'
import { hasManagerOwnRight } from '@/utils/session'
import { sameNumberQuestion } from './sameNumber'

interface Settings<P> {
  /** the values of a new record */
  fresh: P
  editTitle: string
  detail: (body: object) => Promise<Answer<P | null>>
  list: (query: object) => Promise<Answer<P[]>>
  add: (person: P) => Promise<Answer>
  update: (person: P) => Promise<Answer>
  /** messages for invalid fields, in their order */
  faults: (person: P) => (string | false | undefined)[]
}

/** The form of an owner or a tenant; `<PersonForm :of="person">` holds its rows. */
export function usePersonForm<P extends Counterpart>({
  fresh,
  editTitle,
  detail,
  list,
  add,
  update,
  faults,
}: Settings<P>) {
  const { query } = usePage()
  /** adds whether the user may change the responsible member */
  const known = (person: P) => ({ ...person, isShowState: hasManagerOwnRight(person.fkEnterpriseEmpId) })
  const { form, stored, ready, send } = useRecordForm<P & { isShowState?: boolean }>(
    (person) => (person ? known(person) : query.id ? ({} as P) : fresh),
    editTitle,
    detail,
  )

  return {
    form,
    stored,
    ready,
    add: () =>
      send({
        check: faults(form),
        ask: () => sameNumberQuestion(form.tel, (keyWord) => list({ keyWord }), '确认提交?'),
        send: () => add(form),
      }),
    save: () => send({ check: faults(form), ask: '确认保存?', loading: '保存中', send: () => update(form) }),
    /** Deletes the person, and skips their page on the way back to the list. */
    remove() {
      const ask = `确认删除"${form.name}"?`
      const pages = stack.at(-2)?.info.path.endsWith('/detail') ? 2 : 1
      return send({ ask, loading: '删除中', send: () => update({ ...form, status: 0 }) }, pages)
    },
  }
}
