import type { Answer } from '@/api/endpoints'
import { usePage } from '@/shell/page'
import { useListPage } from './useListPage'
import type { Load } from './usePagedList'
import { useSubmit, type Submission } from './useSubmit'
import { useTicks } from './useTicks'

export interface Grant {
  id: string
  name: string
  /** what it stands under */
  group?: string
}

interface Options<Row extends Grant> {
  /** all there is to choose from */
  rows: Load<Row>
  /** what is chosen now, asked for after the rows: the ids alone, or with the state of the record that holds them */
  stored: () => unknown[] | Promise<unknown[] | { ids: unknown[]; revision?: string }>
  /**
   * Either says how the choice is sent, which then closes the page, or does something with it itself. `rows` are the
   * ticked ones, `ids` also those whose rows have not been loaded.
   */
  save: (choice: { ids: string[]; names: string[]; rows: Row[]; revision?: string }) => Submission<Answer> | void
}

/**
 * A set that is saved whole: what is not ticked is taken away. So nothing can be ticked before both the rows and the
 * stored choice are there, and what stands on pages not loaded yet stays chosen. `<TickGroups :grants="grants" />` shows it.
 */
export function useGrants<Row extends Grant>({ rows: load, stored, save }: Options<Row>) {
  const { back, offer } = usePage()
  const submit = useSubmit()
  let known = false
  let revision: string | undefined
  let begun: string[] = []
  offer({ initData: takeStored }) // before the list's own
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
  /** What colleagues have given or taken away meanwhile holds, and so does what was ticked here. */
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

  /** Once all rows are there, a tick lets go of what has no row any more. */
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
