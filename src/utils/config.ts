import { phoneStorage } from '@/platform/storage'

const env = import.meta.env
const service = env.VITE_SERVICE_URL || `${location.origin}/testapi`
/** the trial has its own records, so that its anonymous users can't reach a company's */
const trial = env.VITE_TRIAL_URL || env.VITE_SERVICE_URL || `${location.origin}/trial/testapi`

/** The addresses in use. By default the service has the same address as the app. */
export const config = {
  commom_api_url: service,
  free_api_url: trial,
  /** stored paths are appended unchanged */
  get res_img_url(): string {
    return env.VITE_FILES_URL || `${config.api_url}/files/`
  },
  api_url: service,
  /** shared logins, such as the trial's, which can't found, join or leave teams */
  fixedTeamPhones: String(env.VITE_FIXED_TEAM_PHONES ?? '13900139000,13970864209').split(','),
  /**
   * Codes for the platform of door locks. Everybody who has the app can read them, so a service that adds them itself
   * is safer.
   */
  lock: {
    activationAdmin: env.VITE_LOCK_ACTIVATION_ADMIN || '',
    offlineAdmin: env.VITE_LOCK_OFFLINE_ADMIN || '',
    offlineDevice: env.VITE_LOCK_OFFLINE_DEVICE || '',
    activationCode: env.VITE_LOCK_ACTIVATION_CODE || '',
  },
  /** the card for setting up access controllers */
  doorCard: env.VITE_DOOR_CARD || '3B91D5C2',
}

/**
 * A private server's complete address, or nothing if the input is invalid. Without a scheme, the app's own one is
 * taken.
 */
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

/** The address of the user's private server, else of the public one. */
export function chosenServer() {
  const own = phoneStorage.privateAddress
  const address = Number(phoneStorage.interType) === 2 && own?.ip && serverAddress(own)
  return address || config.commom_api_url
}

/**
 * The address of the app for links to guests. On a private server it is the server's own app, since this one would ask
 * the public service on their phones.
 */
export function guestAppAddress() {
  const isPrivate = ![config.commom_api_url, config.free_api_url].includes(config.api_url)
  return isPrivate ? new URL(config.api_url).origin : `${location.origin}${location.pathname}`.replace(/\/$/, '')
}

export function applyStoredServer() {
  config.api_url = Number(phoneStorage.freeInter) === 1 ? config.free_api_url : chosenServer()
}
