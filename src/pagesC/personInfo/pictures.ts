import type { PersonInfoItem } from '@/records/person'

/** The stored paths of a picture item. */
export const picturesOf = ({ val }: PersonInfoItem) =>
  String((Array.isArray(val) ? val[0] : val) ?? '')
    .split(',')
    .filter(Boolean)
