/*
 * Logs in one of the sample users through the caller's `send`, then uses the token from that
 * answer to fetch two more answers. A test can thus begin with the storage of a signed-in phone.
 */
import type { Answer, Endpoint } from '@/api/endpoints'
import { loginApi } from '@/api/loginApi'
import { leaseApi } from '@/api/leaseApi'
import { roleShiftApi } from '@/api/roleShiftApi'
import { sampleLogins, samplePassword } from '../service/kernel/sample'

export type Login = keyof typeof sampleLogins

/** Signs in, and returns the phone's storage as it is after a look at the home page. */
export async function signIn(as: Login, send: (path: string, init: RequestInit) => Promise<Response>) {
  async function call({ method, path }: Endpoint<any>, body: object, token = '') {
    const headers = { 'content-type': 'application/json', token }
    const response = await send(`/testapi${path}`, { method, headers, body: JSON.stringify(body) })
    const { code, msg, data } = (await response.json()) as Answer
    // The outcome stands in `code` of the body, so the HTTP status is not looked at. Any other
    // code rejects the whole sign-in.
    if (code !== 200) throw new Error(`${path}: ${msg}`)
    return data
  }
  const mobileInfo = await call(loginApi.appLogin, { phone: sampleLogins[as].phone, passWord: samplePassword })
  const [houseUserInfo, rentUserInfo] = await Promise.all([
    call(leaseApi.userBaseInfo, {}, mobileInfo.token),
    call(roleShiftApi.getDetailTipsEmp, {}, mobileInfo.token),
  ])
  return { mobileInfo, houseUserInfo, rentUserInfo }
}
