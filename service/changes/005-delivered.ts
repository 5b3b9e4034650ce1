import { each, type Change } from '../kernel/changes'

/** What comes with the service is known by the name that it came with. */
export const change: Change = (root) => {
  for (const kind of ['Role', 'RentFeeItem', 'RentHousingType', 'RentGoods'])
    each(root, kind, ({ name }) => ({ key: name }))
}
