import { each, type Change } from '../kernel/changes'

/** The team in which somebody works belongs to each of their logins. */
export const change: Change = (root) =>
  each(root, 'Session', ({ userId }) => ({ fkEnterpriseId: root.get('User', userId)?.fkEnterpriseId }))
