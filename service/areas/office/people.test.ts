// @vitest-environment node
import { expect, test } from 'vitest'
import { appApi } from '../../../src/api/appApi'
import type { Endpoint } from '../../../src/api/endpoints'
import { enterpriseApi } from '../../../src/api/enterpriseApi'
import { loginApi } from '../../../src/api/loginApi'
import { mobileApi } from '../../../src/api/mobileApi'
import { newfunctionApi } from '../../../src/api/newfunctionApi'
import { roleShiftApi } from '../../../src/api/roleShiftApi'
import { fullRoleId, type FunctionOptions } from '../../../src/records/role'
import { openService } from '../../../tests/service'
import { enterTeam, signIn, worldOf } from '../../kernel/session'
import type { Doc } from '../../kernel/store'
import { endMembership, joinTeam } from '../../model/membership'
import { messagesOf } from '../../model/messages'
import { functionsOf } from '../../model/people'

test('a new member sees the functions of their roles, and none once the role is deleted', async () => {
  const { w, ask, answer, id, does } = await openService()
  // Signs in afresh on each call, so the functions are those that the user has at that moment.
  const menuOf = (user: Doc) => functionsOf(worldOf(w.root, signIn(w.root, user))!).map(({ id }) => id)

  const [application] = ask(mobileApi.listEmpContact, { status: 1 })
  const role = w.by('Role', 'name', '财务')[0]!
  const decision = { id: application.id, auditStatus: '2', fkCompanyId: id('company.main'), roleIds: [role.id] }
  // The refusal must leave the application undecided, or the acceptance on the next line would
  // fail as already decided.
  expect(answer(mobileApi.checckContact, { ...decision, roleIds: [] }).msg).toBe('请选择人员角色')
  ask(mobileApi.checckContact, decision)
  expect(answer(mobileApi.checckContact, decision).msg).toBe('该申请已审核')

  const user = w.root.by('User', 'phone', application.mobile)[0]!
  expect(does(() => menuOf(user)).toSorted()).toEqual(role.functionIds.toSorted())
  expect(answer(roleShiftApi.editRole, { ...role, status: 0 }).msg).toMatch(/还有\d+人使用该角色/)
  // The list replaces all holders of the role, so an empty one takes it from everybody. Only then
  // can the role be put out of use, which was refused one step earlier.
  ask(roleShiftApi.addRoleEmp, { fkRoleId: role.id, fkEmpIdList: [] })
  ask(roleShiftApi.editRole, { ...role, status: 0 })
  // The user is still a member and can sign in, but has no functions left.
  expect(does(() => menuOf(user))).toEqual([])
})

test('an application is accepted if its user becomes a member in another way', async () => {
  const { w, ask, answer } = await openService()
  const [{ id, fkEnterpriseEmpName: name, mobile }] = ask(mobileApi.listEmpContact, { status: 1 })
  // Makes sure that there is a message about the application first; otherwise its absence at the
  // end would prove nothing.
  expect(w.by('Message', 'fkBillId', id)).not.toEqual([])
  expect(answer(mobileApi.addEmpAccount, { name, mobile }).code).toBe(200)
  // Nobody has decided on the application itself: adding its phone number as a member sets it to
  // 2, the same value that an acceptance sends.
  expect(ask(mobileApi.getDetailAuditApply, { id }).auditStatus).toBe(2)
  expect(w.by('Message', 'fkBillId', id)).toEqual([])
})

