/*
 * Lists a team's admins and lets an admin appoint or dismiss one, while the team's creator always
 * keeps the role.
 */
import { newfunctionApi } from '../../../src/api/newfunctionApi'
import { inUse, page } from '../../kernel/kind'
import { serve, serveTo } from '../../kernel/serve'
import { refuse } from '../../kernel/world'
import { adminsOf, asAdmin, teamOf } from '../../model/people'

serve(newfunctionApi, {
  adminList: (query, w) =>
    page(adminsOf(w), query, ({ id, revision, name, mobile }) => ({ id, revision, name, mobile })),
})
serveTo(asAdmin, newfunctionApi, {
  addAdmin({ id }, w) {
    const member = w.need('EnterpriseEmp', id)
    if (!inUse(member)) refuse('该人员已离职')
    if (member.adminFlag) refuse('该人员已是管理员')
    w.put('EnterpriseEmp', id, { adminFlag: 1, heirId: '' })
  },
  delAdmin({ id }, w) {
    const member = w.need('EnterpriseEmp', id)
    if (member.fkUserId === teamOf(w)?.fkUserId)
      refuse('不能取消团队创建者的管理员身份，请由其本人先通过“离职交接”移交团队')
    w.put('EnterpriseEmp', id, { adminFlag: 0 })
    // Counted after the flag is cleared, so that the member being dismissed no longer counts: with
    // a single admin, the list is now empty and the request is refused.
    if (!adminsOf(w).length) refuse('团队至少需要一名管理员')
  },
})
