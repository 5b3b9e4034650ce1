// @vitest-environment node
import { mkdtempSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, inject, onTestFinished, test, vi } from 'vitest'
import { openService } from '../tests/service'
import { matchesPassword, hashPassword, userWithPhone } from './kernel/passwords'
import { sampleLogins, samplePassword } from './kernel/sample'
import { changeSamplePasswords, printLogins } from './samplePeople'

const { admin, operator } = sampleLogins

test('the operator gets a password that the sample’s other users do not have, only when needed', async () => {
  const { w, does } = await openService()
  const { root } = w
  // Tells for the admin and the operator, in this order, whether a password fits. [true, false]
  // thus means that it opens the admin's login but not the operator's.
  const opens = (password: string) =>
    [admin, operator].map(({ phone }) => matchesPassword(password, userWithPhone(root, phone)!.password))
  const set = (password: string) =>
    does(() => root.put('User', userWithPhone(root, operator.phone)!.id, { password: hashPassword(password) }))
  const hers = vi.fn(() => 'hers')
  // The shared password is among the known ones for the operator, since her colleagues have it. In
  // each round she has to lose the old one and get her own, while the admin keeps the shared one.
  for (const old of [samplePassword, '', 'office']) {
    set(old)
    changeSamplePasswords(root, 'office', hers)
    expect([opens(old)[1], opens('office'), opens('hers')]).toEqual([false, [true, false], [false, true]])
  }
  set('chosen')
  changeSamplePasswords(root, 'office', hers)
  // Three calls, one for each round above: a password that she chose herself must not even cause a
  // new one to be made.
  expect([opens('chosen'), hers.mock.calls.length]).toEqual([[false, true], 3])
})

test('logins are printed while a team of the sample is in use, with passwords only in a terminal', async () => {
  const { w, does } = await openService()
  const folder = mkdtempSync(join(inject('samples'), 'logins-'))
  const log = vi.spyOn(console, 'log').mockImplementation(() => {})
  // The terminal flag and console.log belong to the whole process, so both are put back when the
  // test finishes, even if it fails.
  const { isTTY } = process.stdout
  onTestFinished(() => {
    process.stdout.isTTY = isTTY
    log.mockRestore()
  })
  const printed = (looks: boolean) => {
    process.stdout.isTTY = looks
    log.mockClear()
    printLogins(w.root, folder)
    return log.mock.calls.join('\n')
  }
  // Writes the file first, as printing on a terminal would otherwise make up a password and store
  // it here.
  writeFileSync(join(folder, 'password'), 'office')
  expect(printed(true)).toMatch(/13800138000 {2}office {2}管理员/)
  expect(printed(true)).not.toContain(operator.phone) // the records were copied without the file of her password
  writeFileSync(join(folder, 'password-operator'), 'hers')
  expect(printed(true)).not.toContain(operator.phone) // she has changed her password since
  does(() => w.root.put('User', userWithPhone(w.root, operator.phone)!.id, { password: hashPassword('hers') }))
  expect(printed(true)).toContain('13800138002 平台运营，可下架和删除所有团队，密码见 var/password-operator')
  expect(printed(true) + printed(false)).not.toContain('hers')
  expect(printed(false)).toMatch(/13800138000 {2}密码见 var\/password {2}管理员/)
  expect(printed(false)).not.toContain('office')
  const [one, other] = w.root.all('Enterprise').map(({ id }) => id)
  // One team of the sample is still in use, which is enough to print the logins. Once the other is
  // out of use too, the new team doesn't count as a sample, and just the operator's line remains.
  does(() => w.root.put('Enterprise', one, { status: 0 }))
  expect(printed(true)).toContain(admin.phone)
  does(() => {
    w.root.put('Enterprise', other, { status: 0 })
    w.root.add('Enterprise', { fullName: '云山公寓', status: 1 })
  })
  expect(printed(true)).toMatch(/^\s*13800138002 平台运营.+\s*$/)
  // Without a record as administrator her line disappears, although file and password still match.
  does(() => w.root.all('DeviceAdmin').forEach(({ id }) => w.root.remove('DeviceAdmin', id)))
  expect(printed(true)).not.toContain(operator.phone)
})
