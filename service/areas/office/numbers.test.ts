// @vitest-environment node
import { expect, test } from 'vitest'
import { appApi } from '../../../src/api/appApi'
import { loginApi } from '../../../src/api/loginApi'
import { mobileApi } from '../../../src/api/mobileApi'
import { newfunctionApi } from '../../../src/api/newfunctionApi'
import { openService } from '../../../tests/service'
import { inUse } from '../../kernel/kind'
import { userWithPhone } from '../../kernel/passwords'
import { sampleLogins } from '../../kernel/sample'
import { signIn, worldOf } from '../../kernel/session'
import type { Doc } from '../../kernel/store'
import { dissolveTeam, endMembership, joinTeam, reopenTeam } from '../../model/membership'

const hers = sampleLogins.member.phone // 周敏, who has a password
const his = '13700137000' // 陈嘉禾, who has none yet
const free = '13600000000'

/** A team whose members change their phone numbers, with the steps that they take. */
async function open() {
  const service = await openService()
  const { w, ask, answer, does } = service
  const member = (mobile: string) => w.by('EnterpriseEmp', 'mobile', mobile).find(({ status }) => status === 1)!
  return {
    ...service,
    member,
    // Returns the answer's text instead of failing on a refusal, so that a test can compare it.
    add: (name: string, mobile: string) => answer(mobileApi.addEmpAccount, { name, mobile }).msg,
    give(from: string, mobile: string) {
      const { id, name } = member(from)
      return answer(mobileApi.editEmpAccount, { id, name, mobile }).msg
    },
    // Ends only the membership of whoever has the number now: `member` skips records whose status
    // isn't 1, and former holders keep theirs under the same number.
    leave: (mobile: string) => does(() => endMembership(w.root, w.team, member(mobile))),
    /** Sets a new password with a code, for the first time (`type` 1) or after it was forgotten. */
    prove(phone: string, type?: string) {
      ask(loginApi.getCode, { phone, type })
      // A number can have codes for several purposes. Without `type` this takes the one for a
      // forgotten password, with `type` one for another purpose.
      const { code } = w.root.by('Code', 'phone', phone).find(({ purpose }) => !type === (purpose === 'forget'))!
      const passwords = { passWord: 'marbeck456', confirmPwd: 'marbeck456' }
      return answer(type ? loginApi.appRegister : loginApi.resetPwd, { phone, code, ...passwords }).msg
    },
    /** The name of the member whose access a login with each number has, whatever its password is now. */
    opened: (...phones: string[]) =>
      phones.map((phone) => {
        // The login asks for this team explicitly. If the user has no access to it, `worldOf`
        // gives another team or a world that isn't this one, and the result is `undefined`.
        const token = does(() => signIn(w.root, { ...userWithPhone(w.root, phone)!, fkEnterpriseId: w.team }))
        const { team, member } = worldOf(w.root, token)!
        return team === w.team ? member!.name : undefined
      }),
  }
}

test('a colleague with the phone number of a former one has no access until a code has set a new password', async () => {
  const { w, id, ask, answer, does, signIn, add, leave, give, member, prove, opened } = await open()
  const former = signIn('member')
  ask(loginApi.getCode, { phone: hers })
  // This code is requested while the number is still hers. It is tried again after the number has
  // passed on, and must then open nothing.
  const early = w.root.by('Code', 'phone', hers)[0]!.code
  leave(hers)
  // With a second team her account stays in use, so the test can tell it apart from the access to
  // the first team.
  does(() => joinTeam(w.root, former.w.user, id('team.second')))
  give(his, hers)
  // Both logins fail: her number now belongs to 陈嘉禾, who hasn't proved it yet, and his old number
  // belongs to nobody in the team.
  expect([add('新小王', hers), opened(hers, his)]).toEqual(['该人员已在团队中', [undefined, undefined]])
  expect(former.ask(mobileApi.contactDetail).fkEnterpriseId).toBe(id('team.second')) // her account stays as it was
  expect(former.answer(mobileApi.changeEnterprise, { id: w.team }).msg).toBe('您不是该团队的成员')
  for (const fault of [former.answer(mobileApi.companyContact, { fkEnterpriseId: w.team }).msg, prove(hers, '1')])
    expect(fault).toContain('通过“忘记密码”设置新密码')

  // An empty `smdCode` still differs from `undefined`, so the founder's request includes the team.
  // `handTeam` checks the receiver's access before the code, which is why this refusal comes
  // first.
  const handOver = { fkEmpIdsource: w.member!.id, fkEmpIdTraget: member(hers).id, smdCode: '' }
  expect(answer(newfunctionApi.empdataToOtheremp, handOver).msg).toContain('通过“忘记密码”设置新密码') // with the team

  ask(loginApi.resetPwd, { phone: hers, code: early, passWord: 'marbeck456', confirmPwd: 'marbeck456' })
  expect(opened(hers)).toEqual([undefined])
  prove(hers)
  // Her old session ends as soon as a new password is set for the number.
  expect(former.answer(mobileApi.contactDetail).code).toBe(555)
  expect(opened(hers, his)).toEqual(['陈嘉禾', undefined])
})

