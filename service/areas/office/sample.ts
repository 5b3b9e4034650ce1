/*
 * Fills the office area's part of the sample data: roles, departments with their staff, a member
 * who has left, and applicants in several states. Nearly everything goes through the api's
 * endpoints, after the sample's time was moved to the day on which it should have happened. One
 * counter gives out phone numbers to members and applicants alike, and a member's joining day and
 * code come from it too. The administrator is signed in again after each applicant, and so also
 * when attendance and the team's presentation are added.
 */
import dayjs from 'dayjs'
import { appApi } from '../../../src/api/appApi'
import { loginApi } from '../../../src/api/loginApi'
import { mobileApi } from '../../../src/api/mobileApi'
import { newfunctionApi } from '../../../src/api/newfunctionApi'
import { roleShiftApi } from '../../../src/api/roleShiftApi'
import type { EnterpriseEmp } from '../../../src/records/employee'
import { sampleLogins, type Sample } from '../../kernel/sample'
import { signIn } from '../../kernel/session'
import { allFunctions } from '../../model/people'
import { fillAttendance } from './sampleAttendance'
import { fillTeam } from './sampleTeam'

/**
 * fill looks up company.main, company.second and the role 租赁专员 without creating them, so they have
 * to exist before it runs.
 */
export const after = ['account', 'base']

/** the groups of the menu that a role opens */
const roles = {
  客服工程师: ['房源', '待办', '办公'],
  财务: ['账单与资金', '待办', '收付款', '复核', '发票', '流水', '财务报表', '办公'],
  行政人事: ['人员', '工资与借款', '待办', '办公'],
}
const departments: [name: string, role: keyof typeof roles | '租赁专员', people: string[]][] = [
  ['租赁部', '租赁专员', ['陈嘉禾', '王小满', '黄一鸣']],
  ['客服与工程维修部', '客服工程师', ['李建国', '买买提·阿布都热合曼', '孙悦']],
  ['财务部', '财务', ['赵启航', '钱多多']],
  ['行政人事部', '行政人事', ['吴桐']],
  ['招商部', '租赁专员', ['欧阳明月', '韩冰', '丁一']],
]
/**
 * 客服工程师 has no entry, so employ passes undefined as empTag, which replaces whatever the card had.
 */
const tagsByRole: Record<string, number> = { 财务: 1, 行政人事: 1, 租赁专员: 2 }
const marks: Record<string, string> = { 陈嘉禾: 'staff.leasing', 赵启航: 'staff.finance' }

/** Applicants, how many days ago they applied, and the decisions. */
const applicants: [name: string, daysAgo: number, decision?: { auditStatus: string; auditMemo: string }][] = [
  ['张伟', 40, { auditStatus: '-1', auditMemo: '非本公司员工，请核实后再申请' }],
  ['方晓雯', 36, { auditStatus: '2', auditMemo: '欢迎加入租赁部' }],
  ['何国栋', 3],
  ['阿依努尔·买买提江', 1],
  ['沈佳怡', 0],
]

/** Further members, one who left recently, and some applicants. */
export function fill(sample: Sample) {
  const { root, world, today } = sample
  const joined = dayjs(today).subtract(1, 'year')
  const companies = [sample.id('company.main'), sample.id('company.second')]
  const on = (day: dayjs.Dayjs) => sample.at(day.format('YYYY-MM-DD'))
  on(joined)
  const roleIds = new Map(world.all('Role').map(({ name, id }) => [name as string, id]))
  for (const [name, groups] of Object.entries(roles)) {
    const { id } = sample.call(roleShiftApi.saveRole, { name, memo: `${name}日常使用的功能`, status: 1 })
    // The groups have to match typeName exactly; one that matches nothing opens no functions,
    // without an error.
    const functions = allFunctions().filter(({ typeName }) => groups.includes(typeName))
    sample.call(roleShiftApi.addRoleFunction, { fkRoleId: id, fkFunctionIdList: functions.map((one) => one.id) })
    roleIds.set(name, id)
  }

  let phone = 13700137000
  // Phone number, code and joining day hang on the same counter: the third member gets
  // 13700137002, HJ-7002 and a day 22 days after joined. The day and the code must be taken before
  // phone++ moves on.
  function employ(name: string, role: string, place: object): string {
    on(joined.add(11 * (phone - 13700137000), 'day'))
    const code = `HJ-${String(phone).slice(-4)}`
    const person = { name, mobile: String(phone++), sysCode: '', roleIdList: [roleIds.get(role)], ...place }
    const { id } = sample.call(loginApi.userListAdd, person)
    fillCard(id, { code, empTag: tagsByRole[role] })
    return id
  }
  // Sends the whole card back with the given fields on top, so that the other fields go back as
  // they were read.
  function fillCard(reqId: string, fields: Partial<EnterpriseEmp>) {
    const card = sample.call<EnterpriseEmp>(roleShiftApi.getDetailEmp, { reqId })
    sample.call(roleShiftApi.editEmp, { ...card, ...fields })
  }
  for (const [index, [name, role, people]] of departments.entries()) {
    const fkCompanyId = companies[index % companies.length]
    const rentDepartment = { name, companyId: fkCompanyId, memo: `${people[0]}负责` }
    const { id } = sample.call(appApi.addRentDepartment, { rentDepartment })
    for (const person of people) {
      const member = employ(person, role, { fkCompanyId, departmentId: id })
      if (marks[person]) sample.mark(marks[person], member)
    }
  }
  const old = { name: '城西拓展部', companyId: companies[1], memo: '已并入招商部' }
  const { id } = sample.call(appApi.addRentDepartment, { rentDepartment: old })
  sample.call(appApi.deleteDepartmentUser, { rentDepartment: { id }, compPerson: {} })

  const left = employ('方志远', '租赁专员', { fkCompanyId: companies[0] })
  on(dayjs(today).startOf('month'))
  sample.call(mobileApi.unbindEmp, { id: left })
  sample.mark('staff.left', left)

  fillCard(sample.id('staff.leasing'), leasingCard)
  sample.call(newfunctionApi.addAdmin, { id: sample.id('staff.finance') })

  const [admin] = root.by('User', 'phone', sampleLogins.admin.phone)
  for (const [name, daysAgo, decision] of applicants) {
    on(dayjs(today).subtract(daysAgo, 'day'))
    const user = root.add('User', { phone: String(phone++), name, pwdInit: 0 })
    // The applicant has to be signed in to apply, and the administrator to decide.
    sample.as(signIn(root, user))
    sample.call(mobileApi.companyContact, { fkEnterpriseId: world.team, fkEnterpriseEmpName: name })
    sample.as(signIn(root, admin!))
    const place = { fkCompanyId: companies[0], roleIds: [roleIds.get('租赁专员')] }
    const id = world.all('AuditApply').at(-1)!.id
    // Without a decision the application stays open, as for the last three.
    if (decision) sample.call(mobileApi.checckContact, { id, ...place, ...decision })
  }
  fillAttendance(sample)
  fillTeam(sample, today)
}

/**
 * A const below its user works because fill reads it when called, not while the module loads. Its
 * empTag 1 replaces the 2 that came with the role.
 */
const leasingCard: Partial<EnterpriseEmp> = {
  sex: 0,
  nation: '汉族',
  education: '本科',
  birth: '1994-08-02',
  sysCode: '310115199408021245',
  empTag: 1,
  email: 'chen@example.com',
  accountName: '招商银行',
  accountMemo: '上海浦东支行',
  accountNo: '6214830212345678',
  idnoPic: ['upload/other/certificate-1.png', 'upload/other/certificate-2.png'],
}
