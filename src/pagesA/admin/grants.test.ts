/*
 * Checks the pages where roles, shifts or a department are given to an employee, or picked for a
 * form. They are opened on top of another page, and a successful choice leads back to it. Expected
 * ids are looked up by name in the team's records, because they are not fixed in the tests. The
 * last test changes the employee's record while a page is open, to show that saving adds to the
 * roles stored now and not to those the page was opened with.
 */
import { expect, test, vi } from 'vitest'
import { appApi } from '@/api/appApi'
import type { Endpoint } from '@/api/endpoints'
import { roleShiftApi } from '@/api/roleShiftApi'
import { topPage } from '@/shell/stack'
import { openApp } from '../../../tests/app'

/** Each page shows an employee's stored choices, to which the tap adds another one. */
test.each<[path: string, tap: string, endpoint: Endpoint<any>, sent: (w: any, id: string) => object]>([
  [
    '/pagesA/admin/reSelectRole',
    '财务',
    roleShiftApi.reSelectRole,
    (w, id) => ({
      id,
      roleIds: ['财务', '租赁专员'].map((name) => w.by('Role', 'name', name)[0].id),
      roleNames: ['财务', '租赁专员'],
    }),
  ],
  [
    '/pagesA/admin/reSelectAttend',
    '客服早班',
    roleShiftApi.reSelectAttend,
    (w, id) => ({
      id,
      shiftIds: ['行政班', '客服早班'].map((name) => w.by('Shift', 'name', name)[0].id),
      shiftNames: ['行政班', '客服早班'],
    }),
  ],
  [
    '/pagesA/admin/deptSetting',
    '财务部',
    appApi.addDepartmentUser,
    (w, id) => ({ compPerson: { id }, rentDepartment: { id: w.by('RentDepartment', 'name', '财务部')[0].id } }),
  ],
])('%s saves the choice for an employee', async (path, tap, endpoint, sent) => {
  const app = await openApp('pagesA/empManage/index')
  const id = app.service.sample('staff.leasing')
  await app.open(path, { id })
  await app.tap(tap)
  await app.tap('提 交')
  await app.tap('确定')
  // The revision is taken off because its value can't be predicted. The remaining body must match
  // exactly.
  const { revision: _, ...body } = app.request(endpoint)
  // The expected body is built from the records by name. For roles, the stored 租赁专员 is joined by
  // the tapped 财务, giving two ids and two names in the same order.
  expect(body).toEqual(sent(app.service.root.of(app.service.sample('team.main')), id))
  expect(app.path).toBe('pagesA/empManage/index')
})

test('chosen shifts are returned to the form, also when none is chosen', async () => {
  const changeAttend = vi.fn()
  const app = await openApp('pagesA/empManage/index')
  // The picker hands its result to the page below through this offer. It must be added before the
  // picker opens, while the form is still the top page.
  topPage.value!.offers.add({ changeAttend })
  const [shift] = app.service.root.of(app.service.sample('team.main')).by('Shift', 'name', '行政班')
  // Id 9 comes without a name. It counts towards the 2 chosen shifts on the screen, but is absent
  // from what the picker returns.
  const open = () => app.open('/pagesA/admin/selectAttendClass', { currAttendData: [{ id: shift!.id }, { id: 9 }] })
  await open()
  expect(app.screen()).toContain('共2个班次，已选择班次(2个)')
  await app.tap('确认选择')
  await open()
  await app.tap('行政班')
  await app.tap('确认选择')
  // The outer list holds calls, the next their arguments. The second call thus has one argument,
  // an empty list: clearing the choice must still be reported, or the form would keep the old
  // shift.
  expect(changeAttend.mock.calls).toEqual([[[{ id: shift!.id, name: '行政班' }]], [[]]])
})

test.each([
  ['/pagesA/admin/reSelectRole', '提 交'],
  ['/pagesA/admin/selectRole', '确认选择'],
])('%s: a role that a colleague has just given is kept beside the new one', async (page, save) => {
  const app = await openApp('pagesA/empManage/index')
  const id = app.service.sample('staff.leasing')
  const w = app.service.root.of(app.service.sample('team.main'))
  const { roleIds } = w.get('EnterpriseEmp', id)!
  await app.open(page, { id, currRoleIds: roleIds.join(), editRoleState: 1 })
  // Takes two roles the employee lacks: the colleague gives the first, the user taps the second.
  const [given, added] = w.all('Role').filter((role) => !roleIds.includes(role.id))
  // This has to happen after the page opened, so that the roles it was opened with are out of date
  // when it saves.
  w.store.transaction(() => w.put('EnterpriseEmp', id, { roleIds: [...roleIds, given!.id] }))

  for (const text of [added!.name, save, '确定']) await app.tap(text)
  expect(app.path).toBe('pagesA/empManage/index')
  // Both sides are sorted because the order of the ids is not part of the rule; losing one of them
  // is what would fail.
  expect(w.get('EnterpriseEmp', id)!.roleIds.toSorted()).toEqual([...roleIds, given!.id, added!.id].toSorted())
})
