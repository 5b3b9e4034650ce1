// @vitest-environment node
import { expect, test } from 'vitest'
import { appApi } from '../../../src/api/appApi'
import { leaseBaseApi } from '../../../src/api/leaseBaseApi'
import { newfunctionApi } from '../../../src/api/newfunctionApi'
import { roleShiftApi } from '../../../src/api/roleShiftApi'
import type { RentProcess, RentProcessObj } from '../../../src/records/process'
import { openService } from '../../../tests/service'
import { mayDecide, type Level } from '../../model/approvals'
import { decidePayments } from '../../model/payments'
import { endMembership } from '../../model/membership'
import { membersOrSuccessors } from '../../model/people'

/**
 * Each test gets its own service with two sessions on the same records: boss, an administrator,
 * and clerk, a member without those rights. What one session stores, the other sees, so the choice
 * of ask, answer or w decides only who acts.
 */
async function open() {
  const admin = await openService()
  const member = admin.signIn('member')
  const [boss, clerk] = [admin.w.member!.id, member.w.member!.id]

  // The row is passed on whole, because its fkProcessBillId tells getRentProcessObjList which
  // version to show.
  const read = (id: string): [RentProcess, RentProcessObj[]] => {
    const process = admin.ask(appApi.rentProcessListFor).find((one: RentProcess) => one.id === id)
    return [process, admin.ask(appApi.getRentProcessObjList, process)]
  }
  // The row is read anew for each save, so that its fkProcessBillId names the current version; an
  // older one would be refused as changed by somebody else. fkProcessId is added because the rows
  // of rentProcessListFor carry only id. The message is returned, so a refusal can be compared
  // just like a success.
  const save = (id: string, rentProcessObjList: Partial<RentProcessObj>[], as = admin.answer) =>
    as(appApi.addRentProcessObj, { rentProcess: { ...read(id)[0], fkProcessId: id }, rentProcessObjList }).msg

  /** Submits a payment request of this amount. */
  function request(applyAmount: number): string {
    const billDate = admin.w.today
    const fkFeeItemId = admin.w.all('RentFeeItem').find(({ name }) => name === '办公用品')!.id
    const line = {
      billDate,
      objPersonType: 10,
      objPersonId: admin.w.all('RentPeople')[0]!.id,
      objPersonName: '甲',
      fkFeeItemId,
    }
    const feeFormList = [{ ...line, applyAmount, otherAmount: 0 }]
    const fkCompanyId = admin.id('company.main')
    admin.ask(leaseBaseApi.addRentOtherBillNew, { type: 2, status: 2, billDate, fkCompanyId, feeFormList })
    // The new bill is taken to be the last one stored, so nothing else may add a RentOtherBill
    // between the call and this line.
    return admin.w.all('RentOtherBill').at(-1)!.id
  }

  const dismissed = (id: string) =>
    admin.does(() => endMembership(admin.w.root, admin.w.team, admin.w.need('EnterpriseEmp', id)))
  return { admin, member, boss, clerk, read, save, request, dismissed }
}

test('a bill is approved by the people whom its process named when it was submitted', async () => {
  const { admin, member, boss, clerk, read, save, request } = await open()
  const levels = [
    { levelName: '主管审核', objId: clerk, objccId: [] },
    { levelName: '负责人审核', objId: boss, objccId: [admin.id('staff.finance')] },
  ]
  expect(save('102', levels)).toBe('操作成功')
  expect(read('102')).toMatchObject([{ isConfig: '已配置', totalLevel: 2 }, levels])

  // The bill is submitted while clerk and then boss have to approve. The save after it leaves only
  // boss in the process, but the bill goes on with its own two levels.
  const id = request(300)
  save('102', [{ levelName: '负责人审核', objId: boss, objccId: [] }])
  const agree = { ids: [id], status: 3, memo: '' }
  // Boss comes second in the bill's own levels, so this first try is refused, although the current
  // version names nobody but boss.
  expect(admin.answer(leaseBaseApi.auditRentOtherBill, agree).msg).toBe('您没有审核该单据的权限')
  member.ask(leaseBaseApi.auditRentOtherBill, agree)
  // One approval completes the clerk's level. A repeat is reported as handled and doesn't count
  // towards the level of boss.
  expect(member.answer(leaseBaseApi.auditRentOtherBill, agree).msg).toContain('已被处理')
  admin.ask(leaseBaseApi.auditRentOtherBill, agree)
  // Process 108 is unchanged in this test and by default has a single level that books, so the
  // payment starts at 'book' without an audit.
  expect(admin.w.by('Payment', 'billId', id)).toMatchObject([{ stage: 'book', planAmount: 300 }])
  // The copy also comes from the levels kept in the bill, since the newer version has an empty
  // objccId.
  expect(admin.w.by('Message', 'toId', admin.id('staff.finance')).at(-1)?.header).toBe('审核抄送')

  const versions: RentProcess[] = admin.ask(appApi.rentProcessList, { id: '102' })
  // The newest version comes first: one level with status 1, then the replaced one with two levels
  // and status 0.
  expect(versions.slice(0, 2).map(({ status, totalLevel }) => [status, totalLevel])).toEqual([
    [1, 1],
    [0, 2],
  ])
})

