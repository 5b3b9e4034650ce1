/*
 * Tests how members join, leave and switch teams, and what becomes of their sessions, applications
 * and messages. `openService` gives one signed-in phone, and further `signIn` calls stand for
 * other phones. The moment of a sign-in matters, since it decides in which team the new session
 * opens. `ask` returns the data of a call, while `answer` also shows the message of a refusal.
 */
import { expect, test } from 'vitest'
import { appApi } from '@/api/appApi'
import { mobileApi } from '@/api/mobileApi'
import { newfunctionApi } from '@/api/newfunctionApi'
import { openService, type TestService } from '../../../tests/service'
import { sampleLogins } from '../../kernel/sample'
import { signIn, worldOf } from '../../kernel/session'
import type { Doc } from '../../kernel/store'
import { joinTeam } from '../../model/membership'
import { teamsOf } from '../../model/people'

test('a dissolved team is closed to its members, and pending applications to it end', async () => {
  const { w, id, ask, answer, does } = await openService()
  const [member] = w.root.by('User', 'phone', sampleLogins.member.phone)
  const [stranger] = w.root.by('User', 'name', '陈国强')
  const enter = () => does(() => signIn(w.root, member!))
  // This session opens in the main team, and must not slide into the second one later.
  const token = enter()
  does(() => joinTeam(w.root, member!, id('team.second')))
  expect(worldOf(w.root, token)?.team).toBe(w.team) // now also a member of another team
  const application = does(() => w.add('AuditApply', { fkUserId: stranger!.id, status: 1 }))

  // Purpose 10 is the one that `deleteEnterprise` checks; a founder who leaves through
  // `contactCancel` needs 20.
  ask(newfunctionApi.getCode, { applyType: 10 })
  const { code: smdCode } = w.root.all('Code').at(-1)!
  ask(appApi.deleteEnterprise, { id: w.team, smdCode })

  expect(worldOf(w.root, token)).toBeUndefined() // data on the screen would otherwise be saved in the other team
  // A new sign-in opens the team that remains.
  expect(worldOf(w.root, enter())?.team).toBe(id('team.second'))
  expect(w.get('AuditApply', application.id)?.status).toBe(-1)
  expect(answer(mobileApi.companyContact, { fkEnterpriseId: w.team, fkEnterpriseEmpName: '林晓' }).msg).toBe(
    '团队不存在或已解散',
  )
})

test('a member who leaves must confirm what is in their care, and administrators are told', async () => {
  const { w, id, answer, does, signIn } = await openService('member')
  does(() => joinTeam(w.root, w.user, id('team.second')))
  const leave = (confirmRemove = '') => answer(mobileApi.contactCancel, { id: w.team, confirmRemove })
  // Without a confirmation the member stays in the team, and the question comes back in `retId`.
  const question = leave().data.retId
  expect(question).toMatch(/^您名下还有\d+份业主合约.*，尚未办理离职交接，是否继续\?$/)
  const elsewhere = signIn('member') // on another phone the team is open, too
  // The confirmation must repeat the question word for word. The second call still carries the id
  // of the team just left, so it is refused instead of leaving the next team as well.
  expect([leave(question).data.retId, leave(question).msg]).toEqual(['-1', '您已不在该团队，请刷新查看'])
  // Leaving ends the session on the other phone.
  expect(elsewhere.answer(appApi.getMessage).code).toBe(555)
  expect(teamsOf(w.root, w.user.id)).toHaveLength(1)
  expect(signIn('admin').ask(appApi.getMessage)[0].messagesList[0].message).toMatch(/已退出团队，名下还有\d+份业主合约/)
})

test.each(['before', 'after'])('a phone stays in a team joined %s it left one that readmits its user', async (when) => {
  const { w, id, ask, does, signIn } = await openService('member')
  const { name, phone: mobile } = w.user
  const joinNext = () => does(() => joinTeam(w.root, w.user, id('team.second')))
  const leave = (confirmRemove = '') => ask(mobileApi.contactCancel, { id: w.team, confirmRemove }).retId
  if (when === 'before') joinNext()
  // The inner call gets the question, and the outer one sends it back as the confirmation.
  leave(leave())
  if (when === 'after') joinNext()
  // The same name and phone number readmit the user, whose phone must not jump back to the first
  // team.
  signIn('admin').ask(mobileApi.addEmpAccount, { name, mobile })
  expect(teamsOf(w.root, w.user.id)).toHaveLength(2)
  expect(ask(mobileApi.contactDetail).fkEnterpriseId).toBe(id('team.second'))
})

