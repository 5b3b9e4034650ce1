import { ref } from 'vue'
import { useListPage } from './useListPage'

interface Summed<Row> {
  data?: Row[]
  recordCount?: number
  /** over all rows, also those of further pages */
  amount?: number
}

/** A list page with the sum of what it lists. */
export function useSummedList<Row, Query extends object>(load: (query: object) => Promise<Summed<Row>>, query: Query) {
  const amount = ref<number>()
  let newest = 0
  const list = useListPage<Row, Query>(async (question: { pageNo: number }) => {
    const turn = ++newest
    const answer = await load(question)
    if (turn === newest && question.pageNo === 1) amount.value = answer.amount
    return answer
  }, query)
  return { list, amount }
}
