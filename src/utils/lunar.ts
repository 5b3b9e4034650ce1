const lunar = new Intl.DateTimeFormat('zh-CN-u-ca-chinese', { month: 'long', day: 'numeric' })

/** The day in the lunar calendar, such as 十四 or 廿三; the first day of a month gives the month's name. */
export function lunarDay(date: string) {
  const parts = lunar.formatToParts(new Date(`${date}T12:00:00`))
  const part = (type: string) => parts.find((one) => one.type === type)?.value ?? ''
  const day = Number.parseInt(part('day'))
  if (day === 1) return part('month')
  if (day % 10 === 0) return ['初十', '二十', '三十'][day / 10 - 1]!
  return '初十廿'[Math.floor(day / 10)]! + '一二三四五六七八九'[(day % 10) - 1]!
}
