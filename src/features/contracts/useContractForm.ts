import { ref, type Ref } from 'vue'
import type { Answer } from '@/api/endpoints'
import { useLoad } from '@/blocks/useLoad'
import { useKeptInput } from '@/blocks/useKeptInput'
import { usualCompany } from '@/components/selectCompany/company'
import { companyFields, type Contract } from '@/records/contract'
import { usePage } from '@/shell/page'
import { mergeTyped } from '@/utils/mergeTyped'
import { plainCopy } from '@/utils/plainCopy'

/**
 * The state of a contract's form. If it has to be loaded, show `<Loaded v-if="!complete" :of="stored" />` until then.
 * Typed values survive a reload, and are merged with the changes of others if the page with the bills can't save the
 * contract.
 */
export function useContractForm<C extends Contract, Stored = C>(
  begin: C,
  load: (() => Promise<Answer<Stored | null>>) | false,
  take: (stored: Stored) => C,
  /** it renews or replaces the contract that it begins with */
  follows = false,
) {
  const contract = ref(begin) as Ref<C>
  let begun = plainCopy(begin)
  const complete = ref(!load)
  const stored = useLoad<Stored | null>(load || (async () => ({ data: null })), null, (record) => {
    if (record) show(take(record))
  })
  const typed = useKeptInput(
    () => (complete.value ? { form: contract.value, begun } : undefined),
    () => follows || !contract.value.id,
  )
  function show(now: C) {
    const mine = complete.value ? { form: contract.value, begun } : typed
    contract.value = mine?.form ? mergeTyped(mine.form, mine.begun!, now) : now
    begun = plainCopy(now)
    complete.value = true
  }
  if (load) void stored.reload()
  else if (typed) Object.assign(contract.value, typed.form)
  usePage().offer({ takeStored: stored.reload })
  return {
    contract,
    complete,
    stored,
    /** Presets the usual company. */
    async proposeCompany() {
      const company = await usualCompany()
      if (company && !contract.value.fkCompanyId) Object.assign(contract.value, companyFields(company))
    },
  }
}
