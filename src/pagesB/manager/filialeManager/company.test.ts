/*
 * Walks through the management of the firm's own companies, of property companies and of
 * shareholders, from the lists to the forms and back. Several tests save a change and then open
 * the same record again, so that they check what was stored and not what the form still held.
 */
import { expect, test } from 'vitest'
import { appApi } from '@/api/appApi'
import { leaseApi } from '@/api/leaseApi'
import { surfaces } from '@/shell/feedback'
import { openApp } from '../../../../tests/app'

const list = 'pagesB/manager/filialeManager/filialeManager'
const name = '上海恒居房屋租赁有限公司'

test('the account holder follows the company’s name while it is typed, and otherwise stays', async () => {
  const app = await openApp(list)
  await app.tap(`编辑${name}`)
  await app.tap('修改')
  await app.type('开户名称', '恒居代收专户')
  await app.tap('保 存')
  await app.tap('确定')
  expect([app.path, app.request(leaseApi.updateFiliale)]).toEqual([
    list,
    expect.objectContaining({ accountName: '恒居代收专户', status: 1, defaultTag: 1 }),
  ])

  await app.tap(`编辑${name}`)
  await app.tap('修改')
  expect(app.screen()).toMatch(/开户名称\s+恒居代收专户/)
  await app.type('公司名称', '恒居')
  // The white space after 恒居 matters: the old holder, 恒居代收专户, begins with the same two characters
  // and would match without it.
  expect(app.screen()).toMatch(/开户名称\s+恒居\s/)
})

test('a property company that is stopped can be found again, but not chosen as payee', async () => {
  const app = await openApp('pagesB/manager/filialeManager/filialeWyManager')
  const stopped = '上海东城物业服务有限公司'
  for (const text of [stopped, '停用', '保 存', '确定']) await app.tap(text)
  expect(app.screen()).not.toContain(stopped)
  // The word that stopped the company on its form now picks the stopped ones in the list.
  await app.tap('停用')
  expect(app.screen()).toContain(stopped)
  await app.open('/pagesB/select/selectPeople')
  await app.tap('物业')
  // A company still in use has to be there first, or the next check would also pass on a list that
  // is empty.
  expect(app.screen()).toContain('社区物业管理中心')
  expect(app.screen()).not.toContain(stopped)
})

test('a company in use cannot be deleted, and its form stays open', async () => {
  const app = await openApp(list)
  await app.tap(`编辑${name}`)
  await app.tap('修改')
  await app.tap('删 除')
  await app.tap('确定')
  expect([app.title, surfaces.toast?.text]).toEqual(['公司管理-修改', '该记录已被使用，不能删除'])
})

test('shareholders are saved as a whole, and only after they have loaded', async () => {
  const app = await openApp(list)
  await app.tap(`编辑${name}`)
  // Saving replaces the whole list, so a form that could be sent before the holders arrived would
  // wipe them out.
  app.answer(appApi.getHolderList, { code: 500, msg: '系统处理失败' })
  await app.tap('关联股东')
  expect(app.screen()).not.toContain('提 交')

  app.answer(appApi.getHolderList)
  await app.tap('加载失败，点击重试')
  await app.tap('添加股东')
  await app.tap('移除股东')
  expect(app.screen()).toMatch(/请选择[^]*何丽娟/)
  // A second row is refused while the blank one has no holder.
  await app.tap('添加股东')
  expect(surfaces.toast?.text).toBe('请选择股东')
  await app.tap('请选择')
  await app.tap('郭立诚')
  // The holder is filled in by now, so the next 请选择 on the page belongs to the bank.
  await app.tap('请选择')
  await app.tap('成都银行')
  await app.type('请输入', '55')
  await app.tap('提 交')
  await app.tap('确定')
  expect(app.title).toBe('公司详情')

  await app.tap('关联股东')
  expect(app.screen()).toMatch(/郭立诚[^]*成都银行[^]*何丽娟\s+所占比例\(%\)\s+33.5/)

  // An empty list may be saved too, and the form then opens with one blank row.
  for (const text of ['移除股东', '移除股东', '移除股东', '提 交', '确定', '关联股东']) await app.tap(text)
  expect(app.screen()).toMatch(/选择股东\s+请选择/)
})
