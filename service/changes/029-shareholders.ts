import { updateEach, type Change } from '../kernel/changes'
import type { Doc } from '../kernel/store'

const add = ({ functionIds }: Doc) =>
  functionIds?.includes('股东管理') ? { functionIds: [...functionIds, '股东名单'] } : undefined

/** Gives the register of shareholders to those who manage shares. */
export const change: Change = (root, teams) => {
  for (const team of teams) updateEach(team, 'Role', add)
  updateEach(root, 'Enterprise', add)
}
