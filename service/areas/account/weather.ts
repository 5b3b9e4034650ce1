import dayjs from 'dayjs'
import { endpoints } from '../../../src/api/endpoints'
import { Reply, serveOpen } from '../../kernel/serve'
import type { Records } from '../../kernel/world'

/** Stands in for the weather provider, in its own shapes: the same weather everywhere, different every day and hour. */
const provider = endpoints({
  now: { get: '/weather/now' },
  geocoder: { get: '/weather/geocoder' },
  forecast: { get: '/weather/forecast' },
})

const skies = [
  { weather: '晴', weather_code: 'sun', advice: '适宜', umbrella: '不带伞' },
  { weather: '多云', weather_code: 'cloud', advice: '较适宜', umbrella: '不带伞' },
  { weather: '小雨', weather_code: 'rain', advice: '不宜', umbrella: '带伞' },
]

function at(time: dayjs.Dayjs) {
  const season = Math.cos(((time.month() - 6) / 6) * Math.PI)
  const hour = Math.cos(((time.hour() - 14) / 12) * Math.PI)
  return { ...skies[time.date() % skies.length]!, degree: String(Math.round(21 + 8 * season + 4 * hour)) }
}

/** The map provider knows two places; everything lies near one of them. */
const towns = [
  {
    lat: 22.55,
    lng: 113.88,
    adcode: '440306',
    province: '广东省',
    city: '深圳市',
    district: '宝安区',
    street: '创业一路',
  },
  {
    lat: 31.23,
    lng: 121.53,
    adcode: '310115',
    province: '上海市',
    city: '上海市',
    district: '浦东新区',
    street: '世纪大道',
  },
]

serveOpen(provider, {
  now(_, { clock }: Records) {
    const { weather, degree } = at(clock.time)
    return new Reply({ weather, temperature: degree, city: '深圳市' })
  },
  geocoder({ location }) {
    const [lat, lng] = String(location).split(',').map(Number)
    const far = (town: (typeof towns)[number]) => Math.hypot(town.lat - lat!, town.lng - lng!)
    const { adcode, province, city, district, street } = towns.toSorted((a, b) => far(a) - far(b))[0]!
    const region = { province, city, district }
    const name = [...new Set([province, city, district])].join('')
    return new Reply({
      result: { address: name + street, address_component: region, ad_info: { adcode, ...region, name } },
    })
  },
  forecast(_, { clock }: Records) {
    const { weather, weather_code, degree, advice, umbrella } = at(clock.time)
    const cold = Number(degree) < 18
    return new Reply({
      data: {
        observe: {
          degree,
          weather,
          weather_short: weather,
          weather_code,
          humidity: '64',
          pressure: '1015',
          wind_direction: '东北风',
          wind_power: '3',
        },
        forecast_1h: Array.from({ length: 24 }, (_, hours) => {
          const time = clock.time.add(hours, 'hour')
          return { update_time: time.format('YYYYMMDDHH0000'), ...at(time) }
        }),
        index: {
          clothes: { name: '穿衣', info: cold ? '较冷' : '舒适' },
          umbrella: { name: '雨伞', info: umbrella },
          cold: { name: '感冒', info: cold ? '易发' : '少发' },
          carwash: { name: '洗车', info: advice },
          sports: { name: '运动', info: advice },
          sunscreen: { name: '防晒', info: weather === '晴' ? '较强' : '较弱' },
        },
        tips: { observe: [cold ? '天气有点冷，出门看房记得加件外套' : '气温舒适，适合带客户看房'] },
      },
    })
  },
})
