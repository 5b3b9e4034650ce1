/*
 * Goes through a payment with Tab, Enter, arrows and Escape, and checks at each chosen element
 * that a frame is visible. Everything rests on the element that has the focus: choose moves it
 * until its name fits, and then presses Enter. At the end a tap must leave no frame.
 */
import { expect, test } from 'vitest'
import { openRoad } from './road'

test('a payment is prepared by keyboard alone, and a frame shows where that is', async () => {
  const { page, settle, screen, tap } = await openRoad('pagesB/batch/decoration/batchPay', 'admin')
  const focus = () =>
    page.evaluate(() => {
      const on = document.activeElement!
      return [on.getAttribute('aria-label') || on.textContent!.trim(), getComputedStyle(on).outlineStyle] as const
    })
  async function press(...keys: string[]) {
    for (const key of keys) await page.keyboard.press(key)
    await settle()
  }
  /** Moves on to an element, and presses Enter there. */
  async function choose(text: string, key = 'Tab') {
    const passed = []
    // Looks before it moves, so an element that already has the focus is taken at once. The limit
    // of 60 ends a search that would go round a sheet forever.
    while (!(await focus())[0].includes(text)) {
      passed.push((await focus())[0])
      if (passed.length > 60) throw new Error(`"${text}" is not among ${passed.join(' | ')}`)
      await page.keyboard.press(key)
    }
    expect((await focus())[1]).toBe('solid')
    await press('Enter')
  }

  await choose('所属公司')
  await choose('上海恒居房屋租赁有限公司')
  await choose('全选')
  await choose('批量付款')
  const row = page.locator('.page-popup .van-cell', { hasText: '收支日期' })
  // Drops the label before the first digit; parseInt then stops after the year.
  const year = async () => parseInt((await row.innerText()).replace(/\D+/, ''))
  const before = await year()
  await choose('收支日期')
  await press('Tab', 'Tab', 'Tab', 'ArrowUp') // the first wheel
  await choose('确认') // Tab has stayed in the sheet
  expect(await year()).toBe(before - 1)
  await choose('资金账户', 'Shift+Tab') // round the beginning of the sheet
  // The first Escape closes the list of accounts, the second the payment.
  await press('Escape', 'Escape')
  expect(await screen()).not.toContain('凭证图片')

  await tap('全选')
  expect((await focus())[1]).toBe('none')
})
