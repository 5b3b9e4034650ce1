import { copy } from './clipboard'

/**
 * Opens the phone's share sheet. Returns true if there is none: the link was copied then, and the user has to be told.
 */
export async function share(title: string, url: string, text?: string): Promise<boolean> {
  try {
    await navigator.share({ title, text, url })
    return false
  } catch (error) {
    const closed = error instanceof DOMException && error.name === 'AbortError'
    return !closed && copy(url)
  }
}
