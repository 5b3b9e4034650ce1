/** The phone that the app runs on. */
const agent = navigator.userAgent

export const platform = /android/i.test(agent) ? 'android' : /iphone|ipad|ipod/i.test(agent) ? 'ios' : 'web'

export const appVersion = '1.7.1'
