/*
 * Signs out through the profile page and checks both the app and the service's record of the
 * login.
 */
import { expect, test } from 'vitest'
import { phoneStorage } from '@/platform/storage'
import { openApp } from '../../../tests/app'

test('signing out ends the session at the service, too', async () => {
  const app = await openApp('pages/profile/profile')
  // Read beforehand, since signing out deletes `mobileInfo`.
  const { token } = phoneStorage.mobileInfo!
  expect(app.service.world(token)).toBeDefined()
  await app.tap('退出登录')
  await app.tap('确定')
  expect(app.path).toBe('pagesA/login/appLogin')
  expect(app.service.world(token)).toBeUndefined()
})
