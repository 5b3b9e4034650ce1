import { usePage } from '@/shell/page'

/**
 * For lists of one state at a time: after a form above has saved a record, the list switches to that record's state.
 * The form then reloads it.
 */
export function showSaved(query: object) {
  usePage().offer({ savedAs: (where) => Object.assign(query, where) })
}
