/*
 * Lets a user leave or dissolve a team, and shows the details of the current one. A founder can't
 * leave without dissolving the team, and needs a one-time code from `getCode` for it; other
 * members need no code but may have to confirm a question. `contactCancel` and `deleteEnterprise`
 * share `useTeamCode` and `dissolveTeam`; the first works on the current team, the second on the
 * one with the given id.
 */
import { appApi } from '../../../src/api/appApi'
import { mobileApi } from '../../../src/api/mobileApi'
import { newfunctionApi } from '../../../src/api/newfunctionApi'
import { workOvertimeApi } from '../../../src/api/workOvertimeApi'
import type { TeamInfo } from '../../../src/records/team'
import { sendCode, useCode } from '../../kernel/codes'
import { isGiven } from '../../kernel/kind'
import { serve } from '../../kernel/serve'
import { refuse, type World } from '../../kernel/world'
import { forwardRefusals } from '../../model/decisionNews'
import { keptRecordCounts } from '../../model/keepers'
import { dissolveTeam, endMembership } from '../../model/membership'
import { tellAdmins } from '../../model/messages'
import { existingTeam, isAdmin, teamOf } from '../../model/people'
import { reopenRepairs } from '../../model/repairs'
import { atStake } from './teams'

/** The purposes of one-time codes: deleting a team, or leaving or handing over one's own. */
const codePurposes = ['10', '20']
const checkTrial = ({ user }: World) => user.trial && refuse('试用账号不能解散或移交团队')
const useTeamCode = (w: World, purpose: string, code: unknown) => {
  checkTrial(w)
  // The purpose must equal the text that `getCode` builds, such as 'team 10'. A code sent for
  // leaving, 'team 20', is therefore checked under another purpose than one for deleting.
  useCode(w.root, w.user.phone, `team ${purpose}`, code)
}

serve(newfunctionApi, {
  getCode({ applyType }, w) {
    // `String` lets 10 and '10' pass alike.
    if (!codePurposes.includes(String(applyType))) refuse('验证码类型不正确')
    checkTrial(w)
    sendCode(w.root, w.user.phone, `team ${applyType}`)
  },
})

serve(mobileApi, {
  /**
   * Leaves the team, or dissolves it if the founder leaves. Administrators, and members with records to hand over,
   * confirm it.
   */
  contactCancel({ id, smdCode, confirmRemove }, w) {
    const team = teamOf(w) ?? refuse('您还没有加入团队')
    // a repeated request would leave the next team as well
    if (isGiven(id) && String(id) !== team.id) refuse('您已不在该团队，请刷新查看')
    if (team.fkUserId === w.user.id) {
      if (smdCode === undefined) refuse('您是团队创建者，请在首页的团队列表中退出')
      useTeamCode(w, '20', smdCode)
      dissolveTeam(w.root, team.id, w.session)
      return { retId: '-1' }
    }
    // Read before the membership ends, and used again in the message to the administrators.
    const open = keptRecordCounts(w, w.member!)
    const faults = [
      isAdmin(w) && '您是该团队的管理员，退出后将失去管理权限',
      open && `您名下还有${open}，尚未办理离职交接`,
    ].filter(Boolean)
    const question = `${faults.join('；')}，是否继续?`
    // The question is built anew for each request. If the member's records went from two to three
    // since it was shown, the old confirmation no longer fits and the new question is returned.
    if (faults.length && confirmRemove !== question) return { retId: question }
    endMembership(w.root, team.id, w.member!, w.session)
    reopenRepairs(w, w.member!)
    forwardRefusals(w)
    const { id: member, name } = w.member!
    const message = `${name}已退出团队${open && `，名下还有${open}，请办理离职交接`}`
    tellAdmins(w, { header: '退出团队', message, sourceUrl: `/pagesA/empManage/detail?id=${member}` })
    return { retId: '-1' }
  },
})

serve(workOvertimeApi, {
  entDetail(_, w): TeamInfo {
    const team = teamOf(w) ?? refuse('您还没有加入团队')
    // `address` is the district's code and `addressDetail` the rest of the address. `atStake` goes
    // to the founder alone, who is the one able to dissolve the team.
    return {
      enterpriseId: team.id,
      fullName: team.fullName,
      shortName: team.simpleName ?? '',
      createName: w.by('EnterpriseEmp', 'fkUserId', team.fkUserId)[0]?.name ?? '',
      createTime: team.createTime,
      phone: team.mobile ?? '',
      address: team.fkAreaId ?? '',
      addressDetail: team.address ?? '',
      logo: team.topImg ?? '',
      ...(team.fkUserId === w.user.id ? { isCreate: 1, atStake: atStake(w) } : { isCreate: 0 }),
    }
  },
})

serve(appApi, {
  deleteEnterprise({ id, smdCode }, w) {
    const team = existingTeam(w.root, id)
    // Checked before the code, so a member who isn't the founder gets this reason even without a
    // code.
    if (team.fkUserId !== w.user.id) refuse('只有团队创建者可以删除团队')
    useTeamCode(w, '10', smdCode)
    dissolveTeam(w.root, team.id, w.session)
  },
})
