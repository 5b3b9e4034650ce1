import { loginApi } from '../../../src/api/loginApi'
import { mobileApi } from '../../../src/api/mobileApi'
import type { EmployeeAccount } from '../../../src/records/employee'
import { inUse, rowsOnPage, select, wholeSet } from '../../kernel/kind'
import { serve, serveTo } from '../../kernel/serve'
import type { Doc } from '../../kernel/store'
import { refuse, type World } from '../../kernel/world'
import { changeLogin, joinTeam } from '../../model/membership'
import { asAdmin, teamOf, worldIn } from '../../model/people'

/** New users choose their password when they register. */
function ensureUser(w: World, phone: unknown, name: string): Doc {
  if (!/^1[2-9]\d{9}$/.test(String(phone))) refuse('手机号码格式不正确')
  const user = w.root.by('User', 'phone', phone)[0] ?? w.root.add('User', { phone: String(phone), name, pwdInit: 0 })
  if (user.trial) refuse('试用账号不能加入团队')
  return user
}

/** Makes the user a member, with the name that the team knows them by. */
export function employ(w: World, user: Doc, name: unknown, fields: object = {}) {
  if (!name) refuse('请输入姓名')
  if (w.by('EnterpriseEmp', 'mobile', user.phone).some(inUse)) refuse('该人员已在团队中')
  return joinTeam(w.root, user, w.team, { name, ...fields })
}

/** Checks the company, department and roles of a new member. */
export function positionFields(w: World, sent: Record<string, any>, roles: unknown) {
  const roleIds = wholeSet(roles)
  if (!roleIds.length) refuse('请选择人员角色')
  for (const id of roleIds) w.need('Role', id, '角色不存在或已删除')
  return {
    roleIds,
    fkCompanyId: w.need('RentCompany', sent.fkCompanyId, '请选择该团队的公司').id,
    departmentId: sent.departmentId ? w.need('RentDepartment', sent.departmentId, '部门不存在或已删除').id : '',
  }
}

const loginAccount = (member: Doc): EmployeeAccount => ({
  id: member.id,
  revision: member.revision,
  name: member.name,
  mobile: member.mobile,
  loginCode: member.id.slice(-6),
  status: inUse(member) ? '1' : '0',
  statusDesc: inUse(member) ? '生效' : '失效',
})

serve(mobileApi, {
  /**
   * The accounts of all members, including former ones, who have no access any more. With `formerMobile` only those of
   * members who have had this phone number, also in another team of the user.
   */
  listEmp({ fkEnterpriseId, formerMobile, ...query }, w) {
    const team = worldIn(w, fkEnterpriseId)
    const all = [1, 0].flatMap((status) => select('EnterpriseEmp', { ...query, status }, team))
    const some = formerMobile ? all.filter(({ formerPhones }) => formerPhones?.[formerMobile]) : all
    return {
      records: rowsOnPage(some, query).map((one) => ({ ...loginAccount(one), formerMobile })),
      total: some.length,
    }
  },
})
serveTo(asAdmin, mobileApi, {
  addEmpAccount: ({ name, mobile }, w) => void employ(w, ensureUser(w, mobile, name), name),
  /** Changes a member's account. With another phone number, it goes to the user with that number. */
  editEmpAccount({ id, name, mobile }, w) {
    if (!name) refuse('请输入姓名')
    const member = w.need('EnterpriseEmp', id)
    if (member.mobile !== String(mobile) && w.root.by('DeviceAdmin', 'mobile', member.mobile).length)
      refuse('超级管理员的手机号不能修改')
    w.put('EnterpriseEmp', id, { name, mobile: String(mobile) })
    if (!inUse(member) || member.mobile === String(mobile)) return
    if (member.fkUserId === teamOf(w)?.fkUserId)
      refuse('团队创建者的手机号不能修改，请先将新号码添加为同事并注册，再通过“离职交接”移交团队，最后删除原号码的人员')
    const user = ensureUser(w, mobile, name)
    // this member already has the new number
    if (w.by('EnterpriseEmp', 'mobile', user.phone).filter(inUse).length > 1) refuse('该手机号已在团队中')
    changeLogin(w, member, user)
  },
})

serve(loginApi, {
  userListAdd({ fkEnterpriseId, name, mobile, sysCode, roleIdList, ...sent }, w) {
    const there = asAdmin(worldIn(w, fkEnterpriseId))
    return employ(there, ensureUser(there, mobile, name), name, { sysCode, ...positionFields(there, sent, roleIdList) })
  },
})
