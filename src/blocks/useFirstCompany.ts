import { leaseApi } from '@/api/leaseApi'
import type { Company } from '@/components/selectCompany/company'
import { useLoad } from './useLoad'

/**
 * What begins with the first of the companies. Where they don't arrive it begins without one, so that it says itself that
 * the line is dead, and begins anew when it is back.
 */
export async function useFirstCompany(begin: (first?: Company) => unknown, pageSize = 2000) {
  const companies = useLoad<Company[]>(leaseApi.listFiliale, [], ([first]) => begin(first))
  if (!(await companies.reload({ pageNo: 1, pageSize, type: 1 }))) begin()
}