test('payments are audited before booking when the process says so', async () => {
  const { admin, member, boss, clerk, read, save, request } = await open()
  const audit = { levelName: '付款审核', objId: clerk, objccId: [], flowFlag: 0 }
  const book = { levelName: '出纳付款', objId: boss, objccId: [], flowFlag: 1 }
  expect(read('108')[1]).toMatchObject([{ flowFlag: 1, fkProcessId: '108' }]) // the default
  // A single level with flowFlag 0 makes zero booking levels, while a process of payments needs
  // exactly one.
  expect(save('108', [audit])).toBe('请至少选择一个为记账流程')
  save('108', [audit, book])

  const id = request(80)
  expect(member.answer(leaseBaseApi.auditRentOtherBill, { ids: [id], status: 3 }).msg).toBe('您没有审核该单据的权限')
  // Process 102 has no levels here, so the bill gets a level that names nobody. Then the role
  // decides who may approve, which is why member was refused and admin succeeds.
  const level = admin.w.need('RentOtherBill', id).levels![0] as { empIds: string[] }
  expect(level.empIds).toEqual([])
  admin.ask(leaseBaseApi.auditRentOtherBill, { ids: [id], status: 3, memo: '' })
  // This is a function so that each check reads the stored payment again after its stage has
  // moved.
  const payment = () => admin.w.by('Payment', 'billId', id)[0]!
  expect(payment().stage).toBe('audit')
  const step = { agree: true, cashDate: admin.w.today, fkAccountId: admin.id('account.main') }
  // Boss is named for booking only, and being an administrator doesn't help while the clerk named
  // for the audit is still in the team.
  expect(() => admin.does(() => decidePayments(admin.w, 'audit', [id], step))).toThrow('没有处理该单据的权限')
  admin.does(() => decidePayments(member.w, 'audit', [id], step))
  admin.does(() => decidePayments(admin.w, 'book', [id], step))
  expect(payment().stage).toBe('review')
})

test('only administrators change processes, and the work of an auditor who left goes to their heir', async () => {
  const { admin, member, boss, clerk, save, request, dismissed } = await open()
  const levels = [{ levelName: '主管审核', objId: clerk, objccId: [] }]
  // Inside save, the process is still read as admin. Only the storing call is made by member, so
  // the refusal comes from addRentProcessObj.
  expect(save('102', levels, member.answer)).toBe('只有团队管理员可以操作')
  expect(save('102', [{ levelName: '主管审核', objId: '' }])).toBe('请选择1级审核对象')
  save('102', levels)
  const id = request(50)
  dismissed(clerk)
  const level = admin.w.need('RentOtherBill', id).levels![0] as Level
  // Clerk left without a successor, so an administrator may decide; otherwise the bill would be
  // stuck.
  expect(mayDecide(admin.w, level)).toBe(true)

  admin.does(() => admin.w.put('EnterpriseEmp', clerk, { roleIds: [], heirId: admin.id('staff.leasing') }))
  // Once there is a successor in the team, the administrator is out again. The same level object
  // is passed as before, so mayDecide must look up heirId when it is asked, not when the bill is
  // submitted.
  expect(mayDecide(admin.w, level)).toBe(false)
  admin.does(() => admin.w.put('EnterpriseEmp', clerk, { heirId: boss }))
  expect(mayDecide(admin.w, level)).toBe(true)
})

test('the current version of a process shows the successor of an auditor who left, and can be saved', async () => {
  const { admin, boss, clerk, read, save, dismissed } = await open()
  const heir = admin.id('staff.leasing')
  const levels = [{ levelName: '主管审核', objId: clerk, objccId: [clerk, boss] }]
  // Saving twice leaves a former version whose levels equal the current ones, so any difference
  // shown later comes from the successor alone.
  for (let time = 0; time < 2; time++) save('102', levels)
  admin.ask(newfunctionApi.empdataToOtheremp, { fkEmpIdsource: clerk, fkEmpIdTraget: heir })
  dismissed(clerk)
  // The heir replaces clerk in both places. Members who are still there come first, so the copies
  // [clerk, boss] turn into [boss, heir].
  expect(read('102')[1]).toMatchObject([{ objId: heir, objccId: [boss, heir] }])
  const [, former]: RentProcess[] = admin.ask(appApi.rentProcessList, { id: '102' })
  // The row of a former version carries that version's own id, so its levels are shown as they
  // were stored.
  expect(admin.ask(appApi.getRentProcessObjList, former)).toMatchObject(levels)
  expect(save('102', read('102')[1])).toBe('操作成功')
  // levelFields puts the heir in place of clerk before clearSuccessors compares the names. Clerk
  // is therefore not newly named by process 103 and keeps the successor.
  save('103', [{ levelName: '主管审核', objId: boss, objccId: [clerk] }]) // a form from before
  expect(membersOrSuccessors(admin.w, [clerk])).toEqual([heir])
})

