import dayjs from 'dayjs'
import { leaseBaseApi } from '../../../src/api/leaseBaseApi'
import { mobileApi } from '../../../src/api/mobileApi'
import { roleShiftApi } from '../../../src/api/roleShiftApi'
import { employeePictures, sexes, type EnterpriseEmp } from '../../../src/records/employee'
import { inUse, isGiven, declareKind, page, searchText, select, show } from '../../kernel/kind'
import { serve } from '../../kernel/serve'
import type { Doc } from '../../kernel/store'
import { cachedForRequest, refuse, type World } from '../../kernel/world'
import { forwardRefusals } from '../../model/decisionNews'
import { asOf, changeFromToday } from '../../model/history'
import { keptRecordCounts } from '../../model/keepers'
import { endMembership, hadLeft } from '../../model/membership'
import { asAdmin, asEntitled, may, roleNames, teamOf, worldOfRecord } from '../../model/people'
import { reopenRepairs } from '../../model/repairs'
import { checkAdminRemains } from './roles'

/** The fields that the form of a member's card edits. All others are edited elsewhere. */
const cardFields =
  'name code fkCompanyId departmentId sex nation education birth sysCode empTag email accountName accountMemo accountNo joinDate'.split(
    ' ',
  )
const pictureFields = Object.keys(employeePictures)
const confidentialCardFields =
  'documentType sysCode politic marriage homeAddress accountName accountMemo accountNo'.split(' ')

const seesCards = cachedForRequest((w) => may(w, '人员管理', '股东管理'))

/** Hides identity data and bank accounts, which read 保密, from all but the member and those who manage or pay them. */
function maskedFields(w: World, member: Doc) {
  if (seesCards(w) || member.id === w.member?.id) return {}
  const hidden = confidentialCardFields.filter((field) => member[field]).map((field) => [field, '保密'])
  return { ...Object.fromEntries(hidden), ...Object.fromEntries(pictureFields.map((field) => [field, ''])) }
}

/** Pages know a member's id by several names. */
declareKind('EnterpriseEmp', {
  search: ['name', 'mobile'],
  view: (member, w) => ({
    fkEnterpriseEmpId: member.id,
    fkPersonId: member.id,
    statusDesc: inUse(member) ? '在职' : '离职',
    formerPhones: undefined, // they may be strangers' by now
    ...maskedFields(w, member),
  }),
})
const showMember = (w: World) => (member: Doc) => show('EnterpriseEmp', member, w)

serve(mobileApi, {
  /**
   * Administrators come first, so that pages which offer only part of a long list include them. With `left`, those who
   * have left come last.
   */
  listMobileEmp({ left, ...query }, w) {
    const staff = select('EnterpriseEmp', query, w)
    const [admins, others] = [true, false].map((admin) => staff.filter((one) => Boolean(one.adminFlag) === admin))
    const former = isGiven(left) ? select('EnterpriseEmp', { ...query, status: 0 }, w) : []
    return page([...admins!, ...others!, ...former], query, showMember(w))
  },
  listInnerMobileEmp: (query, w) =>
    page(select('EnterpriseEmp', query, w), query, ({ id, name, mobile }) => ({ id, name, mobile })),
  unbindEmp({ id }, w) {
    const team = asAdmin(worldOfRecord(w, id))
    const member = team.need('EnterpriseEmp', id)
    if (!inUse(member)) refuse('该人员已离职')
    if (member.fkUserId === teamOf(team)?.fkUserId) refuse('不能删除团队创建者，请由其本人先通过“离职交接”移交团队')
    if (member.id === team.member?.id) refuse('不能删除本人')
    const open = keptRecordCounts(team, member)
    if (open) refuse(`“${member.name}”名下还有${open}，请先办理离职交接`)
    endMembership(w.root, team.team, member)
    reopenRepairs(team, member)
    forwardRefusals(team)
    checkAdminRemains(team)
  },
})

serve(roleShiftApi, {
  getDetailEmp({ reqId }, w) {
    const team = worldOfRecord(w, reqId)
    const member = show('EnterpriseEmp', team.need('EnterpriseEmp', reqId), team) as Doc & EnterpriseEmp
    return {
      ...member,
      ...Object.fromEntries(pictureFields.map((field) => [field, member[field] ? member[field].split(',') : []])),
      fkEnterpriseId: team.team,
      fkEnterpriseName: teamOf(team)?.fullName,
      departmentName: team.get('RentDepartment', member.departmentId)?.name ?? '',
      roleNames: roleNames(team, member),
      sexDesc: sexes[member.sex ?? -1] ?? '',
      ageDesc: member.birth ? String(dayjs(w.today).diff(member.birth, 'year')) : '',
    }
  },
  editEmp({ id, ...card }, w) {
    const team = asEntitled(worldOfRecord(w, id), '人员管理')
    if (!card.name) refuse('请输入姓名')
    if (card.fkCompanyId) team.need('RentCompany', card.fkCompanyId, '请选择该团队的公司')
    changeFromToday(team, 'EnterpriseEmp', id, {
      fkCompanyId: card.fkCompanyId ?? '',
      departmentId: card.departmentId ?? '',
    })
    team.put('EnterpriseEmp', id, {
      ...Object.fromEntries(cardFields.map((field) => [field, card[field] ?? ''])),
      ...Object.fromEntries(pictureFields.map((field) => [field, [card[field] ?? []].flat().join()])),
    })
  },
})

serve(leaseBaseApi, {
  /** The members who worked for a company in some part of a month, or for the team without a company. */
  getListEmpByYearMonth({ yearMonthVal, fkCompanyId, ...query }, w) {
    const month = dayjs(yearMonthVal ? `${yearMonthVal}-01` : w.today)
    const [first, last] = [month.startOf('month'), month.endOf('month')].map((day) => day.format('YYYY-MM-DD'))
    const staff = [1, 0].flatMap((status) => select('EnterpriseEmp', { ...query, status }, w))
    // a search also finds members who had left before, for their commission, or whose company was corrected since; the
    // whole list doesn't, since 全选 would add them all
    const isSearch = Boolean(searchText(query))
    const days = [first!, last!, ...(isSearch ? [w.today] : [])]
    const worksFor = (member: Doc) => [String(fkCompanyId), ''].includes(member.fkCompanyId ?? '')
    return page(
      staff
        .filter((member) => asOf(member, last!).joinDate <= last! && (isSearch || !hadLeft(member, first!)))
        .filter((member) => !isGiven(fkCompanyId) || days.some((day) => worksFor(asOf(member, day)))),
      query,
      showMember(w),
    )
  },
})
