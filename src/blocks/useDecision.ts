import type { Answer } from '@/api/endpoints'
import { useSubmit, type Submission } from './useSubmit'

/** `BatchAudit` and `BatchPay` */
interface Dialog {
  /** `again`: it has been closed over the user's head, and keeps its input for the next time */
  close(again?: boolean): void
  /** what the indicator says meanwhile */
  sending: string
}

interface Decided<A extends Answer> extends Pick<Submission<A>, 'send' | 'toast' | 'pause'> {
  /** Shows what others have done meanwhile, and tells whether what is decided on has changed: the dialog would cover it. */
  refused?(): Promise<boolean>
}

/**
 * Sends what an audit or payment dialog was told, once: `const decide = useDecision()`, then
 * `if (await decide(dialog.value, { send: … })) list.reload()`. The dialog closes as soon as the service has accepted;
 * until then it keeps its input.
 */
export function useDecision() {
  const submit = useSubmit()

  return <A extends Answer>(dialog: Dialog | null | undefined, { refused, ...form }: Decided<A>) =>
    submit<A>({
      loading: dialog?.sending,
      accepted: () => dialog?.close(),
      refused: async () => (await refused?.()) && dialog?.close(true),
      pause: 0,
      ...form,
    })
}
