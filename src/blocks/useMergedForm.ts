import { ref, type Ref } from 'vue'
import { clashingValues, mergeTyped } from '@/utils/mergeTyped'
import { plainCopy } from '@/utils/plainCopy'

/**
 * A form for a stored record or some of its fields, for popups that are filled anew each time: `begin(…)`, then
 * `submit({ overtaken, … })`.
 */
export function useMergedForm<T extends object>() {
  const form = ref({}) as Ref<T>
  let begun = {} as T

  function begin(fields: T) {
    form.value = fields
    begun = plainCopy(fields)
  }
  return {
    form,
    begin,
    /**
     * Takes over what others have changed meanwhile, except for fields that the user has edited, too. Returns the
     * others' values of those.
     */
    overtaken(record: T) {
      const now = Object.fromEntries(Object.keys(form.value).map((key) => [key, record[key as keyof T]])) as T
      const theirs = clashingValues(form.value, begun, now)
      Object.assign(form.value, mergeTyped(form.value, begun, now))
      begun = plainCopy(now)
      return theirs
    },
  }
}
