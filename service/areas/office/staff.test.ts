// @vitest-environment node
import { expect, test } from 'vitest'
import { appApi } from '../../../src/api/appApi'
import { leaseApi } from '../../../src/api/leaseApi'
import { leaseBaseApi } from '../../../src/api/leaseBaseApi'
import { mobileApi } from '../../../src/api/mobileApi'
import { newfunctionApi } from '../../../src/api/newfunctionApi'
import { roleShiftApi } from '../../../src/api/roleShiftApi'
import { workOvertimeApi } from '../../../src/api/workOvertimeApi'
import { openService } from '../../../tests/service'
import type { Doc } from '../../kernel/store'

/**
 * The keys go into the request as they are, so their spelling has to stay that of the endpoint.
 */
const handOver = (from: string, to: string) => ({ fkEmpIdsource: from, fkEmpIdTraget: to })

test('a member who leaves hands over records and roles, and only an administrator can do so', async () => {
  const { ask, answer, id, w } = await openService()
  const [leaving, heir] = [id('staff.leasing'), id('staff.finance')]
  const tenant = ask(leaseApi.addRenter, { name: '甲', tel: '13600000000', fkEnterpriseEmpId: leaving })
  // Read before the hand-over, since the heir should end up with the roles of both and the leaving
  // member with none.
  const roles = [leaving, heir].flatMap((member) => w.need('EnterpriseEmp', member).roleIds)
  // Both refusals are tried before the real hand-over, while the leaving member still has
  // everything.
  expect(answer(newfunctionApi.empdataToOtheremp, handOver(leaving, leaving)).msg).toBe('不能交接给本人')
  expect(answer(newfunctionApi.empdataToOtheremp, handOver(leaving, id('staff.left'))).msg).toBe('该人员已离职')
  ask(newfunctionApi.empdataToOtheremp, handOver(leaving, heir))
  expect(ask(leaseApi.detailRenter, { reqId: tenant.id })).toMatchObject({ fkEnterpriseEmpName: '赵启航' })
  expect(w.need('EnterpriseEmp', heir).roleIds.toSorted()).toEqual(roles.toSorted())
  expect(w.need('EnterpriseEmp', leaving).roleIds).toEqual([])

  // Another service, asked by an ordinary member about the work of others. Any code other than 200
  // passes.
  const member = await openService('member')
  expect(member.answer(newfunctionApi.empdataToOtheremp, handOver(leaving, heir)).code).not.toBe(200)
})

test('a member is removed only after handing over, and gets the same records back when they return', async () => {
  const { ask, answer, id, w } = await openService()
  const [leaving, heir] = [id('staff.leasing'), id('staff.finance')]
  // joinDate is kept from before, because coming back sets it to today.
  const { name, mobile, joinDate } = w.need('EnterpriseEmp', leaving)
  // A tenant of the heir's own, to tell apart what is given back from what the heir had anyway.
  ask(leaseApi.addRenter, { name: '甲', tel: '13600000000', fkEnterpriseEmpId: heir })
  // The number of tenants and the sorted roles, for the leaving member and then the heir, read
  // anew from the store at each call.
  const state = () =>
    [leaving, heir].map((member) => [
      w.by('RentTenant', 'fkEnterpriseEmpId', member).length,
      w.need('EnterpriseEmp', member).roleIds.toSorted(),
    ])
  const before = state()
  expect(answer(mobileApi.unbindEmp, { id: leaving }).msg).toMatch(/名下还有.*租客.*，请先办理离职交接$/)
  // records that come in after a hand-over need another one
  for (let time = 0; time < 2; time++) ask(newfunctionApi.empdataToOtheremp, handOver(leaving, heir))
  ask(mobileApi.unbindEmp, { id: leaving })
  ask(mobileApi.addEmpAccount, { name, mobile })
  // The array must match in length too, so this also shows that the return reused the old record
  // instead of adding a second one with the same number.
  expect(w.by('EnterpriseEmp', 'mobile', mobile)).toMatchObject([
    { id: leaving, status: 1, joinDate: w.today, roleIds: [] },
  ])
  // the first hand-over gives back what was theirs, and a second one moves the rest
  ask(newfunctionApi.empdataToOtheremp, handOver(heir, leaving))
  expect(state()).toEqual(before)
  ask(newfunctionApi.empdataToOtheremp, handOver(heir, leaving))
  // The expected roles are simply joined, which holds as long as the two members have none in
  // common.
  const [[first, theirs], [second, others]] = before as [[number, string[]], [number, string[]]]
  expect(state()).toEqual([
    [first + second, [...theirs, ...others].toSorted()],
    [0, []],
  ])
  // earlier months still list the member, for their wages
  const staff = ask(leaseBaseApi.getListEmpByYearMonth, { yearMonthVal: joinDate.slice(0, 7) })
  // joinDate is the former one here, so the month asked for is that of the first joining, although
  // the record now says today.
  expect(staff.map((row: any) => row.id)).toContain(leaving)
})

