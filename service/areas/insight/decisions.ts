import { workApi } from '../../../src/api/workApi'
import { serve } from '../../kernel/serve'
import { decided } from '../../model/decisions'

serve(workApi, {
  getPageListStaticAuditBill: (query, w) => decided(w, 'audit', query),
  getPageListStaticAuditFlowDept: (query, w) => decided(w, 'book', query),
  // the page itself looks through what it has loaded
  getPageListStaticAuditFlowLeader: (query, w) => decided(w, 'review', { ...query, name: '' }),
})
