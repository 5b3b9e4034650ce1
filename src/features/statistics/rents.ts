import type { Answer } from '@/api/endpoints'
import type { Amount } from '@/utils/money'
import type { Course } from './YearChart.vue'

type Building = { buildName: string; list?: Amount[] | null }

/** Makes a loader for the rents of each building by month. */
export const buildingRentsLoader = (load: (query: object) => Promise<Answer>) => async (query: object) => {
  const answer = await load(query)
  const buildings: Building[] = answer.data ?? []
  return { ...answer, data: buildings.map(({ buildName, list }): Course => ({ name: buildName, values: list ?? [] })) }
}
