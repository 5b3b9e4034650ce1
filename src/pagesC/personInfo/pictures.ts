import type { PersonInfoItem } from '@/records/person'
import { splitPaths } from '@/utils/paths'

/** The stored paths of a picture item. */
export const picturesOf = ({ val }: PersonInfoItem) => splitPaths(Array.isArray(val) ? val[0] : String(val ?? ''))
