/*
 * Drives a team's contact book, its departments and its members through the screens a user sees. A
 * test opens a page with openApp, taps and types by visible text, then compares the request sent,
 * the current path and the screen. Where a state is awkward to reach by tapping, the last test
 * changes the team's records straight in the service behind the app. Path and screen are often
 * compared as one array, so a failure shows where the app ended up as well as what it displayed.
 */
import { expect, test } from 'vitest'
import { appApi } from '@/api/appApi'
import { loginApi } from '@/api/loginApi'
import { mobileApi } from '@/api/mobileApi'
import { changeTeam } from '@/features/account/session'
import { fullRoleId } from '@/records/role'
import { surfaces } from '@/shell/feedback'
import { openApp } from '../../../tests/app'

test('a department can be changed on its own page, and saving returns to the contact book', async () => {
  const app = await openApp('pagesA/admin/userManage')
  await app.tap('行政人事部（1）')
  await app.tap('移除吴桐')
  await app.tap('确定')
  // The ids are generated, so their type is checked and not their value. toEqual still rejects a
  // further field with a value, which toMatchObject would let pass.
  expect(app.request(appApi.deleteDepartmentUser)).toEqual({
    compPerson: { id: expect.any(String) },
    rentDepartment: { id: expect.any(String) },
    revision: expect.any(String),
  })
  await app.tap('添加人员')
  await app.tap('吴桐')
  await app.tap('周敏')
  await app.tap('保 存')
  await app.tap('确定')
  // The department was listed with 1 person, lost 吴桐 and then gained 吴桐 and 周敏: 1 - 1 + 2 = 2.
  expect(app.screen()).toContain('人员列表(2)')
  await app.tap('部门设置')
  await app.type('部门名称', '综合部')
  await app.tap('确认修改')
  await app.tap('确定')
  expect([app.path, app.screen()]).toEqual(['pagesA/admin/userManage', expect.stringContaining('综合部（2）')])
})

test('a department deleted from the list is still shown among those out of use', async () => {
  const app = await openApp('pagesA/rentDepartment/rentDepartment')
  await app.tap('财务部')
  await app.tap('删 除')
  expect(app.screen()).toContain('确认删除"财务部"?')
  await app.tap('确定')
  expect([app.path, app.screen()]).toEqual([
    'pagesA/rentDepartment/rentDepartment',
    expect.not.stringContaining('财务部'),
  ])
  // The deleted department has to be gone from the first list and present here, which shows that
  // it was taken out of use and not erased.
  await app.tap('失效')
  expect(app.screen()).toContain('财务部')
})

test('a new member needs a role, and loses the department when another company is chosen', async () => {
  const app = await openApp('pagesA/admin/userManage')
  await app.tap('新增人员')
  // Returns the text after the tap, so that a refused form can be checked in one expression.
  const submit = async () => {
    await app.tap('提 交')
    return app.screen()
  }
  await app.type('人员姓名', '程一')
  await app.type('手机号码', '11000000000')
  await app.type('身份证号', '1')
  // The phone number is already malformed here, yet the missing role is what gets reported: the
  // role is checked before the number's format.
  expect(await submit()).toContain('请选择人员角色')
  await app.tap('人员角色')
  await app.tap('财务')
  await app.tap('确认选择')
  expect(await submit()).toContain('手机号码格式不正确')
  await app.type('手机号码', '12000000000')
  await app.tap('所属部门')
  await app.tap('财务部（2）')
  expect(app.screen()).toMatch(/所属部门\s*财务部/)
  await app.tap('所属公司')
  await app.tap('恒居商务')
  // A department belongs to a company, so choosing another company must clear it. The request
  // below therefore carries an empty departmentId.
  expect(app.screen()).not.toContain('财务部')
  await submit()
  await app.tap('确定')
  expect(app.request(loginApi.userListAdd)).toMatchObject({
    name: '程一',
    status: '1',
    fkRoleName: '财务',
    roleNameList: ['财务'],
    departmentId: '',
    fkEnterpriseName: '恒居公寓',
  })
  expect([app.path, app.screen()]).toEqual(['pagesA/admin/userManage', expect.stringContaining('程一')])
})

