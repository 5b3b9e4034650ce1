import type { Change } from '../kernel/changes'
import type { Doc } from '../kernel/store'

const [stranger, operator] = ['13800138019', { mobile: '13800138002', name: '欧阳若兰' }]

/** Removes a made-up operator of the sample: whoever registered that phone number would have ruled all teams. */
export const change: Change = (root) => {
  const hasAccount = ({ mobile }: Doc) => root.by('User', 'phone', mobile).some(({ password }) => password)
  const others = root.all('DeviceAdmin').filter(({ mobile }) => mobile !== stranger)
  for (const { id, name } of root.by('DeviceAdmin', 'mobile', stranger)) {
    if (name !== '许文博') continue // somebody entered it on purpose
    if (others.some(hasAccount)) root.remove('DeviceAdmin', id)
    else root.put('DeviceAdmin', id, operator) // else nobody could appoint operators any more
  }
}
