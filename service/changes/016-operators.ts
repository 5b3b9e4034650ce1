import type { Change } from '../kernel/changes'

const [stranger, operator] = ['13800138019', { mobile: '13800138002', name: '欧阳若兰' }]

/** The sample let whoever registers a certain number rule all teams. */
export const change: Change = (root) => {
  const appointed = root.all('DeviceAdmin')
  for (const { id, name } of root.by('DeviceAdmin', 'mobile', stranger)) {
    if (name !== '许文博') continue // somebody entered it on purpose
    if (appointed.length > 1) root.remove('DeviceAdmin', id)
    else root.put('DeviceAdmin', id, operator) // or nobody could appoint anybody any more
  }
}
