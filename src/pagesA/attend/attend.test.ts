/*
 * Checks attendance from both sides: an employee checking in, and an administrator setting the
 * place where that is done. locatePhone stands in for the device's position and has to be called
 * before the tap that asks for it. The address comes from a geocoder request, which app.answer can
 * make fail.
 */
import { expect, test, vi } from 'vitest'
import { mobileApi } from '@/api/mobileApi'
import { roleShiftApi } from '@/api/roleShiftApi'
import { openApp } from '../../../tests/app'

const geocoder = { method: 'GET', path: '/weather/geocoder' } as const

/** A phone in the office, or one that refuses to tell its location. */
function locatePhone(allowed = true) {
  // Calls back at once, with just the fields needed here, hence the casts. Code 1 equals
  // PERMISSION_DENIED, which is how a refusal is recognised.
  const getCurrentPosition = (found: PositionCallback, failed: PositionErrorCallback) =>
    allowed
      ? found({ coords: { latitude: 31.2317, longitude: 121.5224 } } as GeolocationPosition)
      : failed({ code: 1, PERMISSION_DENIED: 1 } as GeolocationPositionError)
  // geolocation is a getter on navigator, so the getter is mocked. Calling locatePhone again
  // replaces the earlier answer within the same test.
  vi.spyOn(navigator, 'geolocation', 'get').mockReturnValue({ getCurrentPosition } as Geolocation)
}

// The times sit on both sides of each boundary: 06:00 to 11:59 gives 0, 12:00 to 17:59 gives 1.
// Evening and early morning share 2, so 05:59 and 18:00 agree.
test.each([
  ['05:59', 2],
  ['06:00', 0],
  ['11:59', 0],
  ['12:00', 1],
  ['17:59', 1],
  ['18:00', 2],
])('a check-in at %s belongs to part %s of the day', async (time, attendSection) => {
  locatePhone()
  const app = await openApp('pagesA/attend/attend')
  await app.tap('考勤打卡')
  // The first tap opens the form and the second sends it. Setting the clock in between shows that
  // attendTime is the time of sending.
  vi.setSystemTime(`2026-12-22T${time}:00`)
  await app.tap('考勤打卡')
  expect(app.request(mobileApi.addAttend)).toMatchObject({
    lat: expect.closeTo(31.23, 2),
    address: expect.stringContaining('浦东新区'),
    attendTime: `2026-12-22 ${time}:00`,
    type: 0,
    attendSection,
  })
  await app.tap('确定')
  expect([app.path, app.screen()]).toEqual(['pagesA/attend/attend', expect.stringContaining(`2026-12-22 ${time}:00`)])
})

test('a check-in without a position or address is not sent, and can be tried again', async () => {
  locatePhone(false)
  const app = await openApp('pagesA/attend/add')
  await app.tap('考勤打卡')
  expect(app.screen()).toContain('没有定位权限')
  locatePhone()
  // Now the position is found but the address lookup fails, and that too must keep the check-in
  // from being sent.
  app.answer(geocoder, () => Promise.reject(new Error('offline')))
  await app.tap('考勤打卡')
  expect(app.request(mobileApi.addAttend)).toBeUndefined()
  // Without a second argument the endpoint gets its usual answer back.
  app.answer(geocoder)
  await app.tap('考勤打卡')
  expect(app.screen()).toContain('打卡成功')
})

test('the place for check-ins is set from the phone’s position, and the team keeps its name', async () => {
  locatePhone()
  const app = await openApp('pagesA/admin/attendAddress')
  await app.tap('世纪大道1500号')
  // Leaving without confirming must keep the stored place, which is why the same address can be
  // tapped again.
  await app.back()
  await app.tap('世纪大道1500号')
  await app.tap('使用当前位置')
  await app.type('地点名称', '前台')
  await app.tap('确定')
  await app.type('考勤范围', '50')
  await app.tap('保 存')
  await app.tap('确定')
  // closeTo with 2 digits allows a difference below 0.005. The phone's 121.5224 is 0.0076 away
  // from 121.53, so the raw reading would not pass.
  expect(app.request(roleShiftApi.updateEnterpriseInfo)).toMatchObject({
    name: '前台',
    address: expect.stringContaining('浦东新区'),
    lng: expect.closeTo(121.53, 2),
    attendRange: '50',
  })
  // The request's name is that of the place, 前台, and must not overwrite the team's own name.
  expect(app.service.root.need('Enterprise', app.service.sample('team.main')).fullName).toBe('恒居公寓')
})
