/*
 * Lists the flows behind a subject's figure, one page at a time, and gives each row the address of
 * the page that shows its origin. The row is the general one for flows, with some fields renamed
 * or replaced for this list.
 */
import { leaseBaseApi } from '../../../src/api/leaseBaseApi'
import type { SubjectFlow } from '../../../src/records/flow'
import { page } from '../../kernel/kind'
import { serve } from '../../kernel/serve'
import { flows } from '../../model/flows'
import { flowRow } from './statement'

/** The pages that show flows, by their kind. */
const pages: Record<string, string> = {
  1: '/pagesB/batch/batchPaymentAdd',
  2: '/pagesC/batch/finance/detail',
  3: '/pagesB/batch/decoration/detail',
  4: '/pagesC/batch/salary/detail',
  5: '/pagesC/batch/borrow/flowDetail',
}

serve(leaseBaseApi, {
  /** The flows behind a figure of a subject, whichever level it stands on. */
  getDetailStaticFeeItemByCompany({ fkFeeItemId, fkFeeItemOneId, ...query }, w) {
    // The first id wins if both are sent; an empty one counts as absent, so the other is used.
    const found = flows(w, { ...query, fkFeeItemId: fkFeeItemId || fkFeeItemOneId })
    return page(found, query, (flow): SubjectFlow => {
      const { fkHousingName: houseNames, fromFlowTableCode, typeDesc, ...row } = flowRow(w, flow)
      // Income of kind 2 has its own page, /pagesC/batch/finance/detailReceive, while its expenses
      // and the other kinds use the address as listed.
      const received = Number(fromFlowTableCode) === 2 && typeDesc === '收入' ? 'Receive' : ''
      return {
        ...row,
        id: flow.id,
        houseNames,
        amount: flow.amount,
        memo: flow.payment.memo,
        appUrl: pages[fromFlowTableCode] + received,
      }
    })
  },
})
