/*
 * Runs one session in WebKit, and is skipped where that is not installed. After the sign-in it
 * scrolls a list, opens a lease and returns, then draws a chart and opens a PDF. The functions
 * given to ask and until run in the page, so they can't use variables of the test, and get values
 * as arguments.
 */
import { expect, onTestFinished, test } from 'vitest'
import { hasWebkit } from '../../bin/browsers'
import { sampleLogins, samplePassword } from '../../service/kernel/sample'
import { openWebkit } from '../webkit'
import { openServer } from './road'

test.skipIf(!hasWebkit())('an iPhone signs in, finds its place in a list, draws a chart, opens a PDF', async () => {
  const { url, ahead } = await openServer()
  const { ask, until, tap, type, view, picture, close } = await openWebkit(url, ahead)
  onTestFinished(close)
  await type('请输入手机号', sampleLogins.admin.phone)
  await type('请输入密码', samplePassword)
  for (const name of ['登 录', '同意', '登 录', '出租合约']) await tap(name)

  // A hidden page has a clientHeight of 0, so this finds the body that is on show.
  const place = () => [...document.querySelectorAll('.body')].find((one) => one.clientHeight)!.scrollTop
  // The browser limits scrollTop to the height of the content, so 1500 stays only once enough of
  // the list has loaded. Until then it is set again.
  await until(() => {
    const list = [...document.querySelectorAll('.body')].find((one) => one.clientHeight)!
    list.scrollTop = 1500
    return list.scrollTop === 1500
  })
  await ask(() => {
    // After scrolling, the cards above have small or negative tops. A click from a script doesn't
    // scroll, so the place stays 1500.
    const leases = [...document.querySelectorAll<HTMLElement>('section.card button.tap')]
    leases.find((one) => one.getBoundingClientRect().top > 200)!.click()
  })
  await until(() => location.hash.startsWith('#/pagesB/rentContarct/detail'))
  await tap('返回')
  await until(() => location.hash.startsWith('#/pagesB/rentContarct/index'))
  expect(await ask(place)).toBe(1500)

  await ask(() => void (location.hash = '#/pagesC/statistics/capitalAccount/trend'))
  await until(() => document.querySelectorAll('.chart [clip-path] > path').length >= 3)
  // taking a picture makes the engine draw what it has left out, so only the first one counts
  await ask(async () => {
    const began = performance.now()
    // Waits for 30 frames and for 1.5 seconds, whichever takes longer.
    for (let frame = 0; frame < 30 || performance.now() - began < 1500; frame++)
      await new Promise(requestAnimationFrame)
  })
  // Reads the picture's pixel at 52% of each line longer than 100 units. getScreenCTM turns the
  // chart's units into those of the window. White there means that the line was not drawn.
  const colours = await ask(
    async (address) => {
      const image = new Image()
      image.src = address
      await image.decode()
      const sheet = document.createElement('canvas').getContext('2d')!
      Object.assign(sheet.canvas, { width: image.width, height: image.height })
      sheet.drawImage(image, 0, 0)
      return [...document.querySelectorAll<SVGPathElement>('.chart [clip-path] > path')]
        .filter((line) => line.getTotalLength() > 100)
        .map((line) => {
          const { x, y } = line.getPointAtLength(line.getTotalLength() * 0.52).matrixTransform(line.getScreenCTM()!)
          return String(sheet.getImageData(x, y, 1, 1).data)
        })
    },
    await picture(),
  )
  expect(colours).toHaveLength(3)
  expect(colours).not.toContain('255,255,255,255')

  await view('/files/upload/contract/lease.pdf')
  await until(() => document.querySelector('.textLayer')?.textContent!.includes('房屋租赁合同'))
})
