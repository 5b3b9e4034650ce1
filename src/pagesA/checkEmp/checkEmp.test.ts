/*
 * Covers the review of people who apply to join a team, and the role picker that the review shares
 * with role management. Accepting needs a company and then at least one role, while refusing needs
 * neither. Opened from the review, the picker returns its choice to the form; opened with
 * editRoleState 1, it saves to the employee itself. Records are adjusted in the service beforehand
 * to create a reused phone number, a team without ordinary roles and a role that no longer exists.
 */
import { expect, test } from 'vitest'
import { mobileApi } from '@/api/mobileApi'
import { roleShiftApi } from '@/api/roleShiftApi'
import { fullRoleId } from '@/records/role'
import { openApp } from '../../../tests/app'

test('an applicant is accepted with a company and roles', async () => {
  const app = await openApp('pagesA/checkEmp/checkEmp')
  const w = app.service.root.of(app.service.sample('team.main'))
  const { mobile } = w.by('AuditApply', 'fkEnterpriseEmpName', '沈佳怡')[0]!
  // Enters the applicant's number among the former phones of 方志远, keyed by the number, which is
  // what brings up the warning on submitting.
  w.put('EnterpriseEmp', app.service.sample('staff.left'), { formerPhones: { [mobile]: '1' } })
  await app.tap('沈佳怡')
  await app.tap('提 交')
  expect(app.screen()).toContain('请选择所属公司')
  await app.tap('所属公司')
  await app.tap('恒居')
  await app.tap('提 交')
  expect(app.screen()).toContain('请选择人员角色')
  await app.tap('人员角色')
  await app.tap('租赁专员')
  await app.tap('财务')
  await app.tap('确认选择')
  await app.type('审核意见', '欢迎')
  await app.tap('提 交')
  // The warning is part of the confirmation and does not block it: the next tap goes through.
  expect(app.screen()).toContain(`${mobile}曾是“方志远”的手机号`)
  await app.tap('确定')
  // 租赁专员 was tapped first, yet 财务 is expected first, so the order sent does not follow the taps.
  // Ids and names must stay in step.
  const [finance, leasing] = ['财务', '租赁专员'].map((name) => roleId(app, name))
  expect(app.request(mobileApi.checckContact)).toMatchObject({
    auditStatus: '2',
    auditMemo: '欢迎',
    fkCompanyId: app.service.sample('company.main'),
    roleIds: [finance, leasing],
    roleNames: ['财务', '租赁专员'],
    fkRoleName: '财务,租赁专员',
  })
  expect([app.path, app.screen()]).toEqual(['pagesA/checkEmp/checkEmp', expect.not.stringContaining('沈佳怡')])
  await app.tap('已审核')
  await app.tap('沈佳怡')
  expect(app.screen()).toMatch(/人员角色\s*财务、租赁专员/)
})

/**
 * Finds a role's id by name in the main team, and throws if there is no such role. The tests above
 * can use it because they run after the whole module has been evaluated.
 */
const roleId = (app: Awaited<ReturnType<typeof openApp>>, name: string) =>
  app.service.root.of(app.service.sample('team.main')).by('Role', 'name', name)[0]!.id

test('a team with the administrator role alone can add another role while accepting an applicant', async () => {
  const app = await openApp('pagesA/checkEmp/checkEmp')
  const w = app.service.root.of(app.service.sample('team.main'))
  const own = w.all('Role').filter(({ id }) => id !== fullRoleId)
  // One transaction removes the roles together and leaves fullRoleId, the state in which the
  // picker shows its hint.
  app.service.root.store.transaction(() => own.forEach(({ id }) => w.remove('Role', id)))
  for (const text of ['沈佳怡', '人员角色', '现在只有', '新增角色']) await app.tap(text)
  await app.type('名称', '租赁')
  for (const text of ['提 交', '确定']) await app.tap(text)
  expect(app.title).toBe('角色管理')
  // Saving the role ends on the role list, so one more step back is needed to reach the picker,
  // which must by then show the new role.
  await app.back()
  expect(app.screen()).not.toContain('现在只有')
  for (const text of ['租赁', '确认选择']) await app.tap(text)
  expect(app.screen()).toMatch(/人员角色\s*租赁/)
})

test('an applicant can be refused without a company or roles', async () => {
  const app = await openApp('pagesA/checkEmp/checkEmp')
  await app.tap('何国栋')
  await app.tap('否')
  await app.tap('提 交')
  await app.tap('确定')
  // A refusal is sent as -1, where an acceptance sends 2. The opinion and the roles may be empty.
  expect(app.request(mobileApi.checckContact)).toMatchObject({ auditStatus: '-1', auditMemo: '', roleIds: [] })
})

test('the roles of an employee are saved at once, with those that are no longer listed', async () => {
  const app = await openApp('pagesA/roleManage/roleManage')
  const leasing = roleId(app, '租赁专员')
  const id = app.service.sample('staff.leasing')
  const w = app.service.root.of(app.service.sample('team.main'))
  // Id 12 has no role in the list, as when a role was removed but the employee still refers to it.
  w.put('EnterpriseEmp', id, { roleIds: [leasing, '12'] })
  await app.open('/pagesA/admin/selectRole', { id, currRoleIds: `${leasing},12`, editRoleState: 1 })
  expect(app.screen()).toContain('已选择角色(2个)')
  await app.tap('确认选择')
  await app.tap('确定')
  // The unlisted id is sent along, so saving does not silently take it away. It has no name to
  // send, so there are two ids but one name.
  expect(app.request(roleShiftApi.reSelectRole)).toMatchObject({
    id,
    roleIds: [leasing, '12'],
    roleNames: ['租赁专员'],
  })
})
