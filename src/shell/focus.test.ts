/*
 * Taps a control on three pages and checks that the focus moves to an element with the dialog
 * role, and back to the same control once the sheet is closed.
 */
import { expect, test } from 'vitest'
import { openApp } from '../../tests/app'

const focused = () => document.activeElement?.getAttribute('aria-label') || document.activeElement?.textContent

const place = '考勤位置：上海市浦东新区世纪大道1500号东城国际广场3幢'

test.each([
  ['pagesB/rentContarct/add', '付租周期：请选择', '付租周期：请选择'],
  ['pagesD/superRight/deleteFlow', '更多', '更多'],
  ['pagesA/admin/attendAddress', place, '选择位置'],
])('a dialog over %s takes the focus, has a name, and returns the focus when closed', async (page, text, name) => {
  const app = await openApp(page)
  await app.tap(text)
  expect([document.activeElement!.getAttribute('role'), focused()]).toEqual(['dialog', name])
  await app.back()
  expect(focused()).toBe(text)
})