test.each([
  ['the first', [0, 1]],
  ['the last', [1, 0]],
])('two colleagues with the same role get it back from one deputy if %s returns first', async (_, order) => {
  // The numbers in order are indexes into away, so [1, 0] lets staff.left return first.
  const { ask, id, w, does } = await openService()
  const away = [id('staff.leasing'), id('staff.left')]
  const deputy = id('staff.finance')
  const rolesOf = (member: string): string[] => w.need('EnterpriseEmp', member).roleIds
  const [role] = rolesOf(away[0]!)
  const own = rolesOf(deputy)
  // Written straight to the store: staff.left becomes a member again, with the one role that both
  // colleagues share.
  does(() => w.put('EnterpriseEmp', away[1]!, { status: 1, roleIds: [role] }))
  // The second round shows that the first left nothing behind that would change who gets the role.
  for (let time = 0; time < 2; time++) {
    for (const one of away) ask(newfunctionApi.empdataToOtheremp, handOver(one, deputy))
    // back counts the returns and at picks the colleague. After the first return the deputy still
    // has the role for the other one, so own plus role; after the second just own is left.
    for (const [back, at] of order.entries()) {
      ask(newfunctionApi.empdataToOtheremp, handOver(deputy, away[at]!))
      expect([rolesOf(away[at]!), rolesOf(deputy)]).toEqual([[role], back ? own : [...own, role]])
    }
  }

  // what an administrator takes from the deputy, who then gets it for somebody else, is not theirs
  ask(newfunctionApi.empdataToOtheremp, handOver(away[0]!, deputy))
  // Setting the roles by hand ends what the deputy held for the first colleague. The next
  // hand-over brings the same role again, this time from the second.
  ask(roleShiftApi.reSelectRole, { id: deputy, roleIds: own })
  ask(newfunctionApi.empdataToOtheremp, handOver(away[1]!, deputy))
  ask(newfunctionApi.empdataToOtheremp, handOver(deputy, away[1]!))
  expect([rolesOf(away[1]!), rolesOf(deputy)]).toEqual([[role], own])

  // nor does it return to whoever hands over twice, if the deputy gets it for good
  for (const roleIds of [own, [...own, role]]) {
    // In the first round the role goes to the deputy and is taken away again. In the second the
    // administrator gives it to the deputy, when away[1] has none left to hand over. So the last
    // return finds no role to give back.
    ask(newfunctionApi.empdataToOtheremp, handOver(away[1]!, deputy))
    ask(roleShiftApi.reSelectRole, { id: deputy, roleIds })
  }
  ask(newfunctionApi.empdataToOtheremp, handOver(deputy, away[1]!))
  expect([rolesOf(away[1]!), rolesOf(deputy)]).toEqual([[], [...own, role]])
})

