import type { Ref } from 'vue'
import { leaseApi } from '@/api/leaseApi'
import { useCompanyFilter } from '@/blocks/useCompanyFilter'
import { useListPage } from '@/blocks/useListPage'
import { noCompany } from '@/components/selectCompany/company'
import { groupings, type RoomGroup } from '@/records/roomBoard'

type BoardQuery = Record<string, unknown>
export type ShownGroup = RoomGroup & { id: string; query: BoardQuery }

interface Settings {
  beside?: (query: BoardQuery) => unknown
  end?: 'never'
  /** the search text as it is typed, where any change of the question takes it along */
  typed?: Ref<string>
}

/** The rooms of one kind, group by group. `narrow` asks for others, `choose` for those of one company. */
export function useRoomBoard(query: BoardQuery, { typed, ...settings }: Settings = {}) {
  async function load(asked: BoardQuery) {
    const answer = await leaseApi.listHouse<RoomGroup[]>(asked)
    const question = { ...asked, pageNo: 1 }
    // a group that is unfolded stays so, unless something else is asked
    const idOf = (group: RoomGroup) => JSON.stringify([group.buildId, group.buildUnitNameLayerNo, question])
    return { ...answer, data: answer.data?.map((group) => ({ ...group, id: idOf(group), query: question })) }
  }
  const [{ id: showType, name: showTypeName }] = groupings
  const fixed = { pageSize: 6, houseName: '', status: 1, showType, showTypeName, fkCompanyName: noCompany.name }
  const groups = useListPage<ShownGroup, BoardQuery>(load, { ...fixed, ...query }, settings)
  const narrow = (patch: BoardQuery) => groups.reload({ ...(typed && { houseName: typed.value }), ...patch })
  const { company, choose } = useCompanyFilter((chosen, fkCompanyName) => narrow({ ...chosen, fkCompanyName }))
  return { groups, narrow, company, choose }
}
