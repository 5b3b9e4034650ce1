import { inject } from 'vitest'
import { loginApi } from '@/api/loginApi'
import type { Answer, Endpoint } from '@/api/endpoints'
import { createService } from '../service/kernel/app'
import { sampleLogins, samplePassword } from '../service/kernel/sample'
import { endpointAddress } from '../service/kernel/serve'
import { sampleImage, someday } from './sample'

type Asked = Pick<Endpoint, 'method' | 'path'>
export type TestService = Awaited<ReturnType<typeof openService>>

/** Opens the service with sample data, and signs somebody in. */
export async function openService(as: keyof typeof sampleLogins = 'admin', today = someday) {
  let service = await createService({ db: await sampleImage(today), files: inject('samples'), today })
  // JSON drops some values, such as undefined fields
  const sent = (body: object) => JSON.parse(JSON.stringify(body)) as object
  const send = (endpoint: Asked, body: object, token?: string, once?: string) =>
    service.answer(endpointAddress(endpoint), sent(body), token, undefined, once) as Required<Answer>
  const signIn = (as: keyof typeof sampleLogins) => {
    const { token } = send(loginApi.appLogin, { phone: sampleLogins[as].phone, passWord: samplePassword }).data
    return {
      w: service.world(token)!,
      /** `once` is an idempotency key */
      answer: (endpoint: Asked, body: object = {}, once?: string) => send(endpoint, body, token, once),
      ask: (endpoint: Asked, body: object = {}) => send(endpoint, body, token).data,
    }
  }
  return {
    ...signIn(as),
    id: service.sample,
    /** runs changes in a transaction, outside of requests */
    does: <T>(run: () => T): T => service.root.store.transaction(run),
    /** signs in another user, on the same records */
    signIn,
    /** Restarts the service with the stored records. */
    async restart() {
      service = await createService({ db: service.image(), files: inject('samples'), today: service.root.today })
      return service.root.store
    },
  }
}
