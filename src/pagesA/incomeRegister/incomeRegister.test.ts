/*
 * Registers an income whose contact is first picked from a list, then replaced by one typed in,
 * and finally archives it. The thread through the test is that nothing of an earlier contact may
 * linger after a change of type or a new entry.
 */
import { expect, test } from 'vitest'
import { mobileApi } from '@/api/mobileApi'
import { surfaces } from '@/shell/feedback'
import { openApp } from '../../../tests/app'

test('a contact of an income can be chosen or typed, and belongs to one type', async () => {
  const app = await openApp('pagesA/incomeRegister/incomeRegister')
  await app.tap('收支登记')
  const contact = () => app.tap('收支对象')
  await contact()
  await app.tap('李晓燕')
  await app.tap('团队')
  await app.tap('提 交')
  // Switching to 团队 drops 李晓燕, who was chosen under another type.
  expect(surfaces.toast?.text).toBe('请输入收支对象')
  await contact()
  await app.tap('上海安居易房产经纪有限公司')
  await contact()
  // The & and = would break the name apart if it were placed unescaped in a page address.
  await app.type('请输入名称', '街道&居委会=2')
  await app.type('请输入手机号码', '1291688001')
  await app.tap('添加')
  expect(surfaces.toast?.text).toBe('手机号码格式不正确')
  // The number may be left empty, but the ten digits tried before are refused.
  await app.type('请输入手机号码', '')
  for (const text of ['添加', '提 交', '确定']) await app.tap(text)
  // fkContactId must be undefined: keeping the id of the company chosen before would tie the
  // income to the wrong contact.
  const { fkContactId, ...sent } = app.request(mobileApi.addIncome)
  expect([fkContactId, sent]).toEqual([
    undefined,
    expect.objectContaining({ fkContactName: '街道&居委会=2', fkContactTel: '', objectType: 2, type: 1 }),
  ])

  await app.tap('街道&居委会=2')
  for (const text of ['设为存档', '确定']) await app.tap(text)
  expect(app.screen()).not.toContain('街道')
})
