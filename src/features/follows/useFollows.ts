import { leaseApi } from '@/api/leaseApi'
import { useListPage } from '@/blocks/useListPage'
import type { FollowDay } from '@/records/follow'
import { usePage } from '@/shell/page'

/** The follow-ups of a page by day: all of a kind, or those of one room. */
export function useFollows(style: number, query: { queryType: number; objPersonType: number; objPersonId?: string }) {
  const { homeId } = usePage().query
  const ofRoom = homeId && { homeId, followStyle: style }
  const list = useListPage<FollowDay>(leaseApi.listFollow, { status: 1, ...query, ...ofRoom })
  return { list, homeId }
}
