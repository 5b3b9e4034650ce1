import { inject } from 'vitest'
import { loginApi } from '@/api/loginApi'
import type { Answer, Endpoint } from '@/api/endpoints'
import { createService } from '../service/kernel/app'
import { sampleLogins, samplePassword } from '../service/kernel/sample'
import { address } from '../service/kernel/serve'
import { sampleImage } from './sample'

type Asked = Pick<Endpoint, 'method' | 'path'>
export type TestService = Awaited<ReturnType<typeof openService>>

/** The service with its sample data, and somebody who is signed in and asks it. */
export async function openService(as: keyof typeof sampleLogins = 'admin', today = '2026-12-22') {
  let service = await createService({ db: await sampleImage(today), files: inject('samples'), today })
  // what the line doesn't carry, such as a field without a value, isn't there
  const sent = (body: object) => JSON.parse(JSON.stringify(body)) as object
  const send = (endpoint: Asked, body: object, token?: string, once?: string) =>
    service.answer(address(endpoint), sent(body), token, undefined, once) as Required<Answer>
  const signIn = (as: keyof typeof sampleLogins) => {
    const { token } = send(loginApi.appLogin, { phone: sampleLogins[as].phone, passWord: samplePassword }).data
    return {
      w: service.world(token)!,
      /** `once` is the number of a submission */
      answer: (endpoint: Asked, body: object = {}, once?: string) => send(endpoint, body, token, once),
      ask: (endpoint: Asked, body: object = {}) => send(endpoint, body, token).data,
    }
  }
  return {
    ...signIn(as),
    id: service.sample,
    /** what happens between two requests */
    does: <T>(run: () => T): T => service.root.store.transaction(run),
    /** somebody else at the same records */
    signIn,
    /** From here on a service answers that has begun anew with what was stored. */
    async restart() {
      service = await createService({ db: service.image(), files: inject('samples'), today: service.root.today })
      return service.root.store
    },
  }
}