type Opened = Awaited<ReturnType<typeof open>>
const levelsOf = (objId: string) => [{ levelName: '主管审核', objId, objccId: [] }]
/**
 * Sets the clerk's roles to exactly these; without any ids, it takes all of them away.
 */
const roles = ({ admin, clerk }: Opened, ...roleIds: string[]) =>
  admin.ask(roleShiftApi.reSelectRole, { id: clerk, roleIds })

// Each give runs between the clerk's hand-over and departure. If it brings a new job, the earlier
// successor must not inherit that, so nobody stands in. In the last case, process 102 is saved
// with clerk as its auditor, as before, and the heir stays.
test.each<[job: string, give: (team: Opened, role: string) => void, hasHeir?: boolean]>([
  ['a role', (team, role) => roles(team, role)],
  ['a role for some time', (team, role) => (roles(team, role), roles(team))],
  [
    'a role for some time, with others',
    (team, fkRoleId) => {
      // Clerk alone holds the role first, then nobody does, since addRoleEmp takes the complete
      // list of holders.
      for (const fkEmpIdList of [[team.clerk], []]) team.admin.ask(roleShiftApi.addRoleEmp, { fkRoleId, fkEmpIdList })
    },
  ],
  ['the rights of an administrator', ({ admin, clerk: id }) => admin.ask(newfunctionApi.addAdmin, { id })],
  ['another process', ({ save, clerk }) => save('103', levelsOf(clerk))],
  [
    'the work of a colleague without a role',
    ({ admin, clerk }) => {
      const colleague = admin.id('staff.left')
      // Without a role to pass on, the hand-over itself has to count as the new job.
      admin.does(() => admin.w.put('EnterpriseEmp', colleague, { roleIds: [] }))
      admin.ask(newfunctionApi.empdataToOtheremp, { fkEmpIdsource: colleague, fkEmpIdTraget: clerk })
    },
  ],
  [
    'a role before the update',
    ({ admin, clerk }, role) => admin.does(() => admin.w.put('EnterpriseEmp', clerk, { roleIds: [role] })),
  ],
  ['nothing new', (team) => (roles(team), team.save('102', levelsOf(team.clerk))), true],
])('after a hand-over and then %s, a successor stands in for the last job only', async (_, give, hasHeir) => {
  const team = await open()
  const { admin, clerk, save, dismissed } = team
  const [heir, colleague] = [admin.id('staff.leasing'), admin.id('staff.finance')]
  // Read before the hand-overs, so that the cases give back a role that clerk really had.
  const [role] = admin.w.need('EnterpriseEmp', clerk).roleIds
  const handOver = (from: string, to: string) =>
    admin.ask(newfunctionApi.empdataToOtheremp, { fkEmpIdsource: from, fkEmpIdTraget: to })
  save('102', levelsOf(clerk))
  handOver(colleague, clerk)
  handOver(clerk, heir)
  give(team, role)
  // The heir passes the work on but stays in the team, so the last case still expects heir and not
  // colleague.
  handOver(heir, colleague) // who is back
  dismissed(clerk)
  expect(membersOrSuccessors(admin.w, [clerk])).toEqual(hasHeir ? [heir] : [])
})

test('approvals that came in after a hand-over go to whomever an administrator chooses next', async () => {
  const { admin, member, clerk, save, dismissed } = await open()
  const [heir, next, friend] = [admin.id('staff.leasing'), admin.id('staff.finance'), admin.w.member!.id]
  const handOver = (fkEmpIdTraget: string, { ask }: Pick<typeof admin, 'ask'> = admin) =>
    ask(newfunctionApi.empdataToOtheremp, { fkEmpIdsource: clerk, fkEmpIdTraget })
  handOver(heir)
  // Process 106 names clerk for the first time, which clears heir as successor. The
  // administrator's hand-over then sets next, and the one by member leaves that as it is.
  save('106', levelsOf(clerk))
  handOver(next)
  handOver(friend, member) // who has no rights to give
  dismissed(clerk)
  expect(membersOrSuccessors(admin.w, [clerk])).toEqual([next])
})

test('a bill is not blocked when its approvers handed over to each other and then left', async () => {
  const { admin, clerk, save, request, dismissed } = await open()
  const other = admin.id('staff.leasing')
  const handOver = (from: string, to: string) =>
    admin.ask(newfunctionApi.empdataToOtheremp, { fkEmpIdsource: from, fkEmpIdTraget: to })
  save('102', [{ levelName: '主管审核', objId: clerk, objccId: [] }])
  const id = request(50)
  handOver(clerk, other)
  handOver(other, clerk)
  for (const one of [clerk, other]) dismissed(one)
  // as earlier versions stored it, in which a receiver kept their own successor
  admin.does(() => admin.w.put('EnterpriseEmp', clerk, { heirId: other }))
  // The successors lead from clerk to other, and both have left. The search must end without
  // anybody, so that the administrator may approve.
  admin.ask(leaseBaseApi.auditRentOtherBill, { ids: [id], status: 3 })
  expect(admin.w.need('RentOtherBill', id).status).toBe(3)
})