test('only administrators can accept members, change roles and remove members', async () => {
  const { answer, id, w } = await openService('member')
  const waiting = w.by('AuditApply', 'status', 1)[0]!.id
  const [colleague, role] = [id('staff.leasing'), w.member!.roleIds[0]]
  // The roles are given under both names because this object is spread into requests of different
  // kinds.
  const place = { fkCompanyId: id('company.main'), roleIdList: [role], roleIds: [role] }
  // Some of these requests aim at the member's own record, such as making herself an administrator
  // or taking the full role, and must be refused like those about colleagues.
  const all: [Endpoint<any>, object][] = [
    [mobileApi.checckContact, { id: waiting, auditStatus: '2', ...place }],
    [loginApi.userListAdd, { name: '甲', mobile: '13600000000', ...place }],
    [mobileApi.addEmpAccount, { name: '甲', mobile: '13600000000' }],
    [mobileApi.editEmpAccount, { id: colleague, name: '甲', mobile: '13600000000' }],
    [mobileApi.unbindEmp, { id: colleague }],
    [newfunctionApi.addAdmin, { id: w.member!.id }],
    [newfunctionApi.delAdmin, { id: id('staff.finance') }],
    [roleShiftApi.reSelectRole, { id: w.member!.id, roleIds: [fullRoleId] }],
    [roleShiftApi.addRoleEmp, { fkRoleId: fullRoleId, fkEmpIdList: [w.member!.id] }],
    [roleShiftApi.addRoleFunction, { fkRoleId: role, fkFunctionIdList: [] }],
  ]
  // The path is passed as the message of the assertion, so a failure names the endpoint concerned.
  for (const [endpoint, body] of all) expect(answer(endpoint, body).msg, endpoint.path).toBe('只有团队管理员可以操作')
})

test('members can do what the functions of their role allow, and nothing else', async () => {
  const { signIn, ask, answer, id } = await openService()
  const member = signIn('member')
  const [role] = member.w.member!.roleIds
  const [shift] = ask(roleShiftApi.listAttendClass)
  // The administrator reads the current records, and the member sends them back with one value
  // changed, so the right is all that can be missing.
  const changes: [Endpoint<any>, object][] = [
    [roleShiftApi.editEmp, { ...ask(roleShiftApi.getDetailEmp, { reqId: id('staff.leasing') }), code: '7' }],
    [roleShiftApi.editAttendClass, { ...shift, onLate: '7' }],
  ]
  // Signs the member in again for each request, so a change to her role counts at once.
  const codes = () => changes.map(([endpoint, body]) => signIn('member').answer(endpoint, body).msg)
  expect(codes()).toEqual(['您没有操作权限', '您没有操作权限'])
  const give = (...fkFunctionIdList: string[]) =>
    answer(roleShiftApi.addRoleFunction, { fkRoleId: role, fkFunctionIdList })
  // An id that no function has is refused, and the role stays usable for the next call. The valid
  // calls use the functions' names as their ids.
  expect(give('1800000000000000007').msg).toContain('请刷新后重试')
  give('人员管理', '考勤班次')
  expect(codes()).toEqual(['操作成功', '操作成功'])
})

test('all roles can be taken from a member, but saving none for somebody without a role is refused', async () => {
  const { answer, id } = await openService()
  const save = () => answer(roleShiftApi.reSelectRole, { id: id('staff.leasing'), roleIds: [] }).msg
  // The first call takes the roles away. The second finds nobody to take them from, so the same
  // empty list is treated as a choice that was forgotten.
  expect([save(), save()]).toEqual(['操作成功', '请选择人员角色'])
})

test('a role gives all functions that its form offers, except those marked as being for administrators', async () => {
  const { ask, signIn } = await openService()
  const { w } = signIn('member')
  // The form's functions come in groups, each with a `list`. The large page size is meant to fetch
  // all groups at once, since the comparison below needs the whole offer.
  const offered = ask(mobileApi.listOptionFunction, { pageSize: 200 }).flatMap(({ list }: FunctionOptions) => list)
  const fkFunctionIdList = offered.map(({ fkFunctionId }: Doc) => fkFunctionId)
  ask(roleShiftApi.addRoleFunction, { fkRoleId: w.member!.roleIds[0], fkFunctionIdList })
  const names: string[] = offered.map(({ fkFunctionName }: Doc) => fkFunctionName)
  // The names are compared in order, too, so the member's functions must follow the order of the
  // form. Names with the suffix for administrators are given to the role but left out of what the
  // member gets.
  expect(functionsOf(w).map(({ name }) => name)).toEqual(names.filter((name) => !name.endsWith('（限团队管理员）')))
})

