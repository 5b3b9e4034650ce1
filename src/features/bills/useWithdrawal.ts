import { newfunctionApi } from '@/api/newfunctionApi'
import { useSubmit } from '@/blocks/useSubmit'
import type { DecisionRow } from '@/records/decision'
import { usePage } from '@/shell/page'

/**
 * Returns a function that withdraws a refused collection and goes back to the list. If a colleague has changed the
 * collection since, it stays, and `reload` shows the change.
 */
export function useWithdrawal(reload: () => unknown) {
  const { back } = usePage()
  const submit = useSubmit()
  return async ({ id: reqId, seen }: DecisionRow & { id: string }, billName: string) => {
    const withdrawn = await submit({
      ask: `确认撤回${billName}的收款?`,
      loading: '撤回中',
      send: () => newfunctionApi.agreementBillPayCancel({ reqId, seen: [seen] }),
      refused: reload,
      toast: '撤回成功',
    })
    if (withdrawn) back(1, 'initData')
  }
}
