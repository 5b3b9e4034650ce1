import { leaseApi } from '../../../src/api/leaseApi'
import type { Side } from '../../../src/records/billPlan'
import { serve, when } from '../../kernel/serve'
import { refuse, type World } from '../../kernel/world'
import { lock } from '../../model/contracts'

/** Locks many contracts: all of them, or none. */
const lockAll = (side: Side) => (body: Record<string, any>, w: World) => {
  const ids: string[] = body.ids ?? []
  if (!ids.length) refuse('请至少选择一项')
  for (const id of ids) lock(w, side, id)
}

serve(leaseApi, { saveBatchSubmit: when({ operaType: 1, dataType: 100 }, lockAll('owner')) })
serve(leaseApi, { saveBatchSubmit: when({ operaType: 1, dataType: 101 }, lockAll('lease')) })