test('a member removed from the team disappears from the contact book', async () => {
  const app = await openApp('pagesA/admin/userManage')
  await app.tap('吴桐')
  await app.tap('删除人员')
  await app.tap('确定')
  expect(app.request(mobileApi.unbindEmp)).toMatchObject({ name: '吴桐' })
  expect([app.path, app.screen()]).toEqual(['pagesA/admin/userManage', expect.not.stringContaining('吴桐')])
})

test('a member without rights is offered no changes to a team', async () => {
  const app = await openApp('pagesA/admin/userCompany', {}, { as: 'member' })
  // Filters the labels instead of testing them singly, so a failure names the button that should
  // not be there. It is a function because the screen differs on each of the three pages.
  const offered = () =>
    ['修改', '解散', '新增人员', '新增部门', '添加人员'].filter((text) => app.screen().includes(text))
  expect(offered()).toEqual([])
  await app.tap('恒居公寓')
  expect([app.path, offered()]).toEqual(['pagesA/admin/userManage', []])
  await app.tap('财务部')
  expect([app.path, offered()]).toEqual(['pagesA/admin/userDeptManage', []])
})

test('a user who manages another of their teams chooses among its roles and companies', async () => {
  const app = await openApp('pagesA/admin/userCompany')
  const team = { fullName: '云山公寓', simpleName: '云山', registerDate: '2026-12-01', chargePeople: '林晓' }
  // The second team is created by a direct call, since its form is not the subject here. After
  // changeTeam the user works in 云山公寓 while looking at 恒居公寓, which is the situation the rest of
  // the test depends on.
  await mobileApi.enterpriseAdd({ ...team, mobile: '13800138000', fkAreaName: '310115' })
  await changeTeam()
  await app.pullDown()
  for (const text of ['恒居公寓', '陈嘉禾', '离职交接']) await app.tap(text)
  expect(app.screen()).toContain('请先在首页切换到该团队')
  await app.tap('角色设置')
  // [^] also matches line breaks, so the count and the role may stand on different lines.
  expect(app.screen()).toMatch(/共5个角色[^]*租赁专员/)
  await app.back()
  // One step back leaves the roles and the next leaves the employee, which uncovers the contact
  // book with its 新增人员 button.
  await app.back()
  await app.tap('新增人员')
  expect(app.screen()).toContain('上海恒居房屋租赁有限公司')
  await app.tap('所属公司')
  // The companies offered must be those of the team being managed, so the current team's name may
  // not appear among them.
  expect(app.screen()).not.toContain('云山公寓')
  await app.back()
  const w = app.service.root.of(app.service.sample('team.main'))
  const { mobile } = w.need('EnterpriseEmp', app.service.sample('staff.left'))
  const own = w.all('Role').filter(({ id }) => id !== fullRoleId)
  // Leaves the team with fullRoleId alone, which makes the role picker show its 现在只有 hint. The
  // removed records stay in own so that they can be put back under the same ids.
  w.store.transaction(() => own.forEach(({ id }) => w.remove('Role', id)))
  for (const text of ['人员角色', '现在只有']) await app.tap(text)
  // Tapping the hint must not lead on to adding a role, because that would concern the current
  // team. The path stays the same and a toast asks the user to switch first.
  expect([app.path, surfaces.toast?.text]).toEqual(['pagesA/admin/selectRole', '请先在首页切换到该团队'])
  await app.back()
  w.store.transaction(() => own.forEach((role) => w.add('Role', role, role.id)))
  for (const text of ['人员角色', '财务', '确认选择']) await app.tap(text)
  for (const [field, text] of Object.entries({ 人员姓名: '程一', 手机号码: mobile, 身份证号: '1' }))
    await app.type(field, text)
  await app.tap('提 交')
  // The number was read from staff.left, so entering it for 程一 has to bring up the former owner's
  // name.
  expect(app.screen()).toContain(`${mobile}曾是“方志远”的手机号`)
})
