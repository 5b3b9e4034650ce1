import { ref, type Ref } from 'vue'
import { clashes, mergeTyped } from '@/utils/mergeTyped'
import { plainCopy } from '@/utils/plainCopy'

/** A form of a stored record, or of some of its fields, as a popup fills it anew: `begin(…)`, then `submit({ overtaken, … })`. */
export function useBegun<T extends object>() {
  const form = ref({}) as Ref<T>
  let begun = {} as T

  function begin(fields: T) {
    form.value = fields
    begun = plainCopy(fields)
  }
  return {
    form,
    begin,
    /** What others have changed meanwhile comes into the form, but for what was typed. */
    overtaken(record: T) {
      const now = Object.fromEntries(Object.keys(form.value).map((key) => [key, record[key as keyof T]])) as T
      const theirs = clashes(form.value, begun, now)
      Object.assign(form.value, mergeTyped(form.value, begun, now))
      begun = plainCopy(now)
      return theirs
    },
  }
}
