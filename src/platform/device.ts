export { version as appVersion } from '../../package.json'

const agent = navigator.userAgent

/** The phone that the app runs on. An iPad says that it is a Mac, but a Mac has no touch screen. */
export const platform = /android/i.test(agent)
  ? 'android'
  : /iphone|ipad|ipod/i.test(agent) || (/macintosh/i.test(agent) && navigator.maxTouchPoints > 1)
    ? 'ios'
    : 'web'

/**
 * Whether the phone may install an app package. An app that was installed from the browser updates itself; a package
 * would be a second app beside it.
 */
export const takesPackages = () => platform === 'android' && !matchMedia('(display-mode: standalone)').matches
