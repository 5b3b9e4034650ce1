/*
 * Lets the service announce different versions and follows the update from the profile page.
 * Opening files and starting the newest version are stubbed, so the test only counts or inspects
 * these calls.
 */
import { expect, test, vi } from 'vitest'
import { appApi } from '@/api/appApi'
import * as device from '@/platform/device'
import * as files from '@/platform/files'
import * as worker from '@/platform/worker'
import { openApp } from '../../../tests/app'

test('a version other than the installed one is offered, and started or handed to the installer', async () => {
  const openFile = vi.spyOn(files, 'openFile').mockResolvedValue()
  const startNewest = vi.spyOn(worker, 'startNewest').mockResolvedValue(undefined as never)
  const app = await openApp('pages/profile/profile')
  expect(app.screen()).not.toContain('New')
  await app.tap('版本号')
  expect(app.screen()).toContain('当前已是最新版本')

  app.answer(appApi.versionApp, {
    data: { versionNo: '1.8.0', remark: '修复若干问题', url: '/app.apk', upgradeType: 1 },
  })
  await app.tap('版本号')
  // Unlike a dot, `[^]` also matches line breaks, so the three texts may stand on separate lines.
  expect(app.screen()).toMatch(/New[^]*V1.8.0[^]*修复若干问题/)
  await app.tap('暂不更新')
  await app.tap('版本号')
  await app.tap('立即更新')
  expect([startNewest.mock.calls.length, openFile.mock.calls.length]).toEqual([1, 0])

  // From here on the device accepts packages, so the same button downloads the file and opens it.
  vi.spyOn(device, 'takesPackages').mockReturnValue(true)
  await app.tap('版本号')
  app.answer({ method: 'GET', path: '/app.apk' }, 'package')
  await app.tap('立即更新')
  // The name is the last part of the announced `url`.
  expect(openFile.mock.lastCall![0].name).toBe('app.apk')

  app.answer(appApi.versionApp, { data: null })
  await app.tap('版本号')
  expect(app.screen()).toContain('线上未发布版本')
})
