/*
 * Follows one room through a transfer between two companies, from choosing it to finding the
 * voucher in its log. The steps depend on one another: a source company comes before rooms, a room
 * before the next page, and a target company and a picture before submitting. Each is left out
 * once to see its message.
 */
import { expect, test } from 'vitest'
import { mobileApi } from '@/api/mobileApi'
import { surfaces } from '@/shell/feedback'
import { openApp } from '../../../tests/app'

test('rooms can be moved to another company with their contracts, and only with a voucher', async () => {
  const app = await openApp('pagesA/changeCompany/index')
  await app.tap('滨江101')
  // Without a company the tap selects nothing, so the count stays at 0.
  expect([surfaces.toast?.text, app.screen()]).toEqual(['请选择所属公司', expect.stringContaining('已选择房源(0个)')])
  await app.tap('请选择所属公司')
  await app.tap('上海恒居房屋租赁有限公司')
  await app.tap('下一步')
  expect(surfaces.toast?.text).toBe('请至少选择一个房源')
  await app.tap('滨江101')
  await app.tap('下一步')
  // The dot stops at a line break, so the contract must be on the line right below its label.
  expect(app.screen()).toMatch(/滨江101\n关联出租合约：\n.*的合约/)
  await app.back()
  // Going back must not lose the selection.
  expect(app.screen()).toContain('已选择房源(1个)')
  await app.tap('下一步')
  await app.tap('确认转让')
  await app.tap('提 交')
  expect(surfaces.toast?.text).toBe('请选择转入公司')
  await app.tap('转入公司')
  await app.tap('恒居商务')
  await app.tap('提 交')
  expect(surfaces.toast?.text).toBe('请上传凭证')
  await app.tap('添加图片')
  await app.choose(new File(['x'], 'a.png', { type: 'image/png' }))
  for (const text of ['提 交', '确定']) await app.tap(text)
  expect(app.request(mobileApi.saveBatchAdjustHouse)).toMatchObject({
    ids: [expect.any(String)],
    updateFlag: '2',
    fromFkCompanyName: '上海恒居房屋租赁有限公司',
    toFkCompanyName: '恒居商务空间运营（上海）有限公司',
    adjustPic: expect.stringMatching(/png$/),
  })
  // After the transfer the selection is empty, and the room has left the list of its former
  // company.
  expect(app.screen()).toContain('已选择房源(0个)')
  expect(app.screen()).not.toContain('滨江101')
  // The room's id is taken from the request that was sent, since the test knows just its name.
  await app.open('/pagesB/optLog/optLog', { homeId: app.request(mobileApi.saveBatchAdjustHouse).ids[0] })
  await app.tap('转让至恒居商务')
  expect(app.screen()).toContain('凭证')
  expect(document.querySelector<HTMLImageElement>('.show-img img')!.src).toMatch(/png$/)
})
