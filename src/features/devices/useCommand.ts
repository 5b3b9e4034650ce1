import type { Answer } from '@/api/endpoints'
import { useSubmit, type Submission } from '@/blocks/useSubmit'
import { answerText } from './answerText'

/** Sends a command to a device and shows its answer: `command('开门中', () => …)`. */
export function useCommand() {
  const submit = useSubmit()
  return <A extends Answer>(loading: string, send: Submission<A>['send'], more?: Partial<Submission<A>>) =>
    submit<A>({ loading, send, toast: answerText, pause: 0, ...more })
}
