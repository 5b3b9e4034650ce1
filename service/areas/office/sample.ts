import dayjs from 'dayjs'
import type { Sample } from '../../kernel/sample'
import { join, leave } from '../../model/people'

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

/** The colleagues of those who can sign in, and one who left them lately. */
export function fill(sample: Sample) {
  const { root, world, today } = sample
  const joined = dayjs(today).subtract(1, 'year')
  const companies = [sample.id('company.main'), sample.id('company.second')]
  sample.at(joined.format('YYYY-MM-DD'))
  const roleIds = new Map(world.all('Role').map(({ name, id }) => [name as string, id]))
  for (const [name, groups] of Object.entries(roles)) {
    const functions = root.all('EnterpriseFunction').filter(({ typeName }) => groups.includes(typeName))
    roleIds.set(name, world.add('Role', { name, status: 1, functionIds: functions.map(({ id }) => id) }).id)
  }

  let phone = 13700137000
  const employ = (name: string, fields: object) => {
    sample.at(joined.add(11 * (phone - 13700137000), 'day').format('YYYY-MM-DD'))
    const user = root.add('User', { phone: String(phone++), name, pwdInit: 0 })
    return join(root, user, world.team, fields)
  }
  for (const [index, [name, role, people]] of departments.entries()) {
    const companyId = companies[index % companies.length]
    const department = world.add('RentDepartment', { name, companyId, status: 1, memo: '' })
    const place = { departmentId: department.id, fkCompanyId: companyId, roleIds: [roleIds.get(role)] }
    const members = people.map((person) => employ(person, place))
    if (name === '租赁部') sample.mark('staff.leasing', members[0]!.id)
    if (name === '财务部') sample.mark('staff.finance', members[0]!.id)
  }
  const left = employ('方志远', { fkCompanyId: companies[0] })
  sample.at(dayjs(today).startOf('month').format('YYYY-MM-DD'))
  leave(root, world.team, left)
  sample.mark('staff.left', left.id)
}
