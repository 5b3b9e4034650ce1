// @vitest-environment node
import { expect, test, vi } from 'vitest'
import { noFacts } from './facts'
import { font, pdf } from './pdf'
import { contractText } from './text'

/**
 * The term has 1096 days, as 2028 is a leap year. So a `begDateAfterDayNum` of '1096' below leaves
 * nothing to charge, while '15' starts the rent on 16 January.
 */
const terms = { begDate: '2026-01-01', endDate: '2028-12-31', periodUnit: '1', periodVal: 3, priceIssue: 3000 }
const fixed = { increaseStartYearNum: 2, increaseConfigType: '2', increaseConfigAmount: 500 }

// Numbers occur both as text and as numbers, since terms may hold either. The cases also cover the
// edges, such as zero days of delay or an empty description, which must leave no empty brackets.
test.each([
  ['lease', fixed, '自第2年起，每月租金在上一年的基础上递增500.00元。'],
  ['lease', { otherAmount: 300, otherMemo: '停车位' }, '其他费用每月300.00元（停车位）。'],
  ['lease', { propertyPrice: 2, garbagePrice: 0 }, '每月2.00元，以下称物业费，由乙方随租金支付给甲方。'],
  ['lease', { commAmount: 80, commAmountDesc: '' }, '一次性费用80.00元。'],
  ['lease', { freeMonthNum: '30' }, '其中前30天为免租期。'],
  ['lease', { begDateAfterDayNum: '15' }, '自2026年1月16日起计收，此前的不再计收。'],
  ['lease', { begDateAfterDayNum: '1096' }, '租赁期内的租金和按月计算的费用已经结清，不再计收。'],
  ['lease', { memo: '不得饲养宠物\r\n钥匙三把' }, '\n不得饲养宠物\n钥匙三把\n'],
  ['lease', { deposit: '0' }, '\n甲方不收取押金。\n四、'],
  ['lease', {}, '未经甲方书面同意不得转租'],
  ['lease', { delayAmount: 7, configDelayDay: 7 }, '7日仍未付清的，自第8日起，每笔账单每日另付7.00元'],
  ['lease', { delayAmount: 7, configDelayDay: 0 }, '仍未付清的，自次日起，每笔账单每日另付7.00元'],
  ['lease', { periodUnit: 0, periodVal: 0, freeMonthNum: 15 }, '止。\n三、租金与押金\n租金共人民币3,000.00元'],
  ['lease', {}, '向对方支付当时一个月的租金作为违约金'],
  ['owner', {}, '甲方同意乙方在租赁期内将房屋转租'],
  ['owner', {}, '还应承担乙方因此应向租客支付的违约金和赔偿'],
] as const)('the contract document (%s) with %j contains: %s', (side, more, said) => {
  const blocks = contractText(side, { ...noFacts, terms: { ...terms, ...more } })
  // Blocks are joined with line breaks, so an expected text that begins with one also checks that
  // its clause starts a line. Tables count as empty here.
  expect(blocks.map((block) => ('text' in block ? block.text : '')).join('\n')).toContain(said)
})

test('the contract document names each amount, and the total of its bills', () => {
  const amounts = { priceIssue: 3000.5, deposit: 6001, propertyPrice: 2, garbagePrice: 30, delayAmount: 7 }
  // 36 bills of 3000.50 make the 108,018.00 expected in the last row of the table.
  const bills = Array.from({ length: 36 }, () => ({ name: '租金', billDate: '', payDate: '', amount: 3000.5 }))
  const blocks = contractText('lease', { ...noFacts, terms: { ...terms, ...amounts }, bills })
  // Tables have no `text`, so they are compared as JSON, which makes a whole row searchable.
  const text = blocks.map((block) => ('text' in block ? block.text : JSON.stringify(block))).join('\n')
  for (const said of [
    '租金每月人民币3,000.50元（大写：叁仟元伍角）',
    '押金为人民币6,001.00元（大写：陆仟零壹元整）',
    '物业管理费每平方米每月2.00元，垃圾处理费每月30.00元',
    '每日另付7.00元',
    '["合计","","","108,018.00"]',
  ])
    expect(text).toContain(said)
})

test('the PDF contains its font, which has the rare and foreign characters of names', () => {
  const text = '1的龍䶮𠮷𬭚김민수öłЖ✓'
  // Spreading splits the text by code points, so characters beyond 16 bits stay whole. A failure
  // lists the characters that the font lacks.
  expect([...text].filter((sign) => !font().hasGlyphForCodePoint(sign.codePointAt(0)!))).toEqual([])
  // Latin-1 turns each byte into one character, so names within the binary file can be searched.
  const file = pdf([{ kind: 'text', text }]).toString('latin1')
  expect(file).toContain('/FontFile3')
  // the names of fonts that are contained in part begin with six letters
  for (const [, name] of file.matchAll(/\/BaseFont \/(\S+)/g)) expect(name).toMatch(/^[A-Z]{6}\+/)
})

test('the PDF shows rare spaces as usual ones, joins letters, and leaves out invisible characters', () => {
  // With the clock stopped, equal text gives equal files, so whole files can be compared.
  vi.useFakeTimers({ now: 0 }) // files contain the time
  const made = (text: string) => pdf([{ kind: 'text', text }]).toString('latin1')
  // The two rare spaces become two usual ones, while the filler, the zero-width space and the
  // variation selector vanish.
  expect(made('夏沫\u2005\u202f租\u3164客\u200b\ufe0f')).toBe(made('夏沫  租客'))
  // NFD splits each syllable into its letters, which have to be joined again.
  expect(made('김민수'.normalize('NFD'))).toBe(made('김민수'))
  // The wide space has to survive, since it is the one kind besides the usual space that is kept.
  expect(made('乙\u3000方')).not.toBe(made('乙 方'))
  vi.useRealTimers()
})
