/*
 * Completes the main team and the given person's member record in it, founds four more teams, and
 * files three applications of that person. The membership in the main team and the mark
 * 'team.second' must exist already. `sample.at` moves the date before records are added, so that
 * teams and applications fall on different days.
 */
import dayjs from 'dayjs'
import { fullRoleId } from '../../../src/records/role'
import type { Sample } from '../../kernel/sample'
import type { Doc } from '../../kernel/store'
import { joinTeam } from '../../model/membership'

/** Other teams to join, in the order in which they were founded. */
const otherTeams = [
  ['恒信商务中心', '恒信', '陈国强', '310101'],
  ['恒居公寓（城西分部）', '恒居城西', '何丽娟', '310112'],
  ['云上里长租公寓', '云上里', '孙浩然', '330106'],
  ['锦江不动产运营管理（苏州工业园区）有限责任公司', '锦江苏州', '司徒婉清', '320505'],
] as const

/** The data of the profile's pages: details of the main team, and applications in every state. */
export function fillProfile(sample: Sample, person: Doc, mainTeam: string) {
  const { root, today } = sample
  root.put('Enterprise', mainTeam, {
    registerDate: '2019-05-20',
    chargePeople: person.name,
    mobile: person.phone,
    fkAreaId: '310115',
    address: '东城国际广场3幢12楼',
    code: '91310115MA1K3XYZ4Q',
    fkClassId: '1',
    remark: '住房租赁经营；非居住房地产租赁；物业管理',
  })
  const [member] = root.of(mainTeam).by('EnterpriseEmp', 'fkUserId', person.id)
  root.of(mainTeam).put('EnterpriseEmp', member!.id, {
    sex: 0,
    nation: '汉族',
    birth: '1990-06-18',
    documentType: 1,
    education: '本科',
    homeAddress: '上海市浦东新区锦绣路1888弄26号602室',
  })

  const others = otherTeams.map(([fullName, simpleName, name, fkAreaId], index) => {
    // The first team is founded nine months before `today`, the fourth six months before.
    sample.at(
      dayjs(today)
        .subtract(9 - index, 'month')
        .format('YYYY-MM-DD'),
    )
    // The index completes the phone number, from 13800138100 to 13800138103.
    const founder = root.add('User', { phone: `1380013810${index}`, name, pwdInit: 0 })
    // Index 2, for instance, gives the registration date 2012-05-18, and is the one team that is
    // offline.
    const team = root.add('Enterprise', {
      fullName,
      simpleName,
      fkUserId: founder.id,
      chargePeople: name,
      mobile: founder.phone,
      fkAreaId,
      registerDate: `201${index}-0${index + 3}-18`,
      status: 1,
      online: index === 2 ? 0 : 1,
      topImg: '',
    })
    joinTeam(root, founder, team.id, { roleIds: [fullRoleId], adminFlag: 1 })
    return team.id
  })
  // Status 2 is accepted, dated to the day on which the person joined that team; -1 is refused and
  // 1 is pending. The last two go to 云上里 and 锦江苏州.
  const applications: [team: string, status: number, day: string][] = [
    [sample.id('team.second'), 2, member!.joinDate],
    [others[2]!, -1, dayjs(today).subtract(12, 'day').format('YYYY-MM-DD')],
    [others[3]!, 1, dayjs(today).subtract(1, 'day').format('YYYY-MM-DD')],
  ]
  for (const [team, status, day] of applications) {
    sample.at(day)
    const application = { fkUserId: person.id, fkEnterpriseEmpName: person.name, mobile: person.phone, status }
    // Stored with the team applied to, not with the applicant's own.
    root.of(team).add('AuditApply', application)
  }
}
