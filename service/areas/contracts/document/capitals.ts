/*
 * Writes an amount in words by giving each digit its place and then tidying up the zeros.
 */
import { decimal, type Amount } from '../../../../src/utils/money'

const digits = '零壹贰叁肆伍陆柒捌玖'
/**
 * Indexed from the right, so whole yuan may have up to 13 digits.
 */
const places = ['', '拾', '佰', '仟', '万', '拾', '佰', '仟', '亿', '拾', '佰', '仟', '万']

/** An amount in formal Chinese numerals, which can't be altered with a stroke: 19600.5 → 壹万玖仟陆佰元伍角 */
export function amountInWords(amount: Amount) {
  const [yuan = '', cents = ''] = decimal(amount).toFixed(2).split('.')
  // 300000001 first gives 叁亿零零零零万零零零壹. Dropping the zeros before 万 leaves 亿万, an empty group,
  // which becomes 亿零; merging the zeros then gives 叁亿零壹.
  const whole = [...yuan]
    .map((digit, at) => {
      const place = places[yuan.length - 1 - at]!
      return digit === '0' ? `零${/[万亿]/.test(place) ? place : ''}` : digits[Number(digit)]! + place
    })
    .join('')
    .replace(/零+(?=[万亿])/g, '')
    .replace('亿万', '亿零')
    .replace(/零+/g, '零')
    .replace(/零$/, '')
  const [jiao, fen] = [...cents].map((digit) => digits[Number(digit)]!)
  if (cents === '00') return `${whole || '零'}元整`
  // A zero jiao is written only between yuan and fen: 1.05 has 零伍分, but 0.05 just 伍分.
  const small = (jiao === '零' ? (whole ? '零' : '') : `${jiao}角`) + (fen === '零' ? '' : `${fen}分`)
  return (whole && `${whole}元`) + small
}
