import { tmpdir } from 'node:os'
import { loginApi } from '@/api/loginApi'
import type { Answer, Endpoint } from '@/api/endpoints'
import { createService } from '../service/kernel/app'
import { sampleLogins, samplePassword } from '../service/kernel/sample'
import { address } from '../service/kernel/serve'
import { sampleImage } from './sample'

export type TestService = Awaited<ReturnType<typeof openService>>

/** The service with its sample data, and somebody who is signed in and asks it. */
export async function openService(as: keyof typeof sampleLogins = 'admin', today = '2026-12-22') {
  const service = await createService({ db: await sampleImage(today), files: tmpdir(), today })
  const send = (endpoint: Endpoint<any>, body: object, token?: string) =>
    service.answer(address(endpoint), body, token) as Required<Answer>
  const signIn = (as: keyof typeof sampleLogins) => {
    const { token } = send(loginApi.appLogin, { phone: sampleLogins[as].phone, passWord: samplePassword }).data
    return {
      w: service.world(token)!,
      answer: (endpoint: Endpoint<any>, body: object = {}) => send(endpoint, body, token),
      ask: (endpoint: Endpoint<any>, body: object = {}) => send(endpoint, body, token).data,
    }
  }
  return {
    ...signIn(as),
    id: service.sample,
    /** what happens between two requests */
    does: <T>(run: () => T): T => service.root.store.transaction(run),
    /** somebody else at the same records */
    signIn,
  }
}
