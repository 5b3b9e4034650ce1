import { config } from './config'

/** The stored files of a field, which holds their paths joined by commas. */
export const splitPaths = (text?: string | null) => (text ? text.split(',') : [])

export const fileAddress = (path: string) => config.res_img_url + path

/** The same with Chinese names encoded, as strips of pictures and players take it. */
export const encodedAddress = (path: string) => fileAddress(/[\u4e00-\u9fa5]/.test(path) ? encodeURI(path) : path)
