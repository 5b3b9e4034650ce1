import { leaseApi } from '@/api/leaseApi'
import { useListPage } from '@/blocks/useListPage'
import type { FollowDay } from '@/records/follow'
import { usePage } from '@/shell/page'

/** The follow-ups that a page is opened for, day by day: of a kind, or of one room in one `style`. */
export function useFollows(style: number, query: { queryType: number; objPersonType: number; objPersonId?: string }) {
  const { homeId } = usePage().query
  const ofRoom = homeId && { homeId, followStyle: style }
  const list = useListPage<FollowDay>(leaseApi.listFollow, { status: 1, ...query, ...ofRoom })
  return { list, homeId }
}