test('a member of two teams works on each phone in the team chosen there', async () => {
  const { w, ask, id, signIn } = await openService()
  const teamOn = (phone: Pick<TestService, 'ask'>) => phone.ask(mobileApi.contactDetail).fkEnterpriseId
  // Signed in before the change, so it keeps the main team. The sign-in within the expectation
  // comes after the change and opens the team chosen last.
  const other = signIn('admin')
  ask(mobileApi.changeEnterprise, { id: id('team.second') })
  expect([{ ask }, other, signIn('admin')].map(teamOn)).toEqual([id('team.second'), w.team, id('team.second')])
})

test('each team has its own choice of functions for the home page', async () => {
  const { ask, id } = await openService()
  const chosen = () => ask(mobileApi.listUsuallyFunction).map(({ id }: Doc) => id)
  // The choice for the main team, to compare with after the detour through the second team.
  const first = chosen()
  ask(mobileApi.changeEnterprise, { id: id('team.second') })
  ask(mobileApi.addUsuallyFunction, { fkFunctionIdList: ['考勤打卡'] })
  expect(chosen()).toEqual(['考勤打卡'])
  ask(mobileApi.changeEnterprise, { id: id('team.main') })
  expect(chosen()).toEqual(first)
})

test('administrators are told of an application to join, and the applicant of the reason for a refusal', async () => {
  const founder = await openService('member')
  const [fullName, place] = ['云山公寓', { registerDate: '2026-12-01', mobile: '13800138001', fkAreaName: '440106' }]
  founder.ask(mobileApi.enterpriseAdd, { fullName, ...place })
  // Looked up through `root`, because `founder.w` was opened before this team existed.
  const fkEnterpriseId = founder.w.root.by('Enterprise', 'fullName', fullName)[0]!.id
  const applicant = founder.signIn('operator')
  const newest = ({ ask }: Pick<typeof founder, 'ask'>) => ask(appApi.getMessage)[0].messagesList[0]

  applicant.ask(mobileApi.companyContact, { fkEnterpriseId, fkEnterpriseEmpName: '欧阳' })
  const { message, sourceUrl } = newest(founder)
  expect(message).toBe('欧阳（13800138002）申请加入团队，请审核')
  // The message links to the application, so its id is taken from the end of the link.
  const id = sourceUrl.split('id=')[1]
  founder.ask(mobileApi.checckContact, { id, auditStatus: '-1', auditMemo: '人员已满' })
  expect(newest(applicant).message).toBe('您加入云山公寓的申请未通过：人员已满')
  // The status was sent as the text '-1' and comes back as the number -1.
  expect(applicant.ask(mobileApi.alreadyContact)[0]).toMatchObject({ status: -1, auditMemo: '人员已满' })
})

test('a member cannot change the team, another team or the fields that administrators keep', async () => {
  const { w, id, answer } = await openService('member')
  const other = id('team.second')
  // In the order of the messages expected below. The first is refused because the member isn't the
  // founder, before the absent code is looked at; the last because `roleIds` isn't among the
  // fields that members edit.
  const refusals = [
    answer(appApi.deleteEnterprise, { id: w.team }),
    answer(newfunctionApi.createQrimg, { reqId: other }),
    answer(mobileApi.changeEnterprise, { id: other }),
    answer(mobileApi.systemInfoEdit, { phone: '13800138001' }),
    answer(mobileApi.modifyPersonInfo, { code: 'roleIds', val: '1' }),
  ]
  expect(refusals.map(({ msg }) => msg)).toEqual([
    '只有团队创建者可以删除团队',
    '您不是该团队的成员',
    '您不是该团队的成员',
    '没有操作权限',
    '该信息由管理员维护',
  ])
})
