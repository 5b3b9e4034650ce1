import type { Change } from '../kernel/changes'
import { inWords } from '../kernel/values'

/** Every record counts its states, and what is text in it is text. */
export const change: Change = ({ store }) =>
  store.rewrite((doc) => inWords(doc.revision ? doc : { ...doc, revision: `${doc.id}.0` }))
