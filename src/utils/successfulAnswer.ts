import { overtakenCode, type Answer } from '@/api/endpoints'

/**
 * The answer of a successful request; undefined after a failure, which the user was told. If others have changed the
 * record since the form began, `overtaken` gets the current one.
 */
export async function successfulAnswer<A extends Answer>(
  request: Promise<A>,
  overtaken?: (record: any) => unknown,
): Promise<A | undefined> {
  try {
    const answer = await request
    if (Number(answer.code) === 200) return answer
    if (Number(answer.code) === overtakenCode) await overtaken?.(answer.data)
  } catch (error) {
    if (typeof error !== 'string') throw error // a bug, not a message for the user
  }
}
