/*
 * Walks through record forms as a user would, by tapping and typing at visible labels, and judges
 * them by path, screen text and toast. A table of pages drives one shared course of adding,
 * changing and deleting. The other tests lose the answer to a submission and check whether the
 * next attempt warns, resumes or starts afresh. Steps within a test build on one another, so their
 * order matters.
 */
import { expect, test } from 'vitest'
import { mobileApi } from '@/api/mobileApi'
import { phoneStorage } from '@/platform/storage'
import { surfaces } from '@/shell/feedback'
import { openApp } from '../../tests/app'

/**
 * The order of `fill` counts: its entries are entered in turn, and the first one not under 请选择
 * names the record in the list.
 */
type Road = [list: string, add: string, fault: string, fill: Record<string, string>, save: string, remove: string]

/** `fill` has texts by their label, and what to tap where the form shows 请选择. */
// prettier-ignore
const roads: Road[] = [
  ['pagesA/productManager/productManager', '产品登记', '请输入产品名称', { 名称: '门禁卡', 单位: '张' }, '确认修改', '删 除'],
  ['pagesA/stockManager/stockManager', '新增仓库', '请输入仓库名称', { 名称: '滨江仓' }, '确认修改', '删 除'],
  ['pagesB/manager/projectManager/projectManager', '新增', '请选择所属公司', { 请选择: '上海恒居房屋租赁有限公司', 项目名称: '屋顶花园' }, '保 存', '删 除'],
  ['pagesB/manager/fundAccountManager/fundAccountManager', '新增', '请选择所属公司', { 请选择: '上海恒居房屋租赁有限公司', 账户名称: '备用金二户' }, '确认修改', '删除'],
  ['pagesB/manager/companyerManager/companyerManager', '新增人员', '请填写人员名称', { 人员名称: '葛师傅', 请选择: '长期合作' }, '保 存', '删除'],
  ['pagesB/manager/filialeManager/filialeWyManager', '新增', '请输入公司名称', { 公司名称: '云栖物业', 公司简称: '云物' }, '保 存', '删 除'],
  ['pagesB/manager/noticeManager/noticeManager', '新增通知', '请填写标题', { 标题: '停水', 内容: '周六停水', 请选择: '活动安排' }, '保 存', '删 除'],
  ['pagesD/dictConfig/typeIndex', '添加', '请输入名称', { 名称: '展会' }, '修改保存', '删除'],
]

test.each(roads)('%s: a record is added, changed and deleted', async (list, add, fault, fill, save, remove) => {
  const app = await openApp(list)
  await app.tap(add)
  // The form is still empty, so the first failing check shows its message and no question opens.
  await app.tap('提 交')
  expect(surfaces.toast?.text).toBe(fault)

  for (const [label, text] of Object.entries(fill)) {
    if (label !== '请选择') await app.type(label, text)
    else for (const tapped of [label, text]) await app.tap(tapped)
  }
  if (app.screen().includes('过期时间')) for (const tapped of ['请选择', '确认']) await app.tap(tapped)
  await app.tap('提 交')
  await app.tap('确定')
  // In the row of projectManager this skips the company and yields 项目名称 with 屋顶花园.
  const [label, name] = Object.entries(fill).find(([label]) => label !== '请选择')!
  expect([app.path, app.screen()]).toEqual([list, expect.stringContaining(name)])

  await app.tap(name)
  await app.type(label, '改名')
  await app.tap(save)
  await app.tap('确定')
  expect([app.path, app.screen()]).toEqual([list, expect.stringContaining('改名')])

  await app.tap('改名')
  await app.tap(remove)
  // The question has to name the record as last saved, not as first added.
  expect(app.screen()).toContain('确认删除"改名"')
  await app.tap('确定')
  expect([app.path, app.screen()]).toEqual([list, expect.not.stringContaining('改名')])
})

test('a changed new record is not sent again without a warning when the first answer was lost', async () => {
  const app = await openApp('pagesA/stockManager/add')
  await app.type('名称', '滨江仓')
  app.answer(mobileApi.addStock, () => {
    throw new TypeError('the line was lost')
  })
  for (const text of ['提 交', '确定']) await app.tap(text)
  // Unchanged, the form would be sent again under its ordinary question. The remark makes it
  // differ from the remembered attempt, which brings the warning.
  await app.type('备注', '二楼')
  await app.tap('提 交')
  expect(app.screen()).toContain('可能已经保存')
})

// The unanswered submission was stored: continuing it unchanged adds nothing, which leaves 1,
// while a form filled in anew makes a second record of the same name.
test.each([
  ['继续提交', 1],
  ['重新填写', 2],
])(
  'a new record without an answer is offered when its form is opened again: %s leaves %i records',
  async (choice, times) => {
    const app = await openApp('pagesA/stockManager/stockManager')
    const add = async () => {
      for (const text of ['提 交', '确定']) await app.tap(text)
    }
    await app.tap('新增仓库')
    await app.type('名称', '滨江仓')
    await app.unanswered(add)
    await app.back()
    // the back key answers the question by continuing the form, then leaves it for later
    await app.tap('新增仓库')
    expect(document.activeElement!.getAttribute('role')).toBe('dialog')
    await app.back()
    expect(app.screen()).toContain('滨江仓')
    await app.back()

    await app.tap('新增仓库')
    await app.tap(choice)
    // Only 重新填写 empties the form; after 继续提交 the name is still there.
    if (times === 2) await app.type('名称', '滨江仓')
    await add()
    expect(app.path).toBe('pagesA/stockManager/stockManager')
    expect(app.screen().match(/滨江仓/g)).toHaveLength(times)
  },
)

test('a draft without an answer is not submitted as a second record without a warning', async () => {
  const app = await openApp('pagesC/noHouseBill/pay/add')
  for (const text of ['所属公司', '上海恒居房屋租赁有限公司', '账单对象', '吴桐', '账单科目', '办公用品'])
    await app.tap(text)
  await app.type('支付金额', '43.21')
  await app.unanswered(async () => {
    for (const text of ['存为草稿', '确定']) await app.tap(text)
  })
  // No field is typed after the draft. A remembered attempt includes its confirming question, so
  // another question is enough to count as a change.
  await app.tap('保存提交')
  expect(app.screen()).toContain('可能已经保存')
})

test('a new record saved at the second attempt no longer counts as unanswered', async () => {
  const app = await openApp('pagesA/admin/userCompany')
  const save = async () => {
    for (const text of ['保 存', '确定']) await app.tap(text)
  }
  await app.tap('去创建')
  for (const name of ['团队名称', '团队简称', '负责人']) await app.type(name, '滨江公寓')
  for (const text of ['所在地区', '江苏省', '苏州市', '姑苏区']) await app.tap(text)
  await app.unanswered(save)
  await save()
  expect(app.path).toBe('pagesA/admin/userCompany')
  // An answered attempt puts back the earlier unanswered one, so acceptance has to clear that as
  // well, or the form would be kept here.
  expect(phoneStorage.typed).toEqual({})
})
