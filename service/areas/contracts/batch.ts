import { leaseApi } from '../../../src/api/leaseApi'
import type { Side } from '../../../src/records/billPlan'
import { serve } from '../../kernel/serve'
import { refuse } from '../../kernel/world'
import { lock } from '../../model/contracts'

/** what a batch is made of, by its `dataType` */
const locked: Record<string, Side> = { 100: 'owner', 101: 'lease' }

serve(leaseApi, {
  /** One operation on many records: all of them, or none. */
  saveBatchSubmit({ operaType, dataType, ids = [] }, w) {
    const side = locked[dataType]
    if (Number(operaType) !== 1 || !side) refuse('暂不支持该批量操作')
    if (!ids.length) refuse('请至少选择一项')
    for (const id of ids) lock(w, side, id)
  },
})
