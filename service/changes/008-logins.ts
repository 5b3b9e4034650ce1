import { updateEach, type Change } from '../kernel/changes'

/** Gives each session a current team of its own, at first the user's. */
export const change: Change = (root) =>
  updateEach(root, 'Session', ({ userId }) => ({ fkEnterpriseId: root.get('User', userId)?.fkEnterpriseId }))
