import type { Answer } from '@/api/endpoints'
import { useSubmit, type Submission } from './useSubmit'

/** `BatchAudit` and `BatchPay` */
interface Dialog {
  /** `again`: the dialog wasn't closed by the user, and keeps its input for the next time */
  close(again?: boolean): void
  /** text of the indicator while it is sent */
  sending: string
}

interface Decided<A extends Answer> extends Pick<Submission<A>, 'send' | 'toast' | 'pause'> {
  /**
   * Shows what others have changed meanwhile, and returns whether the dialog has to close, since it would cover changed
   * rows.
   */
  refused?(): Promise<boolean>
}

/**
 * Sends the decision of an approval or payment dialog once: `const decide = useDecision()`, then
 * `if (await decide(dialog.value, { send: … })) list.reload()`. The dialog keeps its input until the service has
 * accepted, then closes.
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
