import type { Answer } from '@/api/endpoints'
import { useSubmit, type Submission } from './useSubmit'

/** `BatchAudit` and `BatchPay` */
interface Dialog {
  close(): void
  /** what the indicator says meanwhile */
  sending: string
}

/**
 * Sends what an audit or payment dialog was told, once: `const decide = useDecision()`, then
 * `if (await decide(dialog.value, { send: … })) list.reload()`. The dialog closes as soon as the service has accepted;
 * until then it keeps its input.
 */
export function useDecision() {
  const submit = useSubmit()

  return <A extends Answer>(
    dialog: Dialog | null | undefined,
    form: Pick<Submission<A>, 'send' | 'toast' | 'pause' | 'refused'>,
  ) => submit<A>({ loading: dialog?.sending, accepted: () => dialog?.close(), pause: 0, ...form })
}
