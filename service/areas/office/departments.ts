/*
 * Keeps a team's departments and the people in them, and answers the app's requests about both.
 * Who belongs to a department is stored only as the `departmentId` on each person's record, so the
 * head count and the user list are looked up from there, and joining or leaving changes the
 * person, not the department. Each changing request passes `asDepartmentKeeper` before it writes;
 * the two reading ones don't.
 */
import { appApi } from '../../../src/api/appApi'
import { groupBy } from '../../../src/utils/groupBy'
import { add, edit, inUse, isGiven, declareKind, list, select, show, wholeSet } from '../../kernel/kind'
import { serve } from '../../kernel/serve'
import { refuse, type World } from '../../kernel/world'
import { companyName } from '../../model/companies'
import { changeFromToday } from '../../model/history'
import { asEntitled, worldIn, worldOfRecord } from '../../model/people'

declareKind('RentDepartment', {
  check: ({ name, companyId }, w) =>
    (!name && '请填写部门名称') || (!w.get('RentCompany', companyId) && '请选择所属公司'),
  view: (department, w) => ({
    fkEnterpriseId: w.team,
    fkCompanyName: companyName(w, department.companyId),
    statusDesc: inUse(department) ? '生效' : '失效',
    number: peopleIn(w, department.id).length,
  }),
})

const asDepartmentKeeper = (w: World) => asEntitled(w, '部门管理', '人员管理')
const peopleIn = (w: World, id: string) => w.by('EnterpriseEmp', 'departmentId', id).filter(inUse)

/** A department, with the world of its team. */
function departmentOf(w: World, id: unknown, allowed = (team: World) => team) {
  // The world comes from the department's own record, so a request also works while the user is in
  // another of their teams. `allowed` runs before the department is read, so whoever lacks the
  // right is stopped first.
  const team = allowed(worldOfRecord(w, id))
  return { team, department: team.need('RentDepartment', id, '请选择部门') }
}

function addToDepartment(w: World, id: unknown, people: unknown) {
  const { team, department } = departmentOf(w, id, asDepartmentKeeper)
  if (!inUse(department)) refuse('该部门已失效')
  // A person has a single `departmentId`, so adding them here also takes them out of the
  // department where they were.
  for (const person of wholeSet(people)) changeFromToday(team, 'EnterpriseEmp', person, { departmentId: department.id })
}

serve(appApi, {
  /** A page of departments; without a page number, all of them by company. */
  rentDepartmentList(query, w) {
    // `id` names a team in this request, as the call of `worldIn` below shows, so it must not
    // reach the list as a department's id.
    if (isGiven(query.pageNo)) return list('RentDepartment')({ ...query, id: undefined }, w)
    const team = worldIn(w, query.id)
    const all = select('RentDepartment', {}, team).map((department) => show('RentDepartment', department, team))
    // The query may carry the company's id as a number, hence the conversion before the strict
    // comparison.
    const wanted = all.filter(({ companyId }) => !isGiven(query.fkCompanyId) || companyId === String(query.fkCompanyId))
    return groupBy(wanted, ({ companyId }) => companyId).map((departments) => ({
      fkCompanyName: departments[0]!.fkCompanyName,
      list: departments,
    }))
  },
  addRentDepartment({ fkEnterpriseId, rentDepartment }, w) {
    const { name, companyId, memo } = rentDepartment ?? {}
    return add('RentDepartment')({ name, companyId, memo }, asDepartmentKeeper(worldIn(w, fkEnterpriseId)))
  },
  updateDepartment({ id, name, companyId, memo }, w) {
    edit('RentDepartment')({ id, name, companyId, memo }, asDepartmentKeeper(worldOfRecord(w, id)))
  },
  getDepartmentUserList({ id }, w) {
    const { team } = departmentOf(w, id)
    return peopleIn(team, id).map(({ id, revision, name, mobile, departmentId }) => ({
      id,
      revision,
      name,
      mobile,
      departmentId,
    }))
  },
  addDepartmentUser: ({ compPerson, rentDepartment }, w) => addToDepartment(w, rentDepartment?.id, [compPerson?.id]),
  dAddUserListOrUserAddD: ({ departmentId, userIdList }, w) => addToDepartment(w, departmentId, userIdList),
  /** Removes a person from a department; without a person, closes the department and removes everybody. */
  deleteDepartmentUser({ compPerson, rentDepartment }, w) {
    const { team, department } = departmentOf(w, rentDepartment?.id, asDepartmentKeeper)
    const people = peopleIn(team, department.id)
    // Somebody who isn't in this department yields an empty list, so nothing is changed for them.
    const leaving = isGiven(compPerson?.id) ? people.filter(({ id }) => id === String(compPerson.id)) : people
    for (const { id } of leaving) changeFromToday(team, 'EnterpriseEmp', id, { departmentId: '' })
    if (!isGiven(compPerson?.id)) team.put('RentDepartment', department.id, { status: 0 })
  },
})
