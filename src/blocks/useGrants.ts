import type { Answer } from '@/api/endpoints'
import { usePage } from '@/shell/page'
import { useListPage } from './useListPage'
import type { Load } from './usePagedList'
import { useSubmit, type Submission } from './useSubmit'
import { useTicks } from './useTicks'

export interface Grant {
  id: string
  name: string
  /** heading of its group */
  group?: string
}

interface Options<Row extends Grant> {
  /** loads all rows to choose from */
  rows: Load<Row>
  /** loads the stored choice after the rows: only the ids, or also the revision of their record */
  stored: () => unknown[] | Promise<unknown[] | { ids: unknown[]; revision?: string }>
  /**
   * Returns how to send the choice, after which the page closes, or handles it itself. `rows` are the ticked ones,
   * `ids` also those whose rows have not been loaded.
   */
  save: (choice: { ids: string[]; names: string[]; rows: Row[]; revision?: string }) => Submission<Answer> | void
}

/**
 * A set that is saved as a whole, which removes all that isn't ticked. So nothing can be ticked before rows and stored
 * choice are loaded, and choices on further pages stay. `<TickGroups :grants="grants" />` shows it.
 */
export function useGrants<Row extends Grant>({ rows: load, stored, save }: Options<Row>) {
  const { back, offer } = usePage()
  const submit = useSubmit()
  let known = false
  let revision: string | undefined
  let begun: string[] = []
  offer({ initData: takeStored }) // replaces the list's own: the first offer counts
  const list = useListPage<Row>(
    async (query) => {
      const answer = await load(query)
      if (!known) await takeStored()
      known = true
      return answer
    },
    { pageSize: 200 },
    'never',
  )
  const ticks = useTicks(list, { follow: true })
  /** Merges what colleagues have added or removed meanwhile with the user's ticks. */
  async function takeStored() {
    const found = await stored()
    const held = Array.isArray(found) ? { ids: found } : found
    revision = held.revision
    const now = held.ids.map(String)
    const mine = ticks.ids.value
    const taken = begun.filter((id) => !now.includes(id))
    const given = now.filter((id) => !begun.includes(id) && !mine.includes(id))
    ticks.set([...mine.filter((id) => !taken.includes(id)), ...given])
    begun = now
  }
  const ticked = () => list.rows.value.filter(ticks.isTicked)

  /** Changes ticks. Once all rows are loaded, drops those without a row. */
  function tick(change: () => void) {
    change()
    if (list.rows.value.length >= list.total.value) ticks.set(ticked().map(({ id }) => id))
  }

  function choice() {
    const rows = ticked()
    return save({ ids: ticks.ids.value, names: rows.map(({ name }) => name), rows, revision })
  }

  return {
    list,
    ticks,
    toggle: (row: Row) => tick(() => ticks.toggle(row)),
    toggleAll: () => tick(ticks.toggleAll),
    async save() {
      const sending = choice()
      if (!sending) return
      const send = async (text: string) => {
        await takeStored()
        return choice()!.send(text)
      }
      if (await submit({ ...sending, send })) back(1, 'initData')
    },
  }
}

export type Grants<Row extends Grant> = ReturnType<typeof useGrants<Row>>
