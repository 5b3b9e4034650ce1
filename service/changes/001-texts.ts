import type { Change } from '../kernel/changes'
import { convertTextFields } from '../kernel/values'

/** Adds a revision to records without one, and turns numbers in text fields into text. */
export const change: Change = ({ store }) =>
  store.rewrite((doc) => convertTextFields(doc.revision ? doc : { ...doc, revision: `${doc.id}.0` }))