test('a role that is changed while the team lacks one of its functions has it again afterwards', async () => {
  const { w, ask, signIn } = await openService()
  const operator = signIn('operator')
  const fkRoleId = signIn('member').w.member!.roleIds[0]
  // Replaces the functions of the whole team, so whatever isn't named here is lost to it until a
  // later grant.
  const grant = (...ids: string[]) =>
    operator.ask(enterpriseApi.addFunctionCompany, {
      fkEnterpriseId: w.team,
      fkFunctionList: ids.map((id) => ({ id })),
    })
  const menu = () => functionsOf(signIn('member').w).map(({ id }) => id)
  const give = (...fkFunctionIdList: string[]) => ask(roleShiftApi.addRoleFunction, { fkRoleId, fkFunctionIdList })
  give('发工资', '收房租')
  grant('收房租', '考勤打卡')
  // The team lacks 发工资 at this point, so leaving it out of the list is no decision against it. 收房租
  // is available, so leaving that out does remove it.
  give('考勤打卡')
  expect(menu()).toEqual(['考勤打卡'])
  grant('收房租', '考勤打卡', '发工资')
  // Once the team has all three functions again, 发工资 returns to the role, while 收房租 stays removed.
  expect(menu().toSorted()).toEqual(['发工资', '考勤打卡'])
  // The same request has a different effect now: 发工资 is available, so leaving it out takes it away
  // for good.
  give('考勤打卡')
  expect(menu()).toEqual(['考勤打卡'])
})

test('a team always keeps its founder as an administrator', async () => {
  const { ask, answer, id, w, signIn } = await openService()
  const me = w.member!.id
  // The refusal has to name 离职交接 as well, since that is how a founder can pass on the team.
  expect(answer(newfunctionApi.delAdmin, { id: me }).msg).toMatch(/^不能取消团队创建者的管理员身份.*“离职交接”/)
  expect(answer(mobileApi.unbindEmp, { id: me }).msg).toMatch(/^不能删除团队创建者.*“离职交接”/)
  expect(answer(roleShiftApi.addRoleEmp, { fkRoleId: fullRoleId, fkEmpIdList: [] }).msg).toContain('管理员角色')
  // A missing list must not be read as an empty one, which elsewhere takes a role from all its
  // holders.
  expect(answer(roleShiftApi.addRoleEmp, { fkRoleId: fullRoleId }).code).not.toBe(200)
  // The founder isn't in this list, yet keeps the functions of an administrator, as the next check
  // shows.
  ask(roleShiftApi.addRoleEmp, { fkRoleId: fullRoleId, fkEmpIdList: [id('staff.finance')] })
  expect(functionsOf(signIn('admin').w).map(({ name }) => name)).toEqual(
    expect.arrayContaining(['人员管理', '角色管理']),
  )
  ask(newfunctionApi.delAdmin, { id: id('staff.finance') })
  expect(ask(newfunctionApi.adminList).map((one: Doc) => one.id)).toEqual([me])
})

test('a new phone number on a member’s record gives access to its owner, and changes nobody’s own login', async () => {
  const { w, ask, id } = await openService()
  const { fkUserId, mobile, name } = w.need('EnterpriseEmp', id('staff.leasing'))
  ask(mobileApi.editEmpAccount, { id: id('staff.leasing'), name, mobile: '13600000000' })
  // The changed number leads to a user of its own, to whom the member's record is then tied.
  const heir = w.root.by('User', 'phone', '13600000000')[0]!
  expect(w.need('EnterpriseEmp', id('staff.leasing'))).toMatchObject({ fkUserId: heir.id, mobile: heir.phone })
  // The former user keeps the old number as their login and only loses the membership in this
  // team.
  expect(w.root.need('User', fkUserId).phone).toBe(mobile)
  expect(w.root.by('Membership', 'fkUserId', fkUserId)).toEqual([])
})

