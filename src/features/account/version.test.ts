import { expect, test, vi } from 'vitest'
import { appApi } from '@/api/appApi'
import * as files from '@/platform/files'
import { openApp } from '../../../tests/app'

test('a version other than the installed one is offered, fetched and handed to the installer', async () => {
  const openFile = vi.spyOn(files, 'openFile').mockResolvedValue()
  const app = await openApp('pages/profile/profile')
  expect(app.screen()).not.toContain('New')
  await app.tap('版本号')
  expect(app.screen()).toContain('当前已是最新版本')

  app.answer(appApi.versionApp, {
    data: { versionNo: '1.8.0', remark: '修复若干问题', url: '/app.apk', upgradeType: 1 },
  })
  await app.tap('版本号')
  expect(app.screen()).toMatch(/New[^]*V1.8.0[^]*修复若干问题/)
  await app.tap('暂不更新')
  await app.tap('版本号')
  app.answer({ method: 'GET', path: '/app.apk' }, 'package')
  await app.tap('立即更新')
  expect(openFile.mock.lastCall![0].name).toBe('app.apk')

  app.answer(appApi.versionApp, { data: null })
  await app.tap('版本号')
  expect(app.screen()).toContain('线上未发布版本')
})
