import { isFound, page, select } from '../kernel/kind'
import type { World } from '../kernel/world'

/** The persons and firms in earlier records, each once, to choose them again for a loan or an invoice. */
export const earlierNames = (kind: string, id: string, name: string) => (query: Record<string, any>, w: World) => {
  const all = select(kind, { fkCompanyId: query.fkCompanyId }, w).filter(
    (doc) => doc[name] !== undefined && isFound([doc[name]], query.name),
  )
  return page(
    [...new Map(all.toReversed().map((doc) => [doc[id], { [id]: doc[id], [name]: doc[name] }])).values()],
    query,
  )
}
