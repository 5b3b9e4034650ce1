import { endpoints } from '../../../src/api/endpoints'
import { Reply, serveOpen } from '../../kernel/serve'

/** Answers in place of the providers of weather and maps, with little data. */
const weatherApi = endpoints({
  now: { get: '/weather/now' },
  geocoder: { get: '/weather/geocoder' },
  forecast: { get: '/weather/forecast' },
})

const towns = [
  { lat: 22.55, lng: 113.88, adcode: '440306', province: '广东省', city: '深圳市', district: '宝安区' },
  { lat: 31.23, lng: 121.53, adcode: '310115', province: '上海市', city: '上海市', district: '浦东新区' },
]

serveOpen(weatherApi, {
  // users would take invented weather for real
  now: () => new Reply({ weather: '', temperature: '' }),
  forecast: () => new Reply({ data: {} }),
  /** The name of a place. Far from the known towns, these are its coordinates. */
  geocoder({ location }) {
    const [lat = 0, lng = 0] = String(location).split(',').map(Number)
    const town = towns.find((one) => Math.hypot(one.lat - lat, one.lng - lng) < 0.2)
    if (!town) return new Reply({ result: { address: `纬度${lat.toFixed(5)}，经度${lng.toFixed(5)}` } })
    const { adcode, province, city, district } = town
    const region = { province, city, district }
    const name = [...new Set([province, city, district])].join('')
    return new Reply({ result: { address: name, address_component: region, ad_info: { adcode, ...region, name } } })
  },
})
