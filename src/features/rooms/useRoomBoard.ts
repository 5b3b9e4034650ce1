import { leaseApi } from '@/api/leaseApi'
import { useCompanyFilter } from '@/blocks/useCompanyFilter'
import { useListPage } from '@/blocks/useListPage'
import { noCompany } from '@/components/selectCompany/company'
import { groupings, type RoomGroup } from '@/records/roomBoard'

type BoardQuery = Record<string, unknown>
export type ShownGroup = RoomGroup & { id: string; query: BoardQuery }

/** The rooms of one kind, group by group, of one company or of all. */
export function useRoomBoard(query: BoardQuery, settings?: { beside?: (query: BoardQuery) => unknown; end?: 'never' }) {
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
  const { company, choose } = useCompanyFilter((chosen) =>
    groups.reload({ ...chosen, fkCompanyName: company.resultName }),
  )
  return { groups, company, choose }
}
