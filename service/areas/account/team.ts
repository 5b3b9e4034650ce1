import { randomBytes } from 'node:crypto'
import dayjs from 'dayjs'
import { appApi } from '../../../src/api/appApi'
import { mobileApi } from '../../../src/api/mobileApi'
import { newfunctionApi } from '../../../src/api/newfunctionApi'
import { workOvertimeApi } from '../../../src/api/workOvertimeApi'
import type { AuditApply, JoinCode, TeamInfo } from '../../../src/records/team'
import { page, searchText } from '../../kernel/kind'
import { serve } from '../../kernel/serve'
import { sendCode, useCode } from '../../kernel/session'
import type { Doc } from '../../kernel/store'
import { refuse, type World } from '../../kernel/world'
import { dissolve, isAdmin, leave, teamOf, teamsOf } from '../../model/people'
import { qrPicture } from './qrPicture'

const lifetime = 30 * 60

/** What a one-time code is good for: removing a team, or leaving one's own. */
const purposes = ['10', '20']
const spend = (w: World, purpose: string, code: unknown) => {
  if (w.user.trial) refuse('体验账号不能解散团队')
  useCode(w.root, w.user.phone, `team ${purpose}`, code)
}

const existing = (team: Doc | undefined): Doc =>
  team && String(team.status) !== '0' ? team : refuse('团队不存在或已解散')

/** The team, if the user may apply for it. */
function open(w: World, found: Doc | undefined) {
  const team = existing(found)
  if (w.user.trial) refuse('体验账号不能加入团队')
  if (teamsOf(w.root, w.user.id).some(({ id }) => id === team.id)) refuse('您已在该团队中')
  const applied = w.root.of(team.id).by('AuditApply', 'fkUserId', w.user.id)
  if (applied.some(({ status }) => Number(status) === 1)) refuse('您已提交过申请，请等待管理员审核')
  return team
}

/** Applications lie in the team that is to decide them. */
function apply(w: World, team: Doc | undefined, name: unknown) {
  const there = w.root.of(open(w, team).id)
  if (!name) refuse('请输入您的姓名')
  there.add('AuditApply', { fkUserId: w.user.id, fkEnterpriseEmpName: name, mobile: w.user.phone, status: 1 })
}

const states: Record<string, string> = { 1: '待审核', 2: '已通过', '-1': '已拒绝' }

const teamBehind = (w: World, reqId: unknown) => {
  const code = w.root.by('JoinCode', 'code', reqId)[0]
  if (!code || code.until <= w.now) refuse('二维码已失效，请刷新后重新扫描')
  return w.root.get('Enterprise', code.team)
}

serve(newfunctionApi, {
  getCode({ applyType }, w) {
    if (!purposes.includes(String(applyType))) refuse('验证码类型不正确')
    sendCode(w.root, w.user.phone, `team ${applyType}`)
  },
  createQrimg({ reqId }, w): JoinCode {
    if (!w.member || String(reqId) !== w.team) refuse('您不是该团队的成员')
    for (const old of w.root.by('JoinCode', 'team', w.team)) if (old.until <= w.now) w.root.remove('JoinCode', old.id)
    const code = randomBytes(12).toString('hex')
    const until = dayjs(w.now).add(lifetime, 'second').format('YYYY-MM-DD HH:mm:ss')
    w.root.add('JoinCode', { code, team: w.team, until })
    return { imgUrl: w.files.save(qrPicture(`marbeck://join?id=${code}`), 'join.png'), ttl: lifetime }
  },
  /** Who could not join anyway learns it before typing a name. */
  qrImgExT({ reqId }, w) {
    open(w, teamBehind(w, reqId))
  },
  addRelationByQr({ reqId, name }, w) {
    apply(w, teamBehind(w, reqId), name)
  },
})

serve(mobileApi, {
  listOptionList(query, w) {
    const text = searchText(query)
    const found = w.root
      .all('Enterprise')
      .filter(
        (team) => String(team.status) !== '0' && (String(team.fullName).includes(text) || team.id.slice(-8) === text),
      )
    return page(found, query, (team) => ({ itemId: team.id, itemName: team.fullName }))
  },
  companyContact({ fkEnterpriseId, fkEnterpriseEmpName }, w) {
    apply(w, w.root.get('Enterprise', fkEnterpriseId), fkEnterpriseEmpName)
  },
  alreadyContact(query, w) {
    const own = w.root
      .all('Enterprise')
      .flatMap((team) =>
        w.root
          .of(team.id)
          .by('AuditApply', 'fkUserId', w.user.id)
          .map((doc) => ({ doc, team })),
      )
      .sort((a, b) => (a.doc.createTime < b.doc.createTime ? 1 : -1))
    return page(own, query, ({ doc, team }): AuditApply => ({
      fkEnterpriseId: team.id,
      fkEnterpriseName: team.fullName,
      fkEnterpriseEmpName: doc.fkEnterpriseEmpName,
      applyTime: doc.createTime.slice(0, 16),
      status: Number(doc.status),
      statusDesc: states[doc.status] ?? '',
    }))
  },
  /** Whoever made the team dissolves it by leaving; an administrator is asked once more. */
  contactCancel({ smdCode, confirmRemove }, w) {
    const team = teamOf(w) ?? refuse('您还没有加入团队')
    if (team.fkUserId === w.user.id) {
      if (smdCode === undefined) refuse('您是团队创建者，请在首页的团队列表中退出')
      spend(w, '20', smdCode)
      dissolve(w.root, team.id, w.user)
      return { retId: '-1' }
    }
    const question = '您是该团队的管理员，退出后将失去管理权限，是否继续?'
    if (isAdmin(w) && confirmRemove !== question) return { retId: question }
    leave(w.root, team.id, w.member!)
    return { retId: '-1' }
  },
})

serve(workOvertimeApi, {
  entDetail(_, w): TeamInfo {
    const team = teamOf(w) ?? refuse('您还没有加入团队')
    return {
      enterpriseId: team.id,
      fullName: team.fullName,
      shortName: team.shortName ?? team.name ?? '',
      createName: w.by('EnterpriseEmp', 'fkUserId', team.fkUserId)[0]?.name ?? '',
      createTime: team.createTime,
      phone: team.phone ?? '',
      address: team.address ?? '',
      addressDetail: team.addressDetail ?? '',
      logo: team.topImg ?? '',
      isCreate: team.fkUserId === w.user.id ? 1 : 0,
    }
  },
})

serve(appApi, {
  deleteEnterprise({ id, smdCode }, w) {
    const team = existing(w.root.get('Enterprise', id))
    if (team.fkUserId !== w.user.id) refuse('只有团队创建者可以删除团队')
    spend(w, '10', smdCode)
    dissolve(w.root, team.id, w.user)
  },
})
