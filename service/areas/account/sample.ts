/*
 * Creates the users, teams, memberships and the first role, then lets `fillProfile` and `fillHome`
 * add to them. Ids pass from step to step: users found teams, teams take members and a role, and
 * marks let later steps look up a team by name. The sample ends signed in as the administrator.
 */
import { loginApi } from '../../../src/api/loginApi'
import { fullRoleId } from '../../../src/records/role'
import type { Sample } from '../../kernel/sample'
import { sampleLogins, samplePassword } from '../../kernel/sample'
import { hashPassword } from '../../kernel/passwords'
import { joinTeam } from '../../model/membership'
import type { FunctionId } from '../../model/menu'
import { fillHome } from './sampleHome'
import { fillProfile } from './sampleProfile'

/** Two teams and the users who can sign in. All later samples are created by the first team's administrator. */
export function fill(sample: Sample) {
  const { root, today } = sample
  // With a `today` in 2026 this gives 2024-03-01.
  const joinDate = `${Number(today.slice(0, 4)) - 2}-03-01`
  sample.at(joinDate)
  const password = hashPassword(samplePassword)
  const user = (person: { phone: string; name: string }) => root.add('User', { ...person, password, pwdInit: 1 })
  const [admin, member, operator] = [sampleLogins.admin, sampleLogins.member, sampleLogins.operator].map(user)
  // Gets no password, unlike the three above. `trial` also keeps the user from registering, and
  // from dissolving the team founded below.
  const trial = root.add('User', { phone: '13900139000', name: '测试用户', trial: true, pwdInit: 1 })

  const [main, second] = [
    { fullName: '恒居公寓', simpleName: '恒居', fkUserId: admin!.id },
    {
      fullName: '云栖商务不动产管理有限公司（试用团队）',
      simpleName: '云栖商务',
      fkUserId: trial.id,
      registerDate: '2021-06-01',
      chargePeople: '测试用户',
      mobile: trial.phone,
      fkAreaId: '330106',
    },
  ].map((team) => root.add('Enterprise', { ...team, status: 1, online: 1, topImg: '' }))
  sample.mark('team.main', main!.id)
  // `fillProfile` looks up the second team by this mark.
  sample.mark('team.second', second!.id)

  joinTeam(root, trial, second!.id, { roleIds: [fullRoleId], adminFlag: 1, joinDate })
  joinTeam(root, admin!, main!.id, { roleIds: [fullRoleId], adminFlag: 1, joinDate })
  // Here the administrator has the full role but no `adminFlag`, unlike in the main team.
  joinTeam(root, admin!, second!.id, { roleIds: [fullRoleId], joinDate })
  joinTeam(root, operator!, main!.id, { roleIds: [fullRoleId], joinDate })
  root.add('DeviceAdmin', { mobile: operator!.phone, name: operator!.name })

  const functionIds = [
    ...(['出租房源', '预定管理', '报事报修', '我的报修', '出租合约', '租客管理', '带看记录'] satisfies FunctionId[]),
    ...(['催款记录', '客户分析', '收房租', '我的待办', '考勤打卡', '我的报销', '我的工资'] satisfies FunctionId[]),
  ]
  // Added through the main team's records, and before the member joins, since joining needs the
  // role's id.
  const role = root.of(main!.id).add('Role', { name: '租赁专员', status: 1, functionIds })
  joinTeam(root, member!, main!.id, { roleIds: [role.id], joinDate })
  sample.at(today)
  fillProfile(sample, admin!, main!.id)
  fillHome(sample)

  // Comes last, because `fillHome` signs in as one user after another and would leave the sample
  // with the last of them.
  sample.as(sample.call<{ token: string }>(loginApi.appLogin, { phone: admin!.phone, passWord: samplePassword }).token)
}
