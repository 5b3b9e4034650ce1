/** Sends a GET request to another service than the app's own, whose answers have their own format. */
export async function fetchJson<T>(url: string, query: Record<string, string>): Promise<T> {
  const response = await fetch(`${url}?${new URLSearchParams(query)}`, { signal: AbortSignal.timeout(15_000) })
  if (!response.ok) throw new Error(`${response.status} ${url}`)
  return response.json()
}