test('feedback for the operator cannot be read by somebody who takes over her phone number in a team', async () => {
  const { w, ask, answer, does, signIn } = await openService()
  const operator = signIn('operator')
  const { id, name, mobile } = operator.w.member!
  ask(mobileApi.addFeedback, { feedbackContent: '账目有误' })
  // Reads through the operator's own session, which stays the same throughout, so the count shows
  // what whoever has that access can see.
  const read = () => messagesOf(operator.w).filter(({ header }) => header === '意见反馈').length
  const give = () => answer(mobileApi.editEmpAccount, { id, name, mobile: '13600000000' }).msg
  expect(give()).toBe('超级管理员的手机号不能修改')
  // Sending the unchanged number along with a new name is allowed; only a different number is
  // refused.
  expect(answer(mobileApi.editEmpAccount, { id, name: '欧阳', mobile }).code).toBe(200)
  does(() => endMembership(w.root, w.team, w.need('EnterpriseEmp', id)))
  // Leaving the team doesn't lift the protection, because it hangs on the `DeviceAdmin` entry for
  // the number and not on the membership.
  expect([give(), read()]).toEqual(['超级管理员的手机号不能修改', 1])
  const [{ id: appointed }] = w.root.by('DeviceAdmin', 'mobile', mobile) as [Doc]
  does(() => w.root.remove('DeviceAdmin', appointed))
  // Without that entry the number can change, and the feedback doesn't pass to the new holder: the
  // count falls from 1 to 0.
  expect([give(), read()]).toEqual(['操作成功', 0])
})

test('a removed member is signed out only if they worked in this team and belong to another one', async () => {
  const { w, ask, does, id } = await openService()
  const { root, clock } = w
  const colleague = root.need('User', w.need('EnterpriseEmp', id('staff.leasing')).fkUserId)
  const busy = root.by('User', 'name', '陈国强')[0]! // in a team of his own
  const free = does(() => root.add('User', { name: '丁一', phone: '13600000001' }))
  // These sessions begin before the clock moves on, so for `busy` and `free` they are older than
  // their membership in this team.
  const people = [busy, free, colleague].map((user) => ({ user, token: does(() => signIn(root, user)) }))
  const signedIn = () => people.map(({ token }) => Boolean(worldOf(root, token)))

  clock.set('2026-12-22 10:00:00')
  for (const user of [busy, free]) {
    const { phone } = user
    ask(mobileApi.addEmpAccount, { name: '甲', mobile: phone })
    // Each new session goes to the front, so the colleague's first one stays last and the results
    // below can be read by position.
    people.unshift({ user, token: does(() => signIn(root, user)) })
    const [member] = w.by('EnterpriseEmp', 'mobile', phone)
    // A new number ties the record to another user, which removes this one from the team. The last
    // two digits keep the numbers apart: 13600000001 becomes 13600000101.
    ask(mobileApi.editEmpAccount, { id: member!.id, name: '甲', mobile: `136000001${phone.slice(-2)}` })
  }
  // Nobody is signed out: `busy` works in his own team, and `free` has no other team to go to.
  expect(signedIn()).toEqual([true, true, true, true, true])
  // From here on the colleague belongs to two teams, which is what makes the removal end a
  // session.
  does(() => joinTeam(root, colleague, busy.fkEnterpriseId))
  // on a second phone, the colleague already uses the other team
  const second = { user: colleague, token: does(() => signIn(root, colleague)) }
  does(() => enterTeam(worldOf(root, second.token)!, busy.fkEnterpriseId))
  people.push(second)
  does(() => endMembership(root, w.team, w.need('EnterpriseEmp', id('staff.leasing'))))
  // Only the fifth session ends, the colleague's on the first phone, which was in this team. The
  // sixth belongs to the same user but had already entered the other team.
  expect(signedIn()).toEqual([true, true, true, true, false, true])
})

test('one member can leave a department, or it is dissolved for all, also from another team of the user', async () => {
  const { ask, id, w, answer } = await openService()
  const { departmentId } = w.need('EnterpriseEmp', id('staff.leasing'))
  const rentDepartment = { id: departmentId }
  const people = () => ask(appApi.getDepartmentUserList, rentDepartment).length
  const before = people()
  ask(appApi.deleteDepartmentUser, { rentDepartment, compPerson: { id: id('staff.leasing') } })
  expect(people()).toBe(before - 1)
  // Without a department's id the request must fail, since a missing person would otherwise mean
  // closing a department for everybody.
  expect(answer(appApi.deleteDepartmentUser, { rentDepartment: {}, compPerson: {} }).code).not.toBe(200)

  // The user now works in the second team, but the department's own record still leads to the
  // first one.
  ask(mobileApi.changeEnterprise, { id: id('team.second') })
  ask(appApi.deleteDepartmentUser, { rentDepartment, compPerson: {} })
  expect(w.need('RentDepartment', departmentId).status).toBe(0)
  expect(w.by('EnterpriseEmp', 'departmentId', departmentId)).toEqual([])
})

