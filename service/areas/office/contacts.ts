import { loginApi } from '../../../src/api/loginApi'
import type { ContactCompany, ContactPerson } from '../../../src/records/contacts'
import { given, inUse } from '../../kernel/kind'
import { serve } from '../../kernel/serve'
import type { Doc } from '../../kernel/store'
import { refuse, type Records } from '../../kernel/world'
import { roleNames, teamsOf } from '../../model/people'

serve(loginApi, {
  /** The team's people by company; those whom no company employs stand under the team's own name. */
  getCompanyUserListNew({ fkEnterpriseId, userName }, w): ContactCompany[] {
    const id = given(fkEnterpriseId) ? String(fkEnterpriseId) : w.team
    const enterprise = teamsOf(w.root, w.user.id).find((one) => one.id === id)
    if (!enterprise) return w.member ? refuse('您不是该团队的成员') : []
    const team = w.root.of(id)
    const text = String(userName ?? '').trim()
    const found = (...fields: string[]) => fields.some((field) => field.includes(text))
    const people = team.all('EnterpriseEmp').filter(inUse)

    return [{ id: '', name: enterprise.fullName }, ...team.all('RentCompany').filter(inUse)]
      .map((company) => ({
        fkCompanyName: company.name,
        departmentList: team
          .by('RentDepartment', 'companyId', company.id)
          .filter((department) => inUse(department) && found(department.name))
          .map((department) => ({
            id: department.id,
            name: department.name,
            number: people.filter(({ departmentId }) => departmentId === department.id).length,
            fkEnterpriseId: id,
          })),
        empList: people
          .filter(({ fkCompanyId, name, mobile }) => (fkCompanyId ?? '') === company.id && found(name, mobile))
          .map((member) => person(team, member)),
      }))
      .filter(({ departmentList, empList }) => departmentList.length || empList.length)
  },
})

const person = (team: Records, member: Doc): ContactPerson => ({
  id: member.id,
  name: member.name,
  mobile: member.mobile,
  departmentId: member.departmentId ?? '',
  departmentName: team.get('RentDepartment', member.departmentId)?.name ?? '',
  roleNames: roleNames(team, member),
  adminTag: member.adminFlag ? 1 : 0,
})
