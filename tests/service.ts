import { tmpdir } from 'node:os'
import { loginApi } from '@/api/loginApi'
import type { Endpoint } from '@/api/endpoints'
import { createService } from '../service/kernel/app'
import { sampleLogins, samplePassword } from '../service/kernel/sample'
import { sampleImage } from './sample'
import { address } from '../service/kernel/serve'

/** The service with its sample data, and somebody who is signed in and asks it. */
export async function openService(as: keyof typeof sampleLogins = 'admin', today = '2026-12-22') {
  const service = await createService({ db: await sampleImage(today), files: tmpdir(), today })
  const send = ({ method, path }: Endpoint<any>, body: object, token?: string) =>
    service.answer(address({ method, path }), body, token) as {
      code: number
      msg: string
      data: any
      recordCount: number
    }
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
