import { leaseApi } from '@/api/leaseApi'
import type { Company } from '@/components/selectCompany/company'
import { useLoad } from './useLoad'

/**
 * Calls `begin` with the first company. If companies can't be loaded, calls it without one, so that its own requests
 * report the failure, and again once they arrive.
 */
export async function useFirstCompany(begin: (first?: Company) => unknown, pageSize = 2000) {
  const companies = useLoad<Company[]>(leaseApi.listFiliale, [], ([first]) => begin(first))
  if (!(await companies.reload({ pageNo: 1, pageSize, type: 1 }))) begin()
}
