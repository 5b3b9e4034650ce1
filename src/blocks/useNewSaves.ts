import { usePage } from '@/shell/page'
import { submissionCount } from './useSubmit'

/**
 * Calls `reload` when the page is shown again after something was saved. Call the returned function whenever the page
 * loads its data, since that includes everything saved so far.
 */
export function useNewSaves(reload: () => unknown) {
  let known = submissionCount
  usePage().on('show', () => known !== submissionCount && reload())
  return () => void (known = submissionCount)
}
