/*
 * Sends a small wheel event to a plain part of a sheet and to a picker column, and compares
 * whether the sheet may scroll.
 */
import { expect, test } from 'vitest'
import { onWheel } from './turn'

test('small steps of a touchpad scroll a sheet, but not while they turn a wheel', () => {
  const sheet = document.createElement('div')
  sheet.innerHTML = '<p></p><div class="van-picker-column"></div>'
  sheet.addEventListener('wheel', onWheel)
  const scrolls = [...sheet.children].map((part) =>
    part.dispatchEvent(new WheelEvent('wheel', { deltaY: 10, bubbles: true, cancelable: true })),
  )
  // `dispatchEvent` returns false once `preventDefault` was called. The distance of 10 is below
  // the 50 that turn a choice, yet it already holds back scrolling.
  expect(scrolls).toEqual([true, false])
})
