import { expect, test, vi } from 'vitest'
import { surfaces } from '@/shell/feedback'
import { regions } from '@/utils/region'
import { openApp } from '../../../tests/app'
import { getAreaCodeArr } from './areaCode'

const page = 'pagesD/weather/index'

test('the weather page explains how to allow the position when it is not allowed', async () => {
  const app = await openApp(page)
  expect(app.screen()).toContain('检测到您没打开定位权限，是否去设置打开？')
  await app.tap('确认')
  expect(app.screen()).toMatch(/允许.*定位/)
})

const forecast = { method: 'GET', path: '/weather/forecast' } as const

test('a place without weather data keeps the weather shown before', async () => {
  const getCurrentPosition = (found: PositionCallback) =>
    found({ coords: { latitude: 22.5, longitude: 113.9 } } as GeolocationPosition)
  vi.spyOn(navigator, 'geolocation', 'get').mockReturnValue({ getCurrentPosition } as Geolocation)
  const app = await openApp(page)
  expect(surfaces.toast?.text).toBe('抱歉，暂无该地区天气')
  expect(app.screen()).not.toContain('0°')
  const observe = { degree: '15', weather_short: '多云', humidity: '64' }
  app.answer(forecast, { data: { observe, index: { carwash: { name: '洗车', info: '较适宜' } } } })
  await app.tap('广东省 深圳市 宝安区')
  await app.tap('确认')
  expect(app.screen()).toMatch(/15°多云[^]*湿度 64%[^]*洗车 较适宜/)
  app.answer(forecast, { data: {} })
  await app.tap('广东省 深圳市 宝安区')
  // the wheel says where it stands
  const towns = [...document.querySelectorAll('.van-picker-column')].at(-1)!.querySelectorAll('li')
  ;[...towns].find((one) => one.textContent === '南山区')!.click()
  await app.wait(1000)
  expect(document.querySelector('.heard')!.textContent).toBe('广东省 深圳市 南山区')
  await app.tap('确认')
  expect(app.request(forecast).county).toBe('南山区')
  expect(surfaces.toast?.text).toBe('抱歉，暂无该地区天气')
  expect(app.screen()).toContain('15°')
})

test.each([
  [
    ['广东省', '深圳市', '宝安区'],
    ['44', '4403', '440306'],
  ],
  [['海外', '深圳市'], ['4403']],
  [
    ['江苏省', '南京市', '鼓楼区'],
    ['32', '3201', '410204'],
  ],
])('the area %j has the codes %j', async (names, codes) => {
  expect(getAreaCodeArr(await regions(), ...names)).toEqual(codes)
})
