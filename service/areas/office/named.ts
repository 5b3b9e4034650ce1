import { leaseBaseApi } from '../../../src/api/leaseBaseApi'
import { page, select } from '../../kernel/kind'
import { serve } from '../../kernel/serve'
import type { World } from '../../kernel/world'

/** The persons and firms in earlier records, each once, to choose them again for a loan or an invoice. */
const named = (kind: string, id: string, name: string) => (query: Record<string, any>, w: World) => {
  const all = select(kind, { fkCompanyId: query.fkCompanyId }, w).filter((doc) => doc[name]?.includes(query.name ?? ''))
  return page(
    [...new Map(all.toReversed().map((doc) => [doc[id], { [id]: doc[id], [name]: doc[name] }])).values()],
    query,
  )
}

serve(leaseBaseApi, {
  getChooseListRentLendObj: named('RentLend', 'objPersonId', 'objPersonName'),
  getChooseListRentInvoiceApply: named('RentInvoiceApply', 'companyCode', 'companyName'),
})
