/** Lengths may be given in rpx, of which 750 make the width of a screen. */
export const length = (text?: string) => text?.replace(/([\d.]+)rpx/g, (_, count) => `${count / 2}px`)
