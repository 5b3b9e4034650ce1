import { reactive } from 'vue'
import type { Answer } from '@/api/endpoints'
import { useLoad } from '@/blocks/useLoad'
import { noCompany, type Company } from '@/components/selectCompany/company'
import type { WorkGroup } from '@/records/work'
import { loading } from '@/shell/feedback'

interface Query {
  fkCompanyId?: string
  fkCompanyName: string
  fkFeeItemName: string
  /** 1 by subject, 2 by counterpart, 3 by date */
  groupType: string | number
  pageNo: number
  pageSize: number
  keyWord?: string
}
export type Hub = ReturnType<typeof useHub>

/** Pending work of one kind, summed up as the user wants to see it. Nothing is loaded until the host says so. */
export function useHub(load: (query: Query) => Promise<Answer<WorkGroup[]>>, keyWord?: string) {
  const query = reactive<Query>({
    fkCompanyName: noCompany.name,
    fkFeeItemName: '科目汇总',
    groupType: '1',
    pageNo: 1,
    pageSize: 30,
    keyWord,
  })
  const groups = useLoad(() => load(query), [])

  const initData = () => loading('加载中', groups.renew(), false)
  function filter(change: Partial<Query>) {
    Object.assign(query, change)
    groups.clear() // one company's amounts never stand under another's name
    return initData()
  }
  return {
    query,
    groups,
    filter,
    initData,
    selectCompanyResult: ({ id, name }: Company) => filter({ fkCompanyId: id, fkCompanyName: name }),
  }
}
