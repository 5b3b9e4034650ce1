/*
 * Serves the operator's pages for teams and for the operators themselves, and an overview of the
 * teams in use. The handlers are registered with asOperator and work on the root records. Those
 * that change a team find it through editableTeam, which searches the same filtered list that is
 * shown, so a team marked as deleted can be neither seen nor changed. Dissolving and deleting are
 * separate states: showing a team undoes the first, while the second is a mark that takes it off
 * the list.
 */
import { deviceAdminApi } from '../../../src/api/deviceAdminApi'
import { enterpriseApi } from '../../../src/api/enterpriseApi'
import { workOvertimeApi } from '../../../src/api/workOvertimeApi'
import type { DeviceAdmin, GrantedFunction, TeamOverview } from '../../../src/records/operator'
import { inUse, isFound, page } from '../../kernel/kind'
import { userWithPhone } from '../../kernel/passwords'
import { serveTo } from '../../kernel/serve'
import type { Doc } from '../../kernel/store'
import { wrongShape } from '../../kernel/values'
import { refuse, type World } from '../../kernel/world'
import { dissolveTeam, reopenTeam } from '../../model/membership'
import { asOperator, chosenFunctions, roleFunctions } from '../../model/people'
import { regionNames } from '../../model/regions'
import type { Payment } from '../../model/stored'
import { founderName } from './teams'

/** All teams. Dissolved ones are listed until the operator deletes them. */
const teams = (w: World) =>
  w.root
    .all('Enterprise')
    .filter(({ deleted }) => !deleted)
    .toReversed()

/**
 * Compares ids as text, so a number from a form matches too. A deleted team gives the same refusal
 * as an unknown id.
 */
const editableTeam = (w: World, id: unknown) =>
  teams(w).find((one) => one.id === String(id)) ?? refuse('团队不存在或已删除')

serveTo(asOperator, enterpriseApi, {
  listCompanyMaintain: ({ fullName, ...query }, w) =>
    page(
      teams(w).filter((one) => isFound([one.fullName], fullName)),
      query,
      ({ id, fullName, registerDate, online, status }) => ({
        id,
        fullName,
        registerDate,
        online: inUse({ status }) ? online : 0,
        status,
      }),
    ),
  /** Shows or hides a team. Showing a dissolved one reopens it. */
  updateCompanyMaintain({ id, online }, w) {
    const one = editableTeam(w, id)
    // Whatever isn't 1 hides the team, a missing value included, since Number(undefined) is NaN.
    const shows = Number(online) === 1
    // A team that is merely hidden is still in use, so showing it skips the reopening and just
    // sets online.
    if (shows && !inUse(one)) reopenTeam(w.root, one)
    w.root.put('Enterprise', one.id, { online: shows ? 1 : 0 })
  },
  /** Deletes a team for good. Other teams can then register its devices. */
  deleteCompanyMaintain({ id }, w) {
    // A team that was dissolved before skips this step, so it isn't dissolved twice.
    if (inUse(editableTeam(w, id))) dissolveTeam(w.root, String(id), w.session)
    // The serial records go, but the team's own record stays and is only marked below, because
    // teams() filters on that mark.
    for (const serial of w.root.by('DeviceSerial', 'team', String(id))) w.root.remove('DeviceSerial', serial.id)
    w.root.put('Enterprise', id, { deleted: true })
  },
  /** A team has all functions until the operator has chosen some. */
  listFunctionCompany({ fkEnterpriseId }, w) {
    // Undefined and an empty list differ: without a list each giveFlag is 1, with an empty one
    // each is 0.
    const granted: string[] | undefined = editableTeam(w, fkEnterpriseId).functionIds
    return roleFunctions().map(({ id, typeName, name }): GrantedFunction => ({
      id,
      typeDesc: typeName,
      name,
      giveFlag: !granted || granted.includes(id) ? 1 : 0,
    }))
  },
  addFunctionCompany({ fkEnterpriseId, fkFunctionList }, w) {
    if (!Array.isArray(fkFunctionList)) refuse(wrongShape)
    const functionIds = chosenFunctions(fkFunctionList.map(({ id }: Doc) => id))
    // Once a list is stored, listFunctionCompany no longer falls back to all functions.
    w.root.put('Enterprise', editableTeam(w, fkEnterpriseId).id, { functionIds })
  },
})

const allOperators = (w: World) => w.root.all('DeviceAdmin')

serveTo(asOperator, deviceAdminApi, {
  deviceAdminList: (query, w) =>
    page(allOperators(w), query, ({ id, name, mobile }): DeviceAdmin => ({ id, adminName: name, phone: mobile })),
  deviceAdminAdd({ name, phone }, w) {
    if (!name) refuse('请填写姓名')
    // Eleven digits beginning with 13 to 19: 13600000000 passes, 12600000000 doesn't.
    if (!/^1[3-9]\d{9}$/.test(String(phone))) refuse('手机号格式不正确')
    // Numbers are stored as text below, so the comparison needs text as well to notice a
    // duplicate.
    if (allOperators(w).some(({ mobile }) => mobile === String(phone))) refuse('该人员已是超级管理员')
    w.root.add('DeviceAdmin', { name, mobile: String(phone) })
  },
  deviceAdminEdit({ id, name }, w) {
    if (!name) refuse('请填写姓名')
    // Only the name changes. Another phone number needs a new entry, which then passes the checks
    // of deviceAdminAdd.
    w.root.put('DeviceAdmin', id, { name })
  },
  /** One of the remaining operators must have an account, since nobody can sign in with a mistyped number. */
  deviceAdminDel({ id }, w) {
    w.root.need('DeviceAdmin', id)
    w.root.remove('DeviceAdmin', String(id))
    // Looks at the list after the removal, so the operator who is being deleted no longer counts.
    if (!allOperators(w).some(({ mobile }) => userWithPhone(w.root, mobile)?.password))
      refuse('至少需要一名已注册的超级管理员')
  },
})

/**
 * Gives a real boolean, because teamOverview looks payments up by the value true.
 */
const hasMoved = ({ cashDate }: Payment) => Boolean(cashDate)

function teamOverview(w: World, team: Doc): TeamOverview {
  const there = w.root.of(team.id)
  const rooms = (type: number) => there.by('RentHousing', 'type', type).filter(inUse).length
  // The founder is looked up in the root records, unlike rooms and payments, which come from the
  // team's own. Without a founder the phone stays undefined.
  const founder = w.root.get('User', team.fkUserId)
  return {
    id: team.id,
    fullName: team.fullName,
    houseCountOwner: rooms(1),
    houseCount: rooms(2),
    flowTotal: there.by('Payment', hasMoved, true).length,
    ...regionNames(team.fkAreaId),
    createName: founderName(w, team),
    phone: founder?.phone,
    createTime: team.createTime.slice(0, 10),
  }
}

serveTo(asOperator, workOvertimeApi, {
  allEnt(query, w) {
    const rows = teams(w)
      .filter(inUse)
      .map((one) => teamOverview(w, one))
    // flowTotal is worked out and not stored, so all rows are built before sorting and paging.
    // Totals of 3 and 8 come out as 8, 3. Other values of orderBy keep the order of teams().
    if (Number(query.orderBy) === 10) rows.sort((a, b) => b.flowTotal - a.flowTotal)
    return page(rows, query)
  },
})
