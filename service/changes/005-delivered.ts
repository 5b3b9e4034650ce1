import { updateEach, type Change } from '../kernel/changes'

/** Gives built-in records a `key`: the name with which they came. */
export const change: Change = (root) => {
  for (const kind of ['Role', 'RentFeeItem', 'RentHousingType', 'RentGoods'])
    updateEach(root, kind, ({ name }) => ({ key: name }))
}
