import { reactive } from 'vue'
import type { Answer } from '@/api/endpoints'
import { usePage } from '@/shell/page'
import { parseRecord } from '@/utils/parse'
import { useSubmit, type Submission } from './useSubmit'
import { useTyped } from './useTyped'

/**
 * The form of one record: of the one that the page was opened with, else of a new one, which is called what the user
 * had searched for. What a page presets belongs into `fresh`, since what was typed before a reload is laid over it; a
 * function may begin with the opened record. `send` saves or deletes it and goes back to the list, which then shows the
 * change.
 */
export function useRecordForm<T extends { id?: string }>(fresh: T | ((opened?: T) => T) = {} as T, editTitle?: string) {
  const { query, back, setTitle } = usePage()
  const submit = useSubmit()
  const opened = parseRecord<T>(query.str)
  const begun = typeof fresh === 'function' ? fresh(opened) : (opened ?? fresh)
  const form = reactive({ ...begun, ...(!opened && query.keyword && { name: query.keyword }) }) as T
  const typed = useTyped(() => form)
  Object.assign(form, typed)
  if (form.id && editTitle) setTitle(editTitle)

  return {
    form,
    async send<A extends Answer>(submission: Submission<A>, to: number | string = 1) {
      if (await submit(submission)) back(to, 'initData')
    },
  }
}
