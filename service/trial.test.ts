// @vitest-environment node
import { mkdtempSync, writeFileSync } from 'node:fs'
import { connect } from 'node:net'
import { join } from 'node:path'
import { expect, inject, onTestFinished, test } from 'vitest'
import type { Endpoint } from '../src/api/endpoints'
import { loginApi } from '../src/api/loginApi'
import { leaseApi } from '../src/api/leaseApi'
import { sampleImage } from '../tests/sample'
import { sampleLogins, samplePassword } from './kernel/sample'
import { startServer } from './main'
import { installationPassword, operatorPassword } from './samplePeople'

const { phone } = sampleLogins.operator

test('a trial user can reach only the trial, and is signed out when it ends', async () => {
  const data = mkdtempSync(join(inject('samples'), 'trial-'))
  writeFileSync(join(data, 'password'), '') // left by a start without free disk space
  const server = await startServer({ data, sample: sampleImage })
  onTestFinished(() => server.close())
  async function ask(service: string, { method, path }: Pick<Endpoint, 'method' | 'path'>, body: object, token = '') {
    const headers = { 'content-type': 'application/json', token }
    const response = await fetch(server.url + service + path, { method, headers, body: JSON.stringify(body) })
    return (await response.json()) as { code: number; data?: any }
  }
  // Uses one token on both services, the trial first. 200 means that the token is accepted and 555
  // that it isn't, so a trial user has to get [200, 555].
  const codes = async (token: string) => [
    (await ask('/trial/testapi', leaseApi.userBaseInfo, {}, token)).code,
    (await ask('/testapi', leaseApi.userBaseInfo, {}, token)).code,
  ]
  const signIn = async (passWord: string) =>
    (await ask('/testapi', loginApi.appLogin, { phone, passWord })).code === 200
  const known = [samplePassword, '', installationPassword(data)] // one is in the source code, another one is known to colleagues
  // Four sign-ins with the operator's phone. The first three passwords are known to others and
  // have to fail; the one from her own file has to work.
  expect(await Promise.all([...known, operatorPassword(data)].map(signIn))).toEqual([false, false, false, true])

  expect(await codes('')).toEqual([555, 555])
  expect((await ask('/testapi', loginApi.appTestLogin, { phone })).code).not.toBe(200)

  /** Asks again, as people do, where the trial takes longer to begin than a connection is kept. */
  const begin = (): Promise<string> =>
    ask('/trial/testapi', loginApi.appTestLogin, { phone }).then(({ data }) => data, begin)
  // Counts the TCP connections that this process holds. The server runs in the same process, so
  // those it opens to pass requests on are included.
  const lines = () => process.getActiveResourcesInfo().filter((one) => one === 'TCPSocketWrap').length
  const before = lines()
  // Not awaited yet, so that the clients below arrive while the trial is still starting.
  const beginning = begin()
  const leaving = Array.from({ length: 20 }, () => connect(server.port, 'localhost'))
  // Announces 9 bytes of content and sends none, so these requests stay unfinished until their
  // connections are cut 200 ms later.
  for (const one of leaving) one.write(`POST /trial/testapi/ HTTP/1.1\r\nHost: localhost\r\nContent-Length: 9\r\n\r\n`)
  setTimeout(() => leaving.forEach((one) => one.destroy()), 200)
  const first = await beginning
  await expect.poll(lines).toBeLessThan(before + 10) // their requests aren't passed on any more
  expect(await codes(first)).toEqual([200, 555])
  expect((await ask('/trial/testapi', leaseApi.listBuild, {}, first)).data).not.toEqual([])
  // Ending the trial makes its token useless on both services. Beginning again has to start a new
  // trial with a token that works there.
  server.trial!.end()
  expect(await codes(first)).toEqual([555, 555])
  expect(await codes(await begin())).toEqual([200, 555])
})
