import { reactive } from 'vue'
import type { Answer } from '@/api/endpoints'
import { usePage } from '@/shell/page'
import { parseRecord } from '@/utils/parse'
import { useSubmit, type Submission } from './useSubmit'
import { useTyped } from './useTyped'

/**
 * The form of one record: of the one that the page was opened with, else of a new one, which is called what the user
 * had searched for. `send` saves or deletes it and goes back to the list, which then shows the change.
 */
export function useRecordForm<T extends { id?: string }>(fresh = {} as T, editTitle?: string) {
  const { query, back, setTitle } = usePage()
  const submit = useSubmit()
  const form = reactive(parseRecord<T>(query.str) ?? { ...fresh, ...(query.keyword && { name: query.keyword }) }) as T
  const typed = useTyped(() => form)
  Object.assign(form, typed)
  if (form.id && editTitle) setTitle(editTitle)

  return {
    form,
    async send<A extends Answer>(submission: Submission<A>, pages = 1) {
      if (await submit(submission)) back(pages, 'initData')
    },
  }
}