const outside = '不在打卡时间范围内'
// Each row gives a time, changes to the place, the expected kind and result, and a reason if the
// check-in doesn't count. The first two rows show that lateness goes by whole minutes: 09:05:59 is
// still on time, 09:06:00 is late.
test.each([
  ['2026-12-21 09:05:59', {}, '上班打卡', '正常'],
  ['2026-12-21 09:06:00', {}, '上班打卡', '迟到'],
  ['2026-12-21 17:59:59', {}, '下班打卡', '早退'],
  ['2026-12-21 18:00:00', {}, '下班打卡', '正常'],
  ['2026-12-21 13:00:00', {}, '下班打卡', '无效', outside],
  ['2026-12-20 09:00:00', {}, '上班打卡', '无效', outside], // a Sunday
  ['2026-12-21 09:00:00', { lat: 31.24 }, '上班打卡', '无效', '距考勤位置1147米，不在300米的考勤范围内'],
  ['2026-12-19 06:00:00', {}, '下班打卡', '正常'], // the end of Friday’s night shift
  ['2026-12-21 06:00:00', {}, '上班打卡', '无效', outside], // nobody began on Sunday
  ['2026-12-22 23:56:00', {}, '下班打卡', '正常'], // the end of Tuesday’s late shift, at midnight
  ['2026-12-22 23:50:00', {}, '下班打卡', '早退'],
  ['2026-12-23 00:20:00', {}, '下班打卡', '正常'],
  ['2026-12-23 23:56:00', {}, '下班打卡', '无效', outside],
  ['2026-12-19 18:05:00', {}, '下班打卡', '正常'], // on Saturdays at any time
])('a check-in at %s with %j is %s, %s', async (time, elsewhere, attendTypeDesc, resultTypeDesc, reason?: string) => {
  const { ask, w } = await openService()
  const [day] = ask(roleShiftApi.listAttendClass, { keyWord: '行政班' })
  // The night shift ends on the day after it began and keeps the weekdays of the office shift. So
  // 06:00 on Saturday closes Friday's shift, while 06:00 on Monday has no Sunday shift to close.
  const night = { onTime: '22:00', onRangeBegin: '21:00', onRangeEnd: '23:00' }
  const morning = { offTime: '06:00', offRangeBegin: '05:30', offRangeEnd: '07:00' }
  const shift = { ...day, id: undefined, name: '夜班', ...night, ...morning }
  ask(roleShiftApi.saveAttendClass, shift)
  // `weekSn` counts from Monday as 0, so 1 is Tuesday, and the Saturday shift below has 5.
  const late = { onTime: '15:00', onRangeBegin: '14:30', onRangeEnd: '15:30', weekSn: '1' }
  // With `offLeave` 5, leaving counts as normal from 23:55: 23:56 is fine and 23:50 is early. The
  // range goes past midnight, so 00:20 on Wednesday still closes Tuesday's shift.
  const midnight = { offTime: '00:00', offLeave: 5, offRangeBegin: '23:45', offRangeEnd: '00:30' }
  ask(roleShiftApi.saveAttendClass, { ...day, id: undefined, name: '晚班', ...late, ...midnight })
  // A range from 00:00 to 00:00 sets no limit, so 18:05 on a Saturday is accepted.
  const anyTime = { offRangeBegin: '00:00', offRangeEnd: '00:00', weekSn: '5' }
  ask(roleShiftApi.saveAttendClass, { ...day, id: undefined, name: '周六班', ...anyTime })
  const shiftIds = w
    .all('Shift')
    .flatMap(({ id, name }) => (['行政班', '夜班', '晚班', '周六班'].includes(name) ? id : []))
  ask(roleShiftApi.reSelectAttend, { id: w.member!.id, shiftIds })

  const { lng, lat } = ask(roleShiftApi.detailEnterpriseInfo)
  w.clock.set(time)
  // The time sent along is the same in all rows and must be ignored: the stored one has to equal
  // the service's clock. `elsewhere` comes last, so it can replace the team's latitude.
  ask(mobileApi.addAttend, { lng, lat, attendTime: '2026-12-21 09:00:00', ...elsewhere })
  const [row] = ask(mobileApi.listAttend)
  expect(row).toMatchObject({ attendTime: time, attendTypeDesc, resultTypeDesc })
  expect(row.reason).toBe(reason)
})

