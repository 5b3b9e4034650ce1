import { copy } from './clipboard'

/** Opens the phone's share sheet. Where there is none the link is copied, which the user must be told: then true. */
export async function share(title: string, url: string, text?: string): Promise<boolean> {
  try {
    await navigator.share({ title, text, url })
    return false
  } catch (error) {
    const closed = error instanceof DOMException && error.name === 'AbortError'
    return !closed && copy(url)
  }
}
