/*
 * Tests editing employees and their accounts, including people who have left. Two sets of pages
 * are involved: the employee's details with company, certificates and bank account, and the
 * account with name and phone number. A recurring concern is that saving one field must not
 * disturb the others, such as a former colleague's status. The account pages also explain, before
 * the user confirms, how the owner of a number will be able to sign in.
 */
import { expect, test } from 'vitest'
import { mobileApi } from '@/api/mobileApi'
import { roleShiftApi } from '@/api/roleShiftApi'
import { openApp } from '../../../tests/app'

test('an employee is saved with all fields, and without the department when the company changes', async () => {
  const app = await openApp('pagesA/empManage/index')
  await app.tap('陈嘉禾')
  await app.tap('基础设置')
  await app.tap('所属公司')
  await app.tap('恒居商务')
  await app.tap('学历证书')
  await app.tap('上传')
  await app.choose(new File(['x'], 'a.png', { type: 'image/png' }))
  await app.tap('保存')
  await app.tap('提 交')
  await app.tap('确定')
  // The bank account was not touched and must be sent all the same. departmentId is empty because
  // the company changed, and the detail page then shows the department as 未完善.
  expect(app.request(roleShiftApi.editEmp)).toMatchObject({
    id: app.service.sample('staff.leasing'),
    accountNo: '6214830212345678',
    departmentId: '',
    educationPic: [expect.stringMatching(/^upload\//)],
    empTag: 1,
    empTagStatus: true,
  })
  expect([app.path, app.screen()]).toEqual(['pagesA/empManage/detail', expect.stringMatching(/所属部门\s*未完善/)])
})

test('the account for the last wages of a former colleague can be entered', async () => {
  const app = await openApp('pagesA/empManage/index')
  await app.tap('离职')
  await app.tap('方志远')
  // Someone who has left keeps basic settings, but roles and deletion are not offered.
  expect(app.screen()).not.toMatch(/角色设置|删除人员/)
  await app.tap('基础设置')
  await app.type('账户账号', '6222')
  await app.tap('提 交')
  await app.tap('确定')
  const team = app.service.root.of(app.service.sample('team.main'))
  // Status 0 must survive the save, or entering an account for the last wages would bring the
  // person back as active.
  expect(team.need('EnterpriseEmp', app.service.sample('staff.left'))).toMatchObject({ accountNo: '6222', status: 0 })
})

test('a disabled account stays disabled when its number changes', async () => {
  const app = await openApp('pagesA/empManage/empManage')
  await app.tap('方志远')
  await app.type('手机号码', '12000000000')
  await app.tap('提 交')
  expect(app.screen()).toContain('手机号码格式不正确')
  await app.type('手机号码', '13000000000')
  await app.tap('提 交')
  await app.tap('确定')
  // The form does not show the status as something to edit, yet it must go out as 0; a default of
  // 1 would enable the account again.
  expect(app.request(mobileApi.editEmpAccount)).toMatchObject({ name: '方志远', mobile: '13000000000', status: '0' })
})

test('a changed phone number shows how its owner can sign in', async () => {
  const app = await openApp('pagesA/empManage/empManage')
  await app.tap('陈嘉禾')
  await app.type('手机号码', '13000000000')
  await app.tap('提 交')
  // The text appears before anything is confirmed, and the test ends there without saving.
  expect(app.screen()).toContain('陈嘉禾今后用13000000000登录，该号码首次使用需先注册账号')
})

test('a new account with a former colleague’s phone number names them, unless it is theirs', async () => {
  const app = await openApp('pagesA/empManage/add')
  const team = app.service.root.of(app.service.sample('team.main'))
  const { mobile } = team.need('EnterpriseEmp', app.service.sample('staff.left'))
  await app.type('手机号码', mobile)
  await app.type('人员姓名', '程一')
  await app.tap('提 交')
  expect(app.screen()).toContain(`${mobile}曾是“方志远”的手机号。程一须先在登录页通过“忘记密码”设置新密码`)
  // Cancelling keeps the number typed, so changing the name alone is enough to compare the two
  // messages.
  await app.tap('取消')
  await app.type('人员姓名', '方志远')
  await app.tap('提 交')
  // The number now goes with its former owner's name, so the note about signing in replaces the
  // warning.
  expect(app.screen()).toContain(`方志远今后用${mobile}登录`)
})