test.each([
  ['早班', ['22 07:25 上班打卡', '22 07:26 上班打卡', '22 15:40 下班打卡', '22 15:41 下班打卡']],
  ['晚班', ['22 15:25 上班打卡', '22 15:26 上班打卡', '22 23:35 下班打卡', '23 15:25 上班打卡']],
  ['夜班', ['22 23:25 上班打卡', '23 07:35 下班打卡', '23 23:25 上班打卡', '24 07:35 下班打卡']],
])('whoever works in the %s of three that follow each other comes and leaves on time', async (_, times) => {
  const { ask, w } = await openService()
  const [day] = ask(roleShiftApi.listAttendClass)
  const ranges = { onRangeBegin: '00:00', onRangeEnd: '00:00', offRangeBegin: '00:00', offRangeEnd: '00:00' }
  // The three shifts cover the whole day, and the member gets all of them. One ends at the minute
  // when the next begins, so a check-in near 15:30 could mean coming or leaving, and what came
  // before has to decide.
  for (const [name, onTime, offTime] of [
    ['晚班', '15:30', '23:30'],
    ['夜班', '23:30', '07:30'],
    ['早班', '07:30', '15:30'],
  ])
    ask(roleShiftApi.saveAttendClass, { ...day, id: undefined, name, onTime, offTime, ...ranges, weekSn: '0,1,2,3,4' })
  // The new shifts are taken to be the last three in the store, so nothing else may be saved as a
  // shift in between.
  const shiftIds = w.all('Shift').slice(-3)
  ask(roleShiftApi.reSelectAttend, { id: w.member!.id, shiftIds: shiftIds.map(({ id }) => id) })
  const { lng, lat } = ask(roleShiftApi.detailEnterpriseInfo)
  for (const time of times) {
    // The first eight characters hold the day and the time: “22 07:25 上班打卡” sets the clock to
    // 2026-12-22 07:25:00.
    w.clock.set(`2026-12-${time.slice(0, 8)}:00`)
    ask(mobileApi.addAttend, { lng, lat })
  }
  // The list begins with the latest check-in, so the newest rows are cut off first and then turned
  // round to match `times`.
  const rows = ask(mobileApi.listAttend).slice(0, times.length).reverse()
  expect(rows.map((row: Doc) => `${row.attendTime.slice(8, 16)} ${row.attendTypeDesc}`)).toEqual(times)
  expect(rows.map((row: Doc) => row.resultTypeDesc)).toEqual(times.map(() => '正常'))
})

test('a shift that is out of use can be used again', async () => {
  const { ask, answer } = await openService()
  const [shift] = ask(roleShiftApi.listAttendClass, { status: 0 })
  // Asks for the choices when a member's shifts are set, where a shift with status 0 must not
  // appear.
  const offered = () => ask(roleShiftApi.listOptionAttend).some(({ id }: Doc) => id === shift.id)
  expect(offered()).toBe(false)
  expect(answer(roleShiftApi.editAttendClass, { ...shift, status: 1 }).msg).toBe('操作成功')
  expect(offered()).toBe(true)
})

test('a range for check-ins needs a place on the map', async () => {
  const { answer } = await openService()
  const typed = { name: '', address: '世纪大道1500号', lng: '', lat: '' }
  const save = (attendRange: unknown) => answer(roleShiftApi.updateEnterpriseInfo, { ...typed, attendRange }).code
  // With a range of 300 the empty coordinates are refused. A range of 0 sets no limit on the
  // distance, so the same data can be saved without them.
  expect([save('300'), save('0')]).toEqual([500, 200])
})
