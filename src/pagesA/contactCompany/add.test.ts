/*
 * Covers creating a team and editing one. Creation runs from the prompt for a user without a team,
 * through validation and the region picker, to the home page with the new team in phone storage.
 * Editing is tested with a failed load first, because saving a form that was never filled would
 * overwrite the team with blanks.
 */
import { flushPromises } from '@vue/test-utils'
import { expect, test } from 'vitest'
import { leaseApi } from '@/api/leaseApi'
import { mobileApi } from '@/api/mobileApi'
import { phoneStorage } from '@/platform/storage'
import { openApp } from '../../../tests/app'

test('a user who creates a team from the prompt starts to work in it', async () => {
  const app = await openApp('pagesD/noGroupTips/index', {}, { as: 'member' })
  await app.tap('立即创建')
  const fields = { '请填写,10字以内': '云山公寓', '请填写,6字以内': '云山', 负责人: '周敏', 联系电话: '12800138001' }
  // Fields are addressed by placeholder or by label, whichever they have. The phone number is
  // malformed on purpose and is corrected after the message.
  for (const [name, text] of Object.entries(fields)) await app.type(name, text)
  await app.tap('保 存')
  expect(app.screen()).toContain('请填写合法的电话号码')
  await app.type('联系电话', '13800138001')
  await app.tap('省市区县')
  for (const region of ['广东省', '广州市', '天河区']) await app.tap(region)
  await app.tap('保 存')
  const shown: string[] = []
  // Runs when the app asks for the user again after creating the team. Flushing first lets the
  // page render, so the text captured is what the user sees while that answer is pending.
  app.answer(leaseApi.userBaseInfo, async () => {
    await flushPromises()
    shown.push(app.screen())
    return {}
  })
  await app.tap('确定')
  expect(shown[0]).toContain('加载中') // a second tap on a slow line would create a second team
  // registerDate was not typed, so the form supplies it. The region goes out as a code in
  // fkAreaName and as three separate names.
  expect(app.request(mobileApi.enterpriseAdd)).toEqual({
    fullName: '云山公寓',
    simpleName: '云山',
    registerDate: '2026-12-22',
    chargePeople: '周敏',
    mobile: '13800138001',
    fkAreaName: '440106',
    province: '广东省',
    city: '广州市',
    area: '天河区',
  })
  expect(app.path).toBe('pages/index/index')
  expect(phoneStorage.rentUserInfo).toMatchObject({ fkEnterpriseName: '云山公寓', enterpriseCreate: 1 })
})

test('a team cannot be saved before it has loaded', async () => {
  const app = await openApp('pagesA/admin/userCompany')
  app.answer(mobileApi.enterpriseDetail, { code: 500, msg: '系统繁忙' })
  await app.tap('修改')
  // With nothing loaded there must be no save button at all.
  expect(app.screen()).not.toContain('保 存')
  app.answer(mobileApi.enterpriseDetail)
  await app.tap('加载失败，点击重试')
  await app.type('团队简称', '新名')
  await app.tap('保 存')
  await app.tap('确定')
  // The short name was the one field edited, but the others must be sent with it, as they were
  // loaded.
  expect(app.request(mobileApi.enterpriseDetailupdate)).toMatchObject({ fullName: '恒居公寓', fkAreaName: '310115' })
  expect(app.screen()).toContain('简称：新名')
})
