import { reactive, useTemplateRef } from 'vue'
import type { Answer } from '@/api/endpoints'
import { useLoad } from '@/blocks/useLoad'
import { noCompany, type Company } from '@/components/selectCompany/company'
import type { WorkGroup } from '@/records/work'
import { withLoading } from '@/shell/feedback'
import { usePage } from '@/shell/page'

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

export const workGroupings = ['科目汇总', '对象汇总', '日期汇总'].map((name, index) => ({ id: index + 1, name }))

/** Pending work of one kind, summed up as the user chooses. It loads only when its host calls `initData`. */
export function useHub(load: (query: Query) => Promise<Answer<WorkGroup[]>>, preset: Partial<Query> = {}) {
  const query = reactive<Query>({
    fkCompanyName: noCompany.name,
    fkFeeItemName: '科目汇总',
    groupType: '1',
    pageNo: 1,
    pageSize: 30,
    ...preset,
  })
  const groups = useLoad(() => load(query), [])

  const initData = () => withLoading('加载中', groups.renew(), false)
  function filter(change: Partial<Query>) {
    Object.assign(query, change)
    groups.clear() // removes the former company's amounts before the new ones are there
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

/** Connects a hub to its page: `hostHub(hub)`, or `hostHub()` with `<BillAudit ref="hub" />`. */
export function hostHub(own?: Pick<Hub, 'initData' | 'selectCompanyResult'>) {
  const { on, offer } = usePage()
  const inner = useTemplateRef<Pick<Hub, 'initData' | 'selectCompanyResult'>>('hub')
  const initData = () => (own ?? inner.value)?.initData()
  on('show', initData)
  on('pullDown', initData)
  offer({ initData, selectCompanyResult: (company) => (own ?? inner.value)?.selectCompanyResult(company) })
}