/** Three people with one tenant and one role each. `has` names whose tenants and whose roles each of them has. */
async function threePeople() {
  const team = await openService()
  const { ask, w, id } = team
  // The tests that use this refer to people by position: 0 is the user signed in as member, 1 is
  // staff.leasing and 2 is staff.finance.
  const people = [team.signIn('member').w.member!.id, id('staff.leasing'), id('staff.finance')]
  const roles = ['租赁专员', '财务', '行政人事'].map((name) => w.by('Role', 'name', name)[0]!.id)
  const addTenant = (of: number) =>
    ask(leaseApi.addRenter, { name: `${of}`, tel: `1360000000${of}`, fkEnterpriseEmpId: people[of] })
  // Existing tenants lose their owner, so that the lists below start with just those added here.
  team.does(() => {
    for (const { id: tenant } of w.all('RentTenant')) w.put('RentTenant', tenant, { fkEnterpriseEmpId: '' })
  })
  for (const [at, one] of people.entries()) {
    ask(roleShiftApi.reSelectRole, { id: one, roleIds: [roles[at]] })
    addTenant(at)
  }
  // Duplicates stay visible: two tenants called 0 and one called 2 give 002.
  const text = (all: unknown[]) => all.sort().join('')
  // One pair for each person, the names of their tenants and then their roles as positions in
  // roles. At the start it is 0 0, 1 1 and 2 2.
  const has = () =>
    people.map((one) => [
      text(w.by('RentTenant', 'fkEnterpriseEmpId', one).map(({ name }) => name)),
      text(w.need('EnterpriseEmp', one).roleIds.map((role: string) => roles.indexOf(role))),
    ])
  return { ...team, people, addTenant, has }
}

// Each row gives the hand-overs in order, and then whose work persons 0, 1 and 2 have at the end.
// In 0→1 1→2 2→0, person 2 has 0, 1 and 2 before the last step; person 0 gets back just their own,
// and 12 stays. In 0→1 0→2, the work of 0 moves on from 1 to 2, while 1 keeps their own.
test.each([
  ['0→1 0→2', ['', '1', '02']],
  ['0→1 0→2 2→0', ['0', '1', '2']],
  ['0→1 1→2 2→0', ['0', '', '12']],
  ['0→1 1→2 1→0', ['0', '', '12']],
  ['0→1 1→2 0→1', ['', '0', '12']],
  ['0→1 2→0 2→1 0→2', ['', '12', '0']],
])('work comes back the way it went before it goes elsewhere: %s', async (order, should) => {
  const { ask, people, has } = await threePeople()
  for (const step of order.split(' ')) {
    const [from, to] = step.split('→').map((at) => people[Number(at)]!)
    ask(newfunctionApi.empdataToOtheremp, handOver(from!, to!))
  }
  // Tenants and roles have to move alike, so one string is expected for both.
  expect(has()).toEqual(should.map((whose) => [whose, whose]))
})

test('who took over a colleague’s work while away keeps their common role when both are back', async () => {
  const { ask, people, has, w } = await threePeople()
  const [ill, deputy, colleague] = people as [string, string, string]
  const { roleIds } = w.need('EnterpriseEmp', ill)
  // The colleague now has role 0 in place of 2, the same as the one who is ill.
  ask(roleShiftApi.reSelectRole, { id: colleague, roleIds })
  for (const [from, to] of [
    [ill, deputy],
    [colleague, ill],
    [deputy, ill],
    [ill, colleague],
  ] as const)
    ask(newfunctionApi.empdataToOtheremp, handOver(from, to))
  // Role 0 reached ill twice, from the colleague and back from the deputy. Returning the
  // colleague's work must take just one of these claims, or ill would be left without a role.
  expect(has()).toEqual([['0', '0'], ['1', '1'], ['2', '0']]) // prettier-ignore
})

