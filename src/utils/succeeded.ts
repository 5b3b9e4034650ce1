import type { Answer } from '@/api/endpoints'

/** The answer of a request that succeeded; nothing for one that failed, which has told the user why. */
export async function succeeded<A extends Answer>(request: Promise<A>): Promise<A | undefined> {
  try {
    const answer = await request
    return Number(answer.code) === 200 ? answer : undefined
  } catch (error) {
    if (typeof error !== 'string') throw error // a fault of the app, and no text for the user
  }
}
