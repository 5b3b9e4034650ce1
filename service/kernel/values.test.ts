// @vitest-environment node
import { expect, test } from 'vitest'
import { convertTextFields, valueFault, shapeFault } from './values'

// The cases reach different checks. February 2025 has 28 days, so the 31st is refused; '1e400'
// becomes Infinity, which is above `largestFigure`; `floor` is no figure field and is refused only
// because its parsed value is infinite.
test.each([
  { payDate: '2025-02-31' },
  { payDate: 'abc' },
  { signDate: 'Invalid Date' },
  { endDate: '甲1' },
  { followTime: '2026-13-01 10:00' },
  { planAmount: [100] },
  { money: 1, applyMoney: 'abc' },
  { houseSize: '1e400' },
  { floor: JSON.parse('1e400') },
  { billFormList: [{ billDate: '2026-02-30' }] },
])('invalid values are refused: %j', (fields) => {
  // These words are common to the messages for dates and for figures, but not to the one for long
  // texts.
  expect(valueFault(fields)).toMatch(/不正确，请重新/)
})

test('a text that is too long is refused', () => {
  expect(valueFault({ rows: [{ memo: '长'.repeat(1e6) }] })).toBe('内容过长，最多20000字')
  expect(valueFault({ rows: [{ name: '长'.repeat(201) }] })).toBe('内容过长，最多200字')
})

test('all values that forms send are accepted, and so is an old record sent back unchanged', () => {
  // '2026-11' has no day, so no calendar check applies. The certificate numbers make 210
  // characters, more than `longestName`, which `nameFields` spares this field.
  const sent = {
    payDate: '',
    endDate: null,
    begDate: 'undefined',
    expireDate: '长期',
    billDate: '2026-11',
    onTime: '08:30',
    miTime: '2024-02-29 09:30',
    createTime: 1774000000000,
    dayTime: '2026-02-01,2026-02-28',
    planAmount: '100.5',
    refPrice: '面议',
    companySize: '50-100人',
    idCardNum: '310101199001011234',
    memo: '1e400, 2025-02-31',
    certificateNo: '沪（2019）浦字不动产权第00001号、'.repeat(10),
    signature: `data:image/png;base64,${'iVBOR'.repeat(1000)}`,
    sizesFormList: [{ houseSize: '12.5' }],
  }
  expect(valueFault(sent)).toBeUndefined()
  const old = { signDate: '2025-02-30', rows: [{ payDate: 'abc' }] }
  // The clone's `rows` is a new array, so it isn't skipped as identical. `valueFault` compares it
  // with the old rows part by part and finds 'abc' unchanged.
  expect(valueFault(structuredClone(old), old)).toBeUndefined()
})

test('values of text fields are stored as text at every depth', () => {
  const sent = {
    fullName: 12345,
    signDate: 20260101,
    fkAreaId: null,
    memo: ['甲', '乙'],
    rows: [{ name: true, money: 1 }],
    housingIdList: 0,
  }
  // Null in a text field and 0 in a list field are dropped, while `money` stays a number.
  const kept = { fullName: '12345', signDate: '20260101', memo: '甲,乙', rows: [{ name: 'true', money: 1 }] }
  expect(convertTextFields(sent)).toEqual(kept)
  // `toBe`, since fields that need no change come back as the same object, not as a copy.
  expect(convertTextFields(kept)).toBe(kept)
})

// A name ending in "Tel" makes `showTel` a text field, which can't be a boolean; 20,000 rows
// exceed `mostRows`.
test.each([
  { fullName: { a: 1 } },
  { memo: [{ a: 1 }] },
  { ids: 'a' },
  { showTel: false },
  { billFormList: { a: 1 } },
  { billFormList: [null] },
  { rentDepartment: { name: {} } },
  { billFormList: Array(20_000).fill({}) },
])('a malformed request is refused: %j', (sent) => expect(shapeFault(sent)).toBeDefined())

test('texts, numbers, null and lists of names are accepted in a request', () => {
  const sent = {
    name: 5,
    memo: null,
    roleNames: ['财务'],
    objccName: ['林晓'],
    ids: [],
    fkFunctionIdList: ['1'],
    typeList: '',
  }
  expect(shapeFault({ ...sent, rows: [sent] })).toBeUndefined()
})