test('what comes in after a hand-over is handed over alone, and only administrators can move the rest', async () => {
  const { ask, signIn, w, people, addTenant, has } = await threePeople()
  const [giver, first, second] = people as [string, string, string]
  // Signs in as the giver, who is no administrator here, while ask acts as one.
  const give = (to: string) => signIn('member').answer(newfunctionApi.empdataToOtheremp, handOver(giver, to)).msg
  expect([give(first), give(first)]).toEqual(['操作成功', '操作成功'])
  addTenant(0)
  // The first call moves the tenant that came in since. The second finds nothing new, so it would
  // have to move what the first heir has, which the giver may not do.
  expect([give(second), give(second)]).toEqual(['操作成功', '只有团队管理员可以操作'])
  // second has the new tenant 0 but not role 0, and heirId still names first.
  expect([has(), w.need('EnterpriseEmp', giver).heirId]).toEqual([[['', ''], ['01', '01'], ['02', '2']], first]) // prettier-ignore
  ask(newfunctionApi.empdataToOtheremp, handOver(giver, second))
  // The administrator's call moved the earlier tenant and the role on from first, so second has
  // both tenants called 0.
  expect(has()).toEqual([['', ''], ['1', '1'], ['002', '02']]) // prettier-ignore
})

test('a deputy who is away keeps new work when somebody else gets theirs back', async () => {
  const { ask, people, addTenant, has } = await threePeople()
  const [back, away, deputy] = people as [string, string, string]
  ask(newfunctionApi.empdataToOtheremp, handOver(back, away))
  ask(newfunctionApi.empdataToOtheremp, handOver(away, deputy))
  // Comes in after away handed over, so the deputy doesn't have it and the return must leave it
  // where it is.
  addTenant(1)
  ask(newfunctionApi.empdataToOtheremp, handOver(deputy, back))
  // back has tenant and role 0 again, away keeps the new tenant without a role, and the deputy
  // still has away's earlier work.
  expect(has()).toEqual([['0', '0'], ['1', ''], ['12', '12']]) // prettier-ignore
})

test('a founder hands over the team with their work, if they send a code', async () => {
  const { ask, answer, id, w, signIn } = await openService()
  const [buyer, founder] = [signIn('member'), w.member!.id]
  const toBuyer = handOver(founder, buyer.w.member!.id)
  const isFounder = (one: typeof buyer) => one.ask(workOvertimeApi.entDetail).isCreate
  const remove = () => buyer.answer(mobileApi.unbindEmp, { id: founder }).msg

  signIn('operator').ask(newfunctionApi.empdataToOtheremp, toBuyer) // by an administrator
  ask(newfunctionApi.empdataToOtheremp, toBuyer) // by an app of an earlier version
  // Both calls went through without smdCode: they hand over the work, but the team keeps its
  // founder.
  expect([isFounder(buyer), buyer.w.root.get('Enterprise', w.team)?.fkUserId]).toEqual([0, w.user.id])

  ask(newfunctionApi.getCode, { applyType: 20 })
  // The code is read from the store, where the newest entry is the last.
  const { code: smdCode } = w.root.all('Code').at(-1)!
  const give = (to: string, code = smdCode) =>
    answer(newfunctionApi.empdataToOtheremp, { ...handOver(founder, to), smdCode: code }).msg
  expect(give(id('staff.leasing'))).toBe('“陈嘉禾”还没有注册账号，注册后才能接手团队')
  expect(give(buyer.w.member!.id, '')).toBe('验证码错误或已过期')
  // The elements are evaluated from left to right, so the buyer is asked before and after. The
  // refused attempts haven't used up the code, as the same one works here.
  expect([isFounder(buyer), give(buyer.w.member!.id), isFounder(buyer)]).toEqual([0, '操作成功', 1])
  expect(answer(appApi.deleteEnterprise, { id: w.team }).msg).toBe('只有团队创建者可以删除团队')
  // The buyer can now remove the former founder, and the second attempt finds them gone already.
  expect([remove(), remove()]).toEqual(['操作成功', '该人员已离职'])
})

