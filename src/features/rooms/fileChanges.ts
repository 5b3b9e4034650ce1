import { splitPaths } from '@/utils/paths'

/**
 * The files that a user has added to those of a stored room, and deleted, so that the service keeps what a colleague has
 * changed meanwhile. `shown` are all that the user has seen.
 */
export function fileChanges(before?: string | null, now?: string | null, shown = splitPaths(before)) {
  const [known, left] = [splitPaths(before), splitPaths(now)]
  return {
    addedFiles: left.filter((path) => !known.includes(path)),
    deletedFiles: shown.filter((path) => !left.includes(path)),
  }
}
