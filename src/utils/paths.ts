import { config } from './config'

/** Splits a field of stored paths, which are joined by commas. */
export const splitPaths = (text?: string | null) => (text ? text.split(',') : [])

export const fileAddress = (path: string) => config.res_img_url + path

/** Like `fileAddress`, but with Chinese names encoded, as pictures and players need it. */
export const encodedAddress = (path: string) => fileAddress(/[\u4e00-\u9fa5]/.test(path) ? encodeURI(path) : path)
