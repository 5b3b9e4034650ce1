import { computed, ref } from 'vue'
import { usePage } from '@/shell/page'

const first = 30

/**
 * A bill a day makes hundreds of cards. The page shows some, and twice as many whenever its bottom is reached: who
 * looks for a late one is there soon.
 */
export function usePortions<Row>(all: () => readonly Row[]) {
  const count = ref(first)
  usePage().on('bottom', () => {
    if (count.value < all().length) count.value *= 2
  })
  return {
    shown: computed(() => all().slice(0, count.value)),
    /** for other rows than before */
    restart: () => (count.value = first),
  }
}
