import type { Sample } from '../../kernel/sample'
import { join } from '../../model/people'

export const after = ['account', 'base']

const departments = {
  租赁部: ['陈嘉禾', '王小满', '黄一鸣'],
  客服与工程维修部: ['李建国', '买买提·阿布都热合曼', '孙悦'],
  财务部: ['赵启航', '钱多多'],
  行政人事部: ['吴桐'],
}

/** The colleagues of those who can sign in. */
export function fill({ root, world }: Sample) {
  const companies = world.all('RentCompany').filter(({ type }) => Number(type) === 1)
  let phone = 13700137000
  Object.entries(departments).forEach(([name, people], index) => {
    const companyId = companies.length ? companies[index % companies.length]!.id : ''
    const department = world.add('RentDepartment', { name, companyId, status: 1, memo: '' })
    const place = { departmentId: department.id, fkCompanyId: companyId }
    for (const person of people) {
      const user = root.add('User', { phone: String(phone++), name: person, pwdInit: 0 })
      join(root, user, world.team, { ...place, joinDate: `${Number(root.today.slice(0, 4)) - 1}-06-01` })
    }
  })
}