test('a founder hands over all work with the team, also to a colleague who had handed theirs to them', async () => {
  const { ask, w, signIn } = await openService()
  const [buyer, founder] = [signIn('member'), w.member!.id]
  const theirs = buyer.w.member!.id
  const addTenant = (tel: string) => ask(leaseApi.addRenter, { name: '甲', tel, fkEnterpriseEmpId: founder })
  addTenant('13600000000')
  const state = () =>
    [founder, theirs].map((member) => [
      w.by('RentTenant', 'fkEnterpriseEmpId', member).length,
      w.need('EnterpriseEmp', member).roleIds.toSorted(),
    ])
  // Taken after the founder got a tenant but before any hand-over; the last check comes back to
  // these values.
  const [[own, rights], before] = state() as [[number, string[]], [number, string[]]]
  ask(newfunctionApi.empdataToOtheremp, handOver(theirs, founder))
  // The code is requested by the same person who then hands over.
  const give = (one: Pick<typeof buyer, 'ask'>, from: string, to: string) => {
    one.ask(newfunctionApi.getCode, { applyType: 20 })
    const { code: smdCode } = w.root.all('Code').at(-1)!
    one.ask(newfunctionApi.empdataToOtheremp, { ...handOver(from, to), smdCode })
  }
  const [[tenants, roles]] = state() as [[number, string[]]]
  // With a code everything moves at once, the founder's own work included, though a plain
  // hand-over to somebody whose work one has would first return just that.
  give({ ask }, founder, theirs)
  expect(state()).toEqual([
    [0, []],
    [tenants, roles],
  ])
  addTenant('13600000001')
  buyer.ask(newfunctionApi.empdataToOtheremp, handOver(founder, theirs))
  expect(state()[0]).toEqual([0, []])
  give(buyer, theirs, founder) // it was a mistake
  // The founder has one tenant more than at first, the one added after the team was given away.
  // The buyer is back at what they had before.
  expect(state()).toEqual([[own + 1, rights], before])
})

test('repairs under way go to whoever takes over, but not those of a colleague who has the number now', async () => {
  const { ask, id, w, does } = await openService()
  const [leaving, heir, other] = ['staff.leasing', 'staff.finance', 'staff.left'].map((name) => id(name))
  // Two open repairs: the first stays open, the second is finished before the hand-overs.
  const [waiting, done] = w.by('RentRepairReport', 'status', 1).map((report) => report.id)
  const { mobile: miPhone, name: miName } = w.need('EnterpriseEmp', leaving)
  for (const reqId of [waiting, done]) ask(appApi.updateRentRepairReportToMai, { reqId, miName, miPhone })
  ask(appApi.updateRentRepairReportTozero, { reqId: done })
  const repairers = () => [waiting, done].map((one) => w.need('RentRepairReport', one).maintenancePeople)

  // The repairs were assigned by name and phone, and other now has the same phone. Their hand-over
  // must not take the repairs along, so both still name the first repairer.
  does(() => w.put('EnterpriseEmp', other!, { mobile: miPhone }))
  ask(newfunctionApi.empdataToOtheremp, handOver(other!, heir!))
  expect(repairers()).toEqual([miName, miName])
  ask(newfunctionApi.empdataToOtheremp, handOver(leaving!, heir!))
  // Just the open repair changes hands; the finished one keeps the name of who did it.
  expect(repairers()).toEqual(['赵启航', miName])
  expect(w.all('Message').at(-1)).toMatchObject({
    toId: heir,
    message: expect.stringContaining('、1个处理中的报修由您接手'),
  })
})

test('a repair comes back past a former deputy, whose number a colleague has now', async () => {
  const { ask, w, does, people } = await threePeople()
  const [back, former, deputy] = people.map((one) => w.need('EnterpriseEmp', one)) as [Doc, Doc, Doc]
  const [{ id: reqId }] = w.by('RentRepairReport', 'status', 1) as [Doc]
  ask(appApi.updateRentRepairReportToMai, { reqId, miName: back.name, miPhone: back.mobile })
  ask(newfunctionApi.empdataToOtheremp, handOver(back.id, former.id))
  ask(newfunctionApi.empdataToOtheremp, handOver(former.id, deputy.id))
  does(() => w.put('EnterpriseEmp', former.id, { status: 0 }))
  // A newcomer gets the number of former, through whom the repair went. The return to back has to
  // work all the same.
  ask(mobileApi.addEmpAccount, { name: '甲', mobile: former.mobile })
  ask(newfunctionApi.empdataToOtheremp, handOver(deputy.id, back.id))
  expect(w.need('RentRepairReport', reqId).maintenancePhone).toBe(back.mobile)
})

