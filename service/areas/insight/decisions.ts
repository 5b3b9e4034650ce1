import { workApi } from '../../../src/api/workApi'
import { serve } from '../../kernel/serve'
import { decided } from '../../model/decisions'

serve(workApi, {
  getPageListStaticAuditBill: (query, w) => decided(w, 'audit', query),
  getPageListStaticAuditFlowDept: (query, w) => decided(w, 'book', query),
  // this page searches its loaded rows by itself
  getPageListStaticAuditFlowLeader: (query, w) => decided(w, 'review', { ...query, name: '' }),
})
