/*
 * Serves the team's address book, either grouped by company or as one flat list. The grouped form
 * runs one search over members, departments and shareholders, then drops the companies where
 * nothing is left. Members and shareholders come out in the same shape, so they can share a list.
 */
import { loginApi } from '../../../src/api/loginApi'
import type { ContactCompany, ContactPerson } from '../../../src/records/contacts'
import { inUse, isFound, select, show } from '../../kernel/kind'
import { serve } from '../../kernel/serve'
import type { Doc } from '../../kernel/store'
import type { World } from '../../kernel/world'
import { roleNames, teamOf, worldIn } from '../../model/people'

serve(loginApi, {
  /** The members by company. Those without a company, or with a stopped one, are under the team's name. */
  getCompanyUserListNew({ fkEnterpriseId, userName }, w): ContactCompany[] {
    const team = worldIn(w, fkEnterpriseId)
    // Users who don't belong to the team get an empty list instead of an error.
    if (!team.member) return []
    const found = (...fields: unknown[]) => isFound(fields, userName)
    const people = team.all('EnterpriseEmp').filter((one) => inUse(one) && found(one.name, one.mobile))
    const departments = select('RentDepartment', {}, team)
    const companies = team.all('RentCompany').filter(inUse)
    const employers = new Set(companies.map(({ id }) => id))
    // A missing or stopped company gives '', which is the id of the team's own entry below, so
    // these members still appear in the book.
    const employer = ({ fkCompanyId }: Doc) => (employers.has(fkCompanyId) ? fkCompanyId : '')

    // The team's entry comes first. Its id '' also collects the departments whose `companyId` is
    // ''.
    return [{ id: '', name: teamOf(team)!.fullName }, ...companies]
      .map(({ id, name }) => ({
        fkCompanyName: name,
        departmentList: departments
          .filter((one) => one.companyId === id && found(one.name))
          .map((one) => show('RentDepartment', one, team) as Doc & ContactCompany['departmentList'][number]),
        empList: [
          ...people.filter((member) => employer(member) === id).map((member) => contactPerson(team, member)),
          ...shareholders(team, id).filter((holder) => found(holder.name, holder.mobile)),
        ],
      }))
      .filter(({ departmentList, empList }) => departmentList.length || empList.length)
  },
  /** All members as one list. */
  getCompanyUserList({ fkEnterpriseId }, w): ContactPerson[] {
    const team = worldIn(w, fkEnterpriseId)
    return select('EnterpriseEmp', {}, team).map((member) => contactPerson(team, member))
  },
})

const contactPerson = (team: World, member: Doc): ContactPerson => ({
  id: member.id,
  name: member.name,
  mobile: member.mobile,
  departmentId: member.departmentId ?? '',
  departmentName: team.get('RentDepartment', member.departmentId)?.name ?? '',
  roleNames: roleNames(team, member),
  adminTag: member.adminFlag ? 1 : 0,
})

/** A company's shareholders, who belong to no department. */
const shareholders = (team: World, companyId: string): ContactPerson[] =>
  (team.by('Shareholding', 'companyId', companyId).at(-1)?.rows ?? []).flatMap(({ fkRentPeopleId }: Doc) => {
    // The rows come from the company's last shareholding record. A holder whose person is no
    // longer found is left out rather than shown blank.
    const holder = team.get('RentPeople', fkRentPeopleId)
    if (!holder) return []
    const { id, name, mobile = '' } = holder
    // `fkPeopleId` is set only here, which tells a shareholder from a member.
    return { id, name, mobile, departmentId: 1, departmentName: '', roleNames: '', fkPeopleId: id }
  })
