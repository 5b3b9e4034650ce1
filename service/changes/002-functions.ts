import { updateEach, type Change } from '../kernel/changes'

/** Makes roles, teams and home pages refer to functions by key instead of by records, which are removed. */
export const change: Change = (root, teams) => {
  const functions = root.all('EnterpriseFunction')
  const keys = new Map(functions.map(({ id, name }) => [id, name as string]))
  const keyOf = (id: string) => {
    const key = keys.get(id)
    // the only function that ever left the menu; its page became part of the other one's
    return !key || key === '股东分红' ? '投资分红' : key
  }
  const keysOf = (ids: string[]) => [...new Set(ids.map(keyOf))]

  updateEach(root, 'Enterprise', ({ functionIds }) => functionIds && { functionIds: keysOf(functionIds) })
  for (const team of teams) {
    updateEach(team, 'Role', ({ functionIds }) => functionIds && { functionIds: keysOf(functionIds) })
    updateEach(team, 'EnterpriseEmp', ({ fkUserId, homeFunctionIds }) => {
      // older accounts have one choice for all their teams
      const chosen = homeFunctionIds ?? root.get('User', fkUserId)?.functionIds
      return chosen && { homeFunctionIds: keysOf(chosen) }
    })
  }
  updateEach(root, 'User', ({ functionIds }) => functionIds && { functionIds: undefined })
  for (const { id } of functions) root.remove('EnterpriseFunction', id)
}
