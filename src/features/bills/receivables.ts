import { leaseBaseApi } from '@/api/leaseBaseApi'
import { noCompany } from '@/components/selectCompany/company'
import type { DueBill } from '@/records/due'

/** Loads bills of leases, with their total open amount. */
export async function loadReceivables(query: object) {
  const { data, ...answer } = await leaseBaseApi.getShowPannelStaticAgreementBillNew(query)
  return { ...answer, data: data?.dataList?.records as DueBill[], recordAmount: data?.amount as number }
}

/** up to the end of this month */
export const receivablesQuery = {
  pageSize: 10,
  status: 1,
  fkCompanyName: noCompany.name,
  fkCompanyId: null as string | null,
  timeFlag: 1,
  code: 666,
  dataFlag: 1,
  payStatus: 1,
  name: undefined as string | undefined,
  keyWord: undefined as string | undefined,
}

/** tabs: partly or not paid, and completely paid */
export const receivedTabs = [
  { id: 1, name: '未收完' },
  { id: 2, name: '已收完' },
]
