/*
 * Checks the form for work shifts: when it can be edited, which times it refuses, and what it
 * sends. Times are picked on wheels as a user would do, so each test depends on the hours of the
 * sample shift 行政班, by which its fields are found.
 */
import { expect, test } from 'vitest'
import { roleShiftApi } from '@/api/roleShiftApi'
import { openApp } from '../../../tests/app'

test('a shift can be changed only after 修改, and refuses check-in times that do not fit its hours', async () => {
  const app = await openApp('pagesA/admin/attendClass')
  await app.tap('行政班')
  const fields = document.querySelector<HTMLElement>('[inert]')!
  expect([fields.inert, app.screen()]).toEqual([
    true,
    expect.stringContaining('星期一、星期二、星期三、星期四、星期五'),
  ])
  await app.tap('修 改')
  expect(fields.inert).toBe(false)
  await app.tap('考勤周段')
  // The day is already chosen, so the tap removes it: Monday to Friday becomes Monday to Thursday,
  // sent as 0,1,2,3.
  await app.tap('星期五')
  await app.tap('确认选择')
  await app.type('允许迟到', '0')

  // Each row has the time now shown, the one to pick instead, and the expected message. Choosing
  // 18:00 for 22:00 fails because the range would end just when work does, and it has to end
  // later.
  for (const [time, row, fault] of [
    ['22:00', '18:00', '下班结束时间需大于下班时间'],
    ['07:30', '12:00', '上班开始时间需小于等于上班时间'],
    ['11:00', '08:00', '上班结束时间需大于等于上班时间'],
  ] as const) {
    await app.tap(time)
    // Column 0 holds the hours and column 1 the minutes.
    for (const [column, text] of row.split(':').entries()) {
      const wheels = document.querySelectorAll('.van-picker-column')
      const item = [...wheels[column]!.querySelectorAll('li')].find((one) => one.textContent === text)!
      item.click()
      // The wheel needs time to settle before its value can be confirmed.
      await app.wait(1000)
    }
    await app.tap('确认')
    expect(app.screen()).toContain(fault)
    // The old time is still there, so the refused one was not taken over.
    expect(app.screen()).toContain(time)
  }
  await app.tap('确认修改')
  await app.tap('确定')
  expect(app.request(roleShiftApi.editAttendClass)).toMatchObject({
    name: '行政班',
    weekSn: '0,1,2,3',
    onLate: '0',
    onRangeBegin: '07:30',
  })
})

test('a shift that ends at midnight accepts check-ins before and after it', async () => {
  const app = await openApp('pagesA/admin/attendClass')
  await app.tap('行政班')
  await app.tap('修 改')
  // The end of work moves to 00:00 first; the range from 23:00 to 01:00 then lies around it.
  // Compared as plain times of day, 23:00 would wrongly count as later than both.
  for (const [time, hour] of [
    ['18:00', '00'],
    ['16:00', '23'],
    ['22:00', '01'],
  ] as const) {
    await app.tap(time)
    const hours = document.querySelector('.van-picker-column')!.querySelectorAll('li')
    ;[...hours].find((one) => one.textContent === hour)!.click()
    await app.wait(1000)
    expect(document.querySelector('.heard')!.textContent).toBe(`${hour}:00`)
    await app.tap('确认')
  }
  await app.tap('确认修改')
  await app.tap('确定')
  const shift = { offTime: '00:00', offRangeBegin: '23:00', offRangeEnd: '01:00' }
  expect(app.request(roleShiftApi.editAttendClass)).toMatchObject(shift)
})

test('a range for check-ins can be set only after the working time', async () => {
  const app = await openApp('pagesA/admin/attendAddClass')
  await app.tap('开始时间')
  expect(app.screen()).toContain('请先选择上班时间')
})
