/*
 * Lets admins list, open and decide applications to join their team. A decision is final: approval
 * makes the applicant a member through `employ` and stores the place given, while refusal stores
 * the reason and may notify the applicant in their own team.
 */
import { mobileApi } from '../../../src/api/mobileApi'
import type { JoinApplication } from '../../../src/records/team'
import { page } from '../../kernel/kind'
import { serveTo } from '../../kernel/serve'
import type { Doc } from '../../kernel/store'
import { refuse, type World } from '../../kernel/world'
import { companyName } from '../../model/companies'
import { deleteMessages, notify } from '../../model/messages'
import { asAdmin, roleNames, teamOf } from '../../model/people'
import { employ, positionFields } from './accounts'

/**
 * Serves stored applications and queries alike, so the status may be a number or text. A missing
 * one counts as decided.
 */
const isUndecided = ({ status }: Doc) => Number(status) === 1

/** Notifies a refused applicant who has another team. All others see the refusal beside their application. */
function tellRefused(w: World, { fkUserId }: Doc, reason?: string) {
  // The message goes to the team that the applicant is in now, not to this one. Without such a
  // team, 'none' stands in and no member is found to notify.
  const there = w.root.of(w.root.get('User', fkUserId)?.fkEnterpriseId || 'none')
  const [member] = there.by('EnterpriseEmp', 'fkUserId', fkUserId)
  const message = `您加入${teamOf(w)!.fullName}的申请未通过${reason ? `：${reason}` : ''}`
  const sourceUrl = '/pages/profile/contactCompany/contactCompany'
  if (member) notify(there, member.id, { source: 1, header: '加入申请', message, sourceUrl })
}

const showApplication = (w: World, application: Doc): JoinApplication => ({
  id: application.id,
  fkEnterpriseEmpName: application.fkEnterpriseEmpName,
  mobile: application.mobile,
  fkEnterpriseName: teamOf(w)!.fullName,
  applyTime: application.createTime.slice(0, 16),
  auditStatus: Number(application.status),
  auditMemo: application.auditMemo ?? '',
  fkCompanyName: companyName(w, application.fkCompanyId),
  roleNames: roleNames(w, { ...application, roleIds: application.roleIds ?? [] }),
})

serveTo(asAdmin, mobileApi, {
  /** With `status` 1 the pending applications, else the decided ones. */
  listEmpContact: (query, w) =>
    page(
      w
        .all('AuditApply')
        .filter((application) => isUndecided(application) === isUndecided(query as Doc))
        .reverse(),
      query,
      (application) => showApplication(w, application),
    ),
  getDetailAuditApply: ({ id }, w) => showApplication(w, w.need('AuditApply', id)),
  checckContact({ id, auditStatus, auditMemo, roleIds, ...sent }, w) {
    const application = w.need('AuditApply', id)
    if (!isUndecided(application)) refuse('该申请已审核')
    deleteMessages(w, application.id)
    // Only 2 approves; any other value is a refusal and is stored as -1.
    if (Number(auditStatus) !== 2) {
      w.put('AuditApply', id, { status: -1, auditMemo })
      return tellRefused(w, application, auditMemo)
    }
    // Checks the company, department and roles before anyone is employed.
    const place = positionFields(w, sent, roleIds)
    employ(w, w.root.need('User', application.fkUserId), application.fkEnterpriseEmpName, place)
    // Written after `employ`, which refuses a phone number already in the team. The place is saved
    // too, so that `showApplication` can show the company and roles.
    w.put('AuditApply', id, { ...place, status: 2, auditMemo })
  },
})
