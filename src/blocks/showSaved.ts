import { usePage } from '@/shell/page'

/** For lists of one state at a time: what a form above has saved is shown where it lies now, by the reload that follows. */
export function showSaved(query: object) {
  usePage().offer({ savedAs: (where) => Object.assign(query, where) })
}
