import type { Ref } from 'vue'
import { leaseApi } from '@/api/leaseApi'
import { useCompanyFilter } from '@/blocks/useCompanyFilter'
import { useListPage } from '@/blocks/useListPage'
import { noCompany } from '@/components/selectCompany/company'
import { roomGroupings, type RoomGroup } from '@/records/roomBoard'

type BoardQuery = Record<string, unknown>
export type ShownGroup = RoomGroup & { id: string; query: BoardQuery }

interface Settings {
  beside?: (query: BoardQuery) => unknown
  end?: 'never'
  /** the text in the search field, which is sent along whenever a filter changes */
  typed?: Ref<string>
}

/** The rooms of one kind in groups. `narrow` changes the filters, `choose` the company. */
export function useRoomBoard(query: BoardQuery, { typed, ...settings }: Settings = {}) {
  async function load(asked: BoardQuery) {
    const answer = await leaseApi.listHouse<RoomGroup[]>(asked)
    const question = { ...asked, pageNo: 1 }
    // an unfolded group stays so until the query changes
    const idOf = (group: RoomGroup) => JSON.stringify([group.buildId, group.buildUnitNameLayerNo, question])
    return { ...answer, data: answer.data?.map((group) => ({ ...group, id: idOf(group), query: question })) }
  }
  const [{ id: showType, name: showTypeName }] = roomGroupings
  const fixed = { pageSize: 6, houseName: '', status: 1, showType, showTypeName, fkCompanyName: noCompany.name }
  const groups = useListPage<ShownGroup, BoardQuery>(load, { ...fixed, ...query }, settings)
  const narrow = (patch: BoardQuery) => groups.reload({ ...(typed && { houseName: typed.value }), ...patch })
  const { company, choose } = useCompanyFilter((chosen, fkCompanyName) => narrow({ ...chosen, fkCompanyName }))
  return { groups, narrow, company, choose }
}