test('a member who leaves a second team gives up their number in the first one, too, but can return there', async () => {
  const { w, id, does, prove, opened } = await open()
  const [first, second] = [w.team, id('team.second')]
  // The user is looked up again on each call, since the account behind the number may have changed
  // in the meantime.
  const begin = (name: string, team = first) =>
    does(() => joinTeam(w.root, userWithPhone(w.root, hers)!, team, { name }))
  const stop = (team = first) =>
    does(() => endMembership(w.root, team, w.root.of(team).by('EnterpriseEmp', 'mobile', hers).find(inUse)!))
  const dissolveFirst = () => does(() => dissolveTeam(w.root, first))
  const reopenFirst = () => does(() => reopenTeam(w.root, w.root.need('Enterprise', first)))
  // Joins the second team, sets a new password there and leaves again, so the number has been
  // proved since the first team last saw it.
  function workInSecond(name: string) {
    begin(name, second)
    prove(hers)
    stop(second)
  }
  stop()
  workInSecond('周敏')
  begin('新小王')
  // The password was set while 周敏 used the number, so it proves nothing for 新小王, who joins under a
  // different name.
  expect(opened(hers)).toEqual([undefined])
  prove(hers)
  stop()
  workInSecond('新小王')
  begin('新小王')
  // This time the name matches the record that was left in the first team, so its holder gets in
  // without another code.
  expect(opened(hers)).toEqual(['新小王'])

  dissolveFirst()
  workInSecond('小王') // under another name
  reopenFirst()
  expect(opened(hers)).toEqual(['新小王'])
  stop()
  dissolveFirst()
  workInSecond('小王')
  reopenFirst()
  // A third name starts afresh, although the number was proved in the second team just before.
  begin('新小李')
  expect(opened(hers)).toEqual([undefined])
})

test('a former colleague cannot apply under the name of whoever has their phone number now', async () => {
  const { w, ask, id, leave, signIn, prove, opened } = await open()
  leave(hers)
  // Her old session still works after she has left, so she can apply, but the name she gives is
  // another one.
  signIn('member').ask(mobileApi.companyContact, { fkEnterpriseId: w.team, fkEnterpriseEmpName: '新小王' })
  const [role] = w.by('Role', 'name', '财务')
  const place = { fkCompanyId: id('company.main'), roleIds: [role!.id] }
  // The newest application is the last in the list, and accepting it makes a member without
  // proving the number.
  ask(mobileApi.checckContact, { id: w.all('AuditApply').at(-1)!.id, auditStatus: '2', ...place })
  expect(opened(hers)).toEqual([undefined])
  prove(hers)
  expect(opened(hers)).toEqual(['新小王'])
})

test('the number and name of a former colleague bring back their record, another name starts a new one', async () => {
  const { w, ask, member, leave, add, opened } = await open()
  const { id } = member(hers)
  leave(hers)
  add('周小敏', hers)
  // The new name gets a record of its own, and the password that 周敏 had doesn't open it.
  expect([member(hers).id === id, opened(hers)]).toEqual([false, [undefined]])
  leave(hers)
  // `formerMobile` finds the records of people who have left with this number. Renaming the first
  // one makes name and number match again, so the next `add` brings back the original id.
  const [account] = ask(mobileApi.listEmp, { formerMobile: hers }).records
  ask(mobileApi.editEmpAccount, { ...account, name: '周小敏' }) // it is the same person
  add('周小敏', hers)
  expect([member(hers).id, opened(hers)]).toEqual([id, ['周小敏']])
  // Coming back counts as joining anew, so the date is today's and not the earlier one.
  expect(w.need('EnterpriseEmp', id).joinDate).toBe(w.today)
})

test('each new holder of a phone number has to prove it, but not whoever gets their own back', async () => {
  const { give, add, leave, prove, opened } = await open()
  // a typing error, and its correction
  give(hers, free)
  // She gets back the number that she has proved before, so no code is needed.
  give(free, hers)
  expect(opened(hers)).toEqual(['周敏'])
  // two colleagues swap their numbers
  give(hers, free)
  // The spare number makes room: 周敏 waits on `free` while 陈嘉禾 takes hers, then she takes his. Both
  // end up with a number that they haven't proved.
  give(his, hers)
  give(free, his)
  expect(opened(hers, his)).toEqual([undefined, undefined])
  // His number has no password so far, so it is proved by registering; hers has one and goes
  // through the forgotten password.
  prove(his, '1')
  expect(opened(hers, his)).toEqual([undefined, '周敏'])
  prove(hers)
  expect(opened(hers, his)).toEqual(['陈嘉禾', '周敏'])
  // a number passes on twice
  leave(hers)
  add('新小王', hers)
  leave(hers)
  add('新小李', hers)
  expect(opened(hers)).toEqual([undefined])
  // its last holder returns, since nobody else has used it
  leave(hers)
  // 陈嘉禾 was the last to set a password for this number. 新小王 and 新小李 had it after him but set none,
  // so his proof still holds.
  add('陈嘉禾', hers)
  expect(opened(hers)).toEqual(['陈嘉禾'])
  // somebody who has set a new password before they are added
  leave(hers)
  // Nobody in the team has the number at this moment, so the proof counts for whoever is added
  // next.
  prove(hers)
  add('新小王', hers)
  expect(opened(hers)).toEqual(['新小王'])
})

test('repairs under way stay with a colleague whose phone number changes', async () => {
  const { w, ask, member, give } = await open()
  const [one, other] = w.by('RentRepairReport', 'status', 1).map(({ id }) => id)
  const send = (reqId: string, { name: miName, mobile: miPhone }: Doc) =>
    ask(appApi.updateRentRepairReportToMai, { reqId, miName, miPhone })
  send(one!, member(hers))
  send(other!, member(his))
  const repairers = () => [one, other].map((id) => w.need('RentRepairReport', id).maintenancePhone)
  give(hers, free)
  give(his, hers)
  // Repairs follow the person, not the number. The first one has moved on to `free` before 陈嘉禾
  // takes her old number, so the two don't get mixed up.
  expect(repairers()).toEqual([free, hers])
})
