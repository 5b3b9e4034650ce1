/*
 * Mounts the dialog on its own, with a bare page object provided and the request for a code
 * stubbed, and works it through the texts of its buttons.
 */
import { flushPromises, mount } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { newfunctionApi } from '@/api/newfunctionApi'
import { surfaces } from '@/shell/feedback'
import { pageKey } from '@/shell/page'
import ValidateCode from './ValidateCode.vue'

test('a verification code is requested at most once a minute, also when the dialog is opened again', async () => {
  const getCode = vi.spyOn(newfunctionApi, 'getCode').mockResolvedValue({ code: 200, data: null })
  const dialog = mount(ValidateCode, { global: { provide: { [pageKey as symbol]: { layers: new Set() } } } })
  const tap = async (text: string) => {
    await dialog
      .findAll('button')
      .find((one) => one.text() === text)!
      .trigger('click')
    await flushPromises()
  }
  const kind = 99 // a purpose of its own: for the others, other tests may have started the minute
  dialog.vm.open('解散团队', kind)
  await flushPromises()
  await tap('获取验证码')
  await dialog.get('input').setValue('123456')
  dialog.vm.closePop()
  dialog.vm.open('退出团队', kind)
  await flushPromises()
  // Finding the button by this text already shows that the countdown outlived closing and opening.
  await tap('60秒后重发')
  await tap('提 交')
  // One call for two taps; the message shows that the 123456 typed before closing is gone.
  expect([getCode.mock.calls, surfaces.toast?.text]).toEqual([[[{ applyType: kind }]], '请输入验证码'])
  dialog.unmount()
})
