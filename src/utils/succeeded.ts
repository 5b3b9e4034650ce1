import { overtakenCode, type Answer } from '@/api/endpoints'

/**
 * The answer of a request that succeeded; nothing for one that failed, which has told the user why. `overtaken` gets the
 * record as it is now, if others have changed it since the form that was sent began with it.
 */
export async function succeeded<A extends Answer>(
  request: Promise<A>,
  overtaken?: (record: any) => unknown,
): Promise<A | undefined> {
  try {
    const answer = await request
    if (Number(answer.code) === 200) return answer
    if (Number(answer.code) === overtakenCode) await overtaken?.(answer.data)
  } catch (error) {
    if (typeof error !== 'string') throw error // a fault of the app, and no text for the user
  }
}
