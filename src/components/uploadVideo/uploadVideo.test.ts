/*
 * Opens the app on a page with a video field, lets each upload fail, and compares the message for
 * a small and a large file.
 */
import { expect, test } from 'vitest'
import { surfaces } from '@/shell/feedback'
import { openApp } from '../../../tests/app'

test('the message names the limit only if a video that failed to upload is too large for it', async () => {
  const app = await openApp('pagesC/allRepaire/add')
  app.answer({ method: 'POST', path: '/api/upload/uploadFile' }, { code: 500, msg: '系统繁忙' })
  for (const [size, message] of [
    [1e6, /^上传失败！$/],
    [2e8, /^上传失败！视频超过100MB/],
  ] as const) {
    await app.tap('添加视频')
    // The size is overwritten, so a file of one byte can pass for 200 MB.
    await app.choose(Object.defineProperty(new File(['x'], 'a.mp4', { type: 'video/mp4' }), 'size', { value: size }))
    expect(surfaces.toast?.text).toMatch(message)
    // Removes the failed video, so that the next round starts with an empty field.
    await app.tap('删除')
  }
})
