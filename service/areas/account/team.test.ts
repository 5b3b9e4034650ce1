import { expect, test } from 'vitest'
import { appApi } from '@/api/appApi'
import { mobileApi } from '@/api/mobileApi'
import { newfunctionApi } from '@/api/newfunctionApi'
import { openService } from '../../../tests/service'
import { sampleLogins } from '../../kernel/sample'
import { signIn, worldOf } from '../../kernel/session'
import { join, teamsOf } from '../../model/people'

test('a dissolved team is gone for everybody, and nobody waits for it any more', async () => {
  const { w, id, ask, answer, does } = await openService()
  const [member] = w.root.by('User', 'phone', sampleLogins.member.phone)
  const [stranger] = w.root.by('User', 'name', '陈国强')
  const enter = () => does(() => signIn(w.root, member!))
  const token = enter()
  does(() => join(w.root, member!, id('team.second')))
  expect(worldOf(w.root, token)?.team).toBe(w.team) // let into another team, at work in this one
  const application = does(() => w.add('AuditApply', { fkUserId: stranger!.id, status: 1 }))

  ask(newfunctionApi.getCode, { applyType: 10 })
  const { code: smdCode } = w.root.all('Code').at(-1)!
  ask(appApi.deleteEnterprise, { id: w.team, smdCode })

  expect(worldOf(w.root, token)).toBeUndefined() // what was on the screen is not saved in the other team
  expect(worldOf(w.root, enter())?.team).toBe(id('team.second'))
  expect(w.get('AuditApply', application.id)?.status).toBe(-1)
  expect(answer(mobileApi.companyContact, { fkEnterpriseId: w.team, fkEnterpriseEmpName: '林晓' }).msg).toBe(
    '团队不存在或已解散',
  )
})

test('leaving a team twice leaves one', async () => {
  const { w, id, answer, does } = await openService('member')
  does(() => join(w.root, w.user, id('team.second')))
  const leave = () => answer(mobileApi.contactCancel, { id: w.team })
  expect([leave().code, leave().msg]).toEqual([200, '您已不在该团队，请刷新后重试'])
  expect(teamsOf(w.root, w.user.id)).toHaveLength(1)
})

test('a member changes neither the team, nor another one, nor what others keep', async () => {
  const { w, id, answer } = await openService('member')
  const other = id('team.second')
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
