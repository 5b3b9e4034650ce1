import { stored } from '@/platform/storage'

const env = import.meta.env
const service = env.VITE_SERVICE_URL || `${location.origin}/testapi`
/** the trial has records of its own, so that strangers reach no company's */
const trial = env.VITE_TRIAL_URL || env.VITE_SERVICE_URL || `${location.origin}/trial/testapi`

/** The addresses in use. Unless the build names others, the service is where the app was loaded from. */
export const config = {
  commom_api_url: service,
  free_api_url: trial,
  /** stored paths are appended to it as they are */
  get res_img_url(): string {
    return env.VITE_FILES_URL || `${config.api_url}/files/`
  },
  api_url: service,
  /** logins that several people share, as the trial's: they make, join and leave no teams */
  fixedTeamPhones: String(env.VITE_FIXED_TEAM_PHONES ?? '13900139000,13970864209').split(','),
  /** What the locks' platform may ask for. Whoever has the app can read these: better the service adds them itself. */
  lock: {
    activationAdmin: env.VITE_LOCK_ACTIVATION_ADMIN || '',
    offlineAdmin: env.VITE_LOCK_OFFLINE_ADMIN || '',
    offlineDevice: env.VITE_LOCK_OFFLINE_DEVICE || '',
    activationCode: env.VITE_LOCK_ACTIVATION_CODE || '',
  },
  /** the card that an access controller is set up with */
  doorCard: env.VITE_DOOR_CARD || '3B91D5C2',
}

/** A private server's whole address, or nothing where it can be none. Who names no scheme means the one of the app. */
export function serverAddress({ ip, port }: { ip: string; port?: string }) {
  const [, scheme = location.protocol === 'https:' ? 'https://' : 'http://', host, ownPort = '', path = ''] =
    /^(https?:\/\/)?([^/:]+)(:\d+)?(\/.*)?$/i.exec(ip.trim().replace(/\/+$/, '')) ?? []
  const address = `${scheme}${host}${port?.trim() ? `:${port.trim()}` : ownPort}${path}`
  try {
    return host && new URL(address) && address
  } catch {
    return undefined
  }
}

/** A private server that the user entered comes before the public one. */
export function chosenServer() {
  const own = stored.privateAddress
  const address = Number(stored.interType) === 2 && own?.ip && serverAddress(own)
  return address || config.commom_api_url
}

export function chooseServer() {
  config.api_url = Number(stored.freeInter) === 1 ? config.free_api_url : chosenServer()
}
