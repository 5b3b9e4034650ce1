/*
 * Lets users apply to join a team, either with a scanned code or by finding the team in a search.
 * Both ways end in applyToJoin, which checks the team with joinableTeam, stores the application
 * among that team's records and tells its admins. Codes are kept in the root records, because
 * those who scan them aren't in the team yet. Applicants follow the outcome through
 * alreadyContact.
 */
import { randomBytes } from 'node:crypto'
import dayjs from 'dayjs'
import { mobileApi } from '../../../src/api/mobileApi'
import { newfunctionApi } from '../../../src/api/newfunctionApi'
import type { AuditApply, JoinCode } from '../../../src/records/team'
import { comparableText, inUse, isFound, page, searchText } from '../../kernel/kind'
import { appAddress, qrPicture } from '../../kernel/qrPicture'
import { serve } from '../../kernel/serve'
import type { Doc } from '../../kernel/store'
import { refuse, type World } from '../../kernel/world'
import { awaitsAccess } from '../../model/membership'
import { tellAdmins } from '../../model/messages'
import { existingTeam, teamsOf } from '../../model/people'
import { isListed } from './teams'

/** in seconds */
const codeLifetime = 30 * 60

/** The team, if the user may apply for it. */
function joinableTeam(w: World, id: unknown) {
  const team = existingTeam(w.root, id)
  if (w.user.trial) refuse('试用账号不能加入团队，请注册后再加入')
  if (teamsOf(w.root, w.user.id).some(({ id }) => id === team.id)) refuse('您已在该团队中')
  const there = w.root.of(team.id)
  // The team already has a record with this number that waits for its owner, so the user is sent
  // to set a password instead of applying.
  if (there.by('EnterpriseEmp', 'mobile', w.user.phone).some(awaitsAccess))
    refuse('该团队已添加您的手机号，请退出登录，通过“忘记密码”设置新密码后即可进入')
  const applied = there.by('AuditApply', 'fkUserId', w.user.id)
  // Only a waiting application blocks a new one. After a refusal, with status -1, the user can
  // apply again.
  if (applied.some(({ status }) => Number(status) === 1)) refuse('您已提交过申请，请等待管理员审核')
  return team
}

/** Stores an application in the team that decides on it. */
function applyToJoin(w: World, teamId: unknown, name: unknown) {
  // The team is checked before the name, so users who can't join learn this first, even with an
  // empty name.
  const there = w.root.of(joinableTeam(w, teamId).id)
  if (!name) refuse('请输入您的姓名')
  const { phone: mobile, id: fkUserId } = w.user
  // The new record's id goes into the message, whose link opens this very application.
  const { id: fkBillId } = there.add('AuditApply', { fkUserId, fkEnterpriseEmpName: name, mobile, status: 1 })
  const message = `${name}（${mobile}）申请加入团队，请审核`
  tellAdmins(there, { header: '加入申请', message, fkBillId, sourceUrl: `/pagesA/checkEmp/checkAdd?id=${fkBillId}` })
}

const joiningStateNames: Record<string, string> = { 1: '待审核', 2: '已通过', '-1': '已拒绝' }

function scannedTeamId(w: World, reqId: unknown): string {
  if (!reqId) refuse('这不是加入团队的二维码') // such as the code on a door
  const code = w.root.by('JoinCode', 'code', reqId)[0]
  // Times are compared as text, which works because the format runs from year to second with fixed
  // widths. A code is already invalid at the very second of until.
  if (!code || code.until <= w.now) refuse('二维码已失效，请刷新后重新扫描')
  return code.team
}

serve(newfunctionApi, {
  createQrimg({ reqId }, w): JoinCode {
    // Here reqId is the id of the team, while in the two handlers below it is the scanned code.
    if (!w.member || String(reqId) !== w.team) refuse('您不是该团队的成员')
    // Removes only codes that have run out. Earlier ones stay valid until their own time, so a new
    // picture doesn't spoil a code that somebody has just scanned.
    for (const old of w.root.by('JoinCode', 'team', w.team)) if (old.until <= w.now) w.root.remove('JoinCode', old.id)
    const code = randomBytes(12).toString('hex')
    // A code made at 10:00:00 runs until 10:30:00. The app gets the same span as ttl, 1800
    // seconds.
    const until = dayjs(w.now).add(codeLifetime, 'second').format('YYYY-MM-DD HH:mm:ss')
    w.root.add('JoinCode', { code, team: w.team, until })
    const link = `${appAddress()}/#/pages/profile/contactCompany/contactCompany?id=${code}`
    return { imgUrl: w.files.save(qrPicture(link), 'join.png'), ttl: codeLifetime }
  },
  /** Checks a scanned code, before users who can't join type a name. */
  qrImgExT({ reqId }, w) {
    joinableTeam(w, scannedTeamId(w, reqId))
  },
  addRelationByQr({ reqId, name }, w) {
    applyToJoin(w, scannedTeamId(w, reqId), name)
  },
})

serve(mobileApi, {
  listOptionList(query, w) {
    const text = searchText(query)
    // teams that aren't listed can be found only by their number, whole or its last 8 digits
    const isNumbered = ({ id }: Doc) => [id, id.slice(-8)].includes(comparableText(text))
    // A listed team matches by part of its name or by number, an unlisted one by number alone and
    // only while it is in use.
    const found = w.root
      .all('Enterprise')
      .filter((team) => (isListed(team) && isFound([team.fullName], text)) || (inUse(team) && isNumbered(team)))
    return page(found, query, (team) => ({ itemId: team.id, itemName: team.fullName }))
  },
  companyContact({ fkEnterpriseId, fkEnterpriseEmpName }, w) {
    applyToJoin(w, fkEnterpriseId, fkEnterpriseEmpName)
  },
  alreadyContact(query, w) {
    // Applications lie with the teams that decide on them, so all teams are searched. Dissolved
    // teams aren't filtered out, and their applications still appear.
    const own = w.root
      .all('Enterprise')
      .flatMap((team) => {
        const applications = w.root.of(team.id).by('AuditApply', 'fkUserId', w.user.id)
        return applications.map((doc) => ({ doc, team }))
      })
      .sort((a, b) => (a.doc.createTime < b.doc.createTime ? 1 : -1))
    return page(own, query, ({ doc, team }): AuditApply => ({
      fkEnterpriseId: team.id,
      fkEnterpriseName: team.fullName,
      fkEnterpriseEmpName: doc.fkEnterpriseEmpName,
      applyTime: doc.createTime.slice(0, 16),
      status: Number(doc.status),
      statusDesc: joiningStateNames[doc.status] ?? '',
      auditMemo: doc.auditMemo ?? '',
    }))
  },
})
