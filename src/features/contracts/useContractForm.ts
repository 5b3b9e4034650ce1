import { ref, type Ref } from 'vue'
import type { Answer } from '@/api/endpoints'
import { useLoad } from '@/blocks/useLoad'
import { useTyped } from '@/blocks/useTyped'
import type { Contract } from '@/records/contract'

/**
 * The form of a contract. What it begins with may lie with the service, and until that has come there is nothing to go on
 * with: `<Loaded v-if="!complete" :of="stored" />`. What was typed before a reload is laid over it.
 */
export function useContractForm<C extends Contract, Stored = C>(
  begin: C,
  /** the usual term that the form begins with, 0 for none */
  term: number,
  load: (() => Promise<Answer<Stored | null>>) | false,
  take: (stored: Stored) => C,
) {
  const contract = ref(begin) as Ref<C>
  const years = ref(term)
  const complete = ref(!load)
  const stored = useLoad<Stored | null>(load || (async () => ({ data: null })), null, (record) => {
    if (!record) return
    contract.value = take(record)
    show()
  })
  const typed = useTyped(() => (complete.value ? contract.value : undefined))
  function show() {
    complete.value = true
    if (!typed) return
    Object.assign(contract.value, typed)
    years.value = 0
  }
  if (load) void stored.reload()
  else show()
  return { contract, years, complete, stored }
}