test('documents and bank accounts of staff are shown only to themselves and to those who manage staff', async () => {
  const { signIn, id } = await openService()
  const rowOf = (as: 'admin' | 'member') =>
    signIn(as)
      .ask(mobileApi.listMobileEmp)
      .find((row: any) => row.id === id('staff.leasing'))
  const cardOf = (as: 'admin' | 'member') => signIn(as).ask(roleShiftApi.getDetailEmp, { reqId: id('staff.leasing') })
  expect([rowOf('admin').accountNo, cardOf('admin').idnoPic.length]).toEqual(['6214830212345678', 2])
  for (const seen of [rowOf('member'), cardOf('member')])
    expect(seen).toMatchObject({ name: '陈嘉禾', sysCode: '保密', accountNo: '保密' })
  // Searches the whole answers, so that document paths or digits of sysCode are also found under
  // any other field.
  expect(JSON.stringify([rowOf('member'), cardOf('member')])).not.toMatch(/certificate|1994080212/)
})

test('the former phone numbers of members are kept, but not shown', async () => {
  const { ask, id, w } = await openService()
  const left = id('staff.left')
  // The same member twice, once from the store and once as the endpoint answers.
  const rows = [w.need('EnterpriseEmp', left), ask(roleShiftApi.getDetailEmp, { reqId: left })]
  expect(rows.map(({ formerPhones }) => Boolean(formerPhones))).toEqual([true, false])
})

test('members who have left are offered last, and only where the page asks for them', async () => {
  const { ask, id } = await openService()
  const offered = (query: object) => ask(mobileApi.listMobileEmp, { status: 1, ...query }).map((row: any) => row.id)
  const all = offered({ left: 1 })
  // Compares the order as well: with left, the list is the usual one followed by staff.left.
  expect(all).toEqual([...offered({}), id('staff.left')])
  expect(offered({ left: 1, keyWord: '周敏' })).toHaveLength(1)
})

test('only a search for the month of a sheet finds a member whose company was corrected since', async () => {
  const { ask, id, w } = await openService()
  // Both start in the second company. One is moved to the main company, the other stays there for
  // comparison.
  const [corrected, other] = w.all('EnterpriseEmp').filter(({ fkCompanyId }) => fkCompanyId === id('company.second'))
  const fkCompanyId = id('company.main')
  ask(roleShiftApi.editEmp, { ...corrected, fkCompanyId })
  const found = (name = '') =>
    ask(leaseBaseApi.getListEmpByYearMonth, { yearMonthVal: '2026-11', fkCompanyId, name }).map((row: any) => row.id)
  expect(found(corrected!.name)).toEqual([corrected!.id])
  // Without a name, the main company's sheet for that month leaves the corrected member out. A
  // name doesn't bring in somebody who is still in the other company.
  expect([found(), found(other!.name)]).toEqual([expect.not.arrayContaining([corrected!.id]), []])
})

test('a member who left during a month belongs to its staff, and is found for later months only by name', async () => {
  const { ask } = await openService()
  const left = (yearMonthVal: string, name?: string) =>
    ask(leaseBaseApi.getListEmpByYearMonth, { yearMonthVal, name }).filter((row: any) => row.statusDesc === '离职')
      .length
  // In the sample, staff.left joins 132 days after the day a year before today and leaves on the
  // first of the current month. So 2025-11 is too early, 2026-12 is the month of leaving, and
  // 2027-01 is past it.
  expect(['2025-11', '2026-12', '2027-01'].map((month) => left(month))).toEqual([0, 1, 0])
  // A name finds them in a month after they left, but not in one before they joined.
  expect(['2025-11', '2027-01'].map((month) => left(month, '方志远'))).toEqual([0, 1])
})
