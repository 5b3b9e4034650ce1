/*
 * Tests the register of contacts and the visits that refer to them, in a simulated app. A contact
 * created on one page is chosen on another, and the request shows what the visit stores of it.
 */
import { expect, test } from 'vitest'
import { mobileApi } from '@/api/mobileApi'
import { surfaces } from '@/shell/feedback'
import { openApp } from '../../../tests/app'

test('a contact can be added and chosen for a visit, and the visit disabled and deleted', async () => {
  const app = await openApp('pagesA/contactManager/contactManager')
  await app.tap('联系登记')
  await app.type('名称', '街道消防办')
  await app.type('电话', '12000000000')
  await app.tap('提 交')
  expect(surfaces.toast?.text).toBe('手机号码格式不正确')
  await app.type('电话', '13900001111')
  await app.tap('提 交')
  await app.tap('确定')
  // The list masks the middle digits of the number, while the request for the visit below still
  // carries all of them.
  expect(app.screen()).toMatch(/名称：街道消防办\s*电话：139\*\*\*\*1111/)

  await app.open('/pagesA/visit/visit')
  await app.tap('跟进登记')
  await app.tap('跟进对象')
  await app.tap('街道消防办')
  await app.tap('团队')
  await app.tap('提 交')
  // Switching the kind of visit drops the contact chosen before, so it must be chosen again after
  // switching back.
  expect(surfaces.toast?.text).toBe('请选择跟进对象')
  await app.tap('个人')
  await app.tap('跟进对象')
  await app.tap('街道消防办')
  await app.type('跟进内容', '约定下周检查')
  await app.tap('提 交')
  await app.tap('确定')
  expect(app.request(mobileApi.addVisit)).toMatchObject({
    fkContactName: '街道消防办',
    fkContactTel: '13900001111',
    content: '约定下周检查',
    fkContactId: expect.any(String),
  })

  await app.tap('约定下周检查')
  await app.tap('设为无效')
  await app.tap('确定')
  expect(app.screen()).not.toContain('约定下周检查')
  // A disabled visit leaves the first list but remains under this tab, from where it can be
  // deleted.
  await app.tap('失效')
  await app.tap('约定下周检查')
  await app.tap('删除')
  await app.tap('确定')
  expect([app.path, app.screen()]).toEqual(['pagesA/visit/visit', expect.not.stringContaining('约定下周检查')])
})

test('a typed name does not keep the id of the contact chosen before', async () => {
  const app = await openApp('pagesA/visit/add')
  await app.tap('跟进对象')
  await app.tap('李晓燕')
  await app.tap('跟进对象')
  await app.type('名称：', '王师傅')
  await app.tap('添加')
  await app.type('跟进内容', '报价')
  await app.tap('提 交')
  await app.tap('确定')
  expect(app.request(mobileApi.addVisit)).toMatchObject({ fkContactName: '王师傅' })
  // A leftover id would tie the typed name to the wrong contact.
  expect(app.request(mobileApi.addVisit)).not.toHaveProperty('fkContactId')
})
