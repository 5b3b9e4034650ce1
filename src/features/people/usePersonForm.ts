import type { Answer } from '@/api/endpoints'
import { useRecordForm } from '@/blocks/useRecordForm'
import type { Counterpart } from '@/records/tenant'
import { usePage } from '@/shell/page'
import { stack } from '@/shell/stack'
import { hasManagerOwnRight } from '@/utils/session'
import { sameNumber } from './sameNumber'

interface Settings<P> {
  /** what a new one begins with */
  fresh: P
  editTitle: string
  detail: (body: object) => Promise<Answer<P | null>>
  list: (query: object) => Promise<Answer<P[]>>
  add: (person: P) => Promise<Answer>
  update: (person: P) => Promise<Answer>
  /** what is wrong, in the order in which the user is told */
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
  /** with whether the user may say who looks after them */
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
        ask: () => sameNumber(form.tel, (keyWord) => list({ keyWord }), '确认提交?'),
        send: () => add(form),
      }),
    save: () => send({ check: faults(form), ask: '确认保存?', loading: '保存中', send: () => update(form) }),
    /** Leads past the person's own page, back to the list. */
    remove() {
      const ask = `确认删除"${form.name}"?`
      const pages = stack.at(-2)?.info.path.endsWith('/detail') ? 2 : 1
      return send({ ask, loading: '删除中', send: () => update({ ...form, status: 0 }) }, pages)
    },
  }
}
