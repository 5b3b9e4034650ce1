/*
 * Signs users in and out, and tells the app who they are, which team they are in and what they may
 * use there. The bare imports load sibling modules for their effect: directory, home and joining,
 * for example, register their handlers while loading, so without its import such a module would
 * answer nothing. Signed-in requests get a World with the user, the current team and the member
 * record, which is missing for users without a team; the handlers then answer with empty texts.
 */
import dayjs from 'dayjs'
import { leaseApi } from '../../../src/api/leaseApi'
import { loginApi } from '../../../src/api/loginApi'
import { mobileApi } from '../../../src/api/mobileApi'
import { roleShiftApi } from '../../../src/api/roleShiftApi'
import type { CurrentUser, EnterpriseEmpTips, TeamRelation } from '../../../src/records/account'
import { groupBy } from '../../../src/utils/groupBy'
import { serve, serveOpen } from '../../kernel/serve'
import { tryPassword, userWithPhone } from '../../kernel/passwords'
import { enterTeam, signIn } from '../../kernel/session'
import { refuse, type World } from '../../kernel/world'
import { functionsOf, isAdmin, isOperator, rightsOf, teamOf, teamsOf } from '../../model/people'
import './companyMove'
import './directory'
import './home'
import './joining'
import './operator'
import './passwords'
import './person'
import './team'
import './teams'
import './weather'

serveOpen(loginApi, {
  appLogin({ phone, passWord }, root, from) {
    // May be undefined. It is still passed to tryPassword, so an unknown number takes the same
    // path as a wrong password.
    const user = userWithPhone(root, phone)
    // doesn't reveal which numbers have an account
    if (!tryPassword(root, user, passWord, from, phone) || !user) refuse('手机号或密码错误，首次使用请先注册账号')
    return { token: signIn(root, user), phone: user.phone }
  },
  /** Signs in to the trial account, whatever number was typed. */
  appTestLogin(_, root) {
    // Takes the first user marked as trial. Unlike appLogin, the answer is the bare token and not
    // an object.
    const user = root.by('User', 'trial', true)[0] ?? refuse('暂未开放试用')
    return signIn(root, user)
  },
})

serve(loginApi, {
  signOut: (_, w) => w.root.remove('Session', w.session),
})

serve(leaseApi, {
  // enterpriseLoginId reads the member without a check, which holds only as long as isAdmin is
  // true for nobody but members.
  userBaseInfo: (_, w): CurrentUser => ({
    userId: w.user.id,
    phone: w.user.phone,
    userType: isAdmin(w) ? 1 : 2,
    enterpriseId: w.member ? w.team : '',
    enterpriseEmpId: w.member?.id ?? '',
    enterpriseLoginId: isAdmin(w) ? w.member!.id : '',
    rights: rightsOf(w),
  }),
})

serve(roleShiftApi, {
  // The fallback for tips uses || and not ??, so a member who has emptied the text gets the
  // greeting again.
  getDetailTipsEmp: (_, w): EnterpriseEmpTips => ({
    name: w.member?.name ?? w.user.name,
    tips: w.member?.tips || greeting(w),
    headPic: w.member?.headPic ?? '',
    mobile: w.user.phone,
    fkEnterpriseId: w.member ? w.team : '',
    fkEnterpriseName: teamOf(w)?.fullName ?? '',
    fkPersonId: w.member?.id ?? '',
    joinDays: daysInTeam(w),
    adminTag: isOperator(w) ? 1 : 0,
    enterpriseCreate: teamOf(w)?.fkUserId === w.user.id ? 1 : 0,
  }),
})

/**
 * The first day counts: who joined on 1 March has 3 days on 3 March, a difference of 2 plus 1. A
 * missing joinDate counts as today and gives 1, and a date in the future can't go below 0.
 */
const daysInTeam = (w: World) =>
  w.member ? `${Math.max(0, dayjs(w.today).diff(w.member.joinDate ?? w.today, 'day') + 1)}天` : ''

function greeting(w: World) {
  const hour = w.clock.time.hour()
  // The afternoon runs from 11 to 17 o'clock. The hours after midnight get the morning text, as
  // they are below 11.
  return hour < 11 ? '早上好，愿今天一切顺利' : hour < 18 ? '下午好，记得喝杯水' : '晚上好，辛苦了'
}

serve(mobileApi, {
  contactDetail(_, w): TeamRelation {
    // Without a member record there is no team here, so applyStatus and isCreate become 0.
    const team = w.member && teamOf(w)
    return {
      fkEnterpriseId: team?.id ?? '',
      fkEnterpriseName: team?.fullName ?? '',
      fkEnterpriseEmpId: w.member?.id ?? '',
      topImg: team?.topImg ?? '',
      isCreate: team?.fkUserId === w.user.id ? 1 : 0,
      pwdInit: w.user.pwdInit ?? 1,
      applyStatus: team ? 1 : 0,
    }
  },
  // isCreate depends on who asks, so it is worked out for each team and put over the record's own
  // fields.
  listOptionEnterprise: (_, w) =>
    teamsOf(w.root, w.user.id).map((team) => ({ ...team, isCreate: team.fkUserId === w.user.id ? 1 : 0 })),
  changeEnterprise({ id }, w) {
    // The id comes from the request, so membership is checked before the session enters the team.
    if (!teamsOf(w.root, w.user.id).some((team) => team.id === String(id))) refuse('您不是该团队的成员')
    enterTeam(w, String(id))
  },
  /** The user's functions in the groups of the workbench. */
  listRoleFunction: (_, w) =>
    groupBy(functionsOf(w), ({ typeName }) => typeName).map((functionList) => ({
      typeName: functionList[0]!.typeName,
      functionList,
    })),
})
