import { loginApi } from '../../../src/api/loginApi'
import { mobileApi } from '../../../src/api/mobileApi'
import { contractStates } from '../../../src/records/contract'
import { fullRoleId } from '../../../src/records/role'
import type { Enterprise, TeamRow } from '../../../src/records/team'
import { checkTel } from '../../../src/utils/common'
import { price, sum } from '../../../src/utils/money'
import { inUse, isFound, page, rowsOnPage, searchText } from '../../kernel/kind'
import { reply, serve, serveTo } from '../../kernel/serve'
import type { Doc } from '../../kernel/store'
import { enterTeam } from '../../kernel/session'
import { refuse, type World } from '../../kernel/world'
import { balance } from '../../model/balance'
import { ownCompanies } from '../../model/companies'
import { joinTeam } from '../../model/membership'
import { asAdmin, existingTeam, isOperator, may, rightsOf, teamOf, teamsOf, worldIn } from '../../model/people'
import { regionNames, regionsBeside } from '../../model/regions'
import { sendMoveCode } from './companyMove'

/** The kinds of business. */
const trades = ['住房租赁', '商业与写字楼租赁', '产业园区运营', '联合办公', '物业管理', '酒店与民宿', '其他'].map(
  (name, index) => ({ id: String(index + 1), name }),
)

/** A team with the names of its district and business, of which only the codes are stored. */
const teamWithNames = (team: Doc): Doc => ({
  ...team,
  ...regionNames(team.fkAreaId),
  fkClassName: trades.find(({ id }) => id === team.fkClassId)?.name ?? '',
})

/** The fields that all forms of a team edit. */
function commonFields(sent: Enterprise) {
  const { simpleName, registerDate, mobile, address, topImg } = sent
  if (!registerDate) refuse('请选择成立日期')
  if (checkTel(mobile)) refuse('请填写合法的电话号码')
  return { simpleName, registerDate, mobile, address, topImg }
}
function teamFields(sent: Enterprise) {
  const { fullName, chargePeople, fkAreaName: fkAreaId, lat, lng } = sent
  if (!fullName) refuse('请填写团队名称')
  if (!fkAreaId) refuse('请选择所在地区')
  return { ...commonFields(sent), fullName, chargePeople, fkAreaId, lat, lng }
}

/**
 * Creates a team, which the user enters as its administrator. It begins with a company of its name, since members,
 * rooms and money belong to companies.
 */
function createTeam(w: World, sent: Enterprise) {
  if (w.user.trial) refuse('试用账号不能创建团队，请注册后再创建')
  const team = w.root.add('Enterprise', { ...teamFields(sent), fkUserId: w.user.id, status: 1, online: 1 })
  const { fullName: name, simpleName, chargePeople: contact, mobile: tel, address, registerDate: bootDate } = team
  const there = w.root.of(team.id)
  const company = there.add('RentCompany', {
    type: 1,
    status: 1,
    defaultTag: 1,
    name,
    simpleName,
    contact,
    tel,
    address,
    bootDate,
  })
  // new users have no name yet; if the contact has the user's number, the contact's name is theirs
  const called = contact && tel === w.user.phone && { name: contact }
  joinTeam(w.root, w.user, team.id, { roleIds: [fullRoleId], adminFlag: 1, fkCompanyId: company.id, ...called })
  enterTeam(w, team.id)
}

/** The colleagues, running leases and money that a founder leaves behind by dissolving the team, as text. */
export function atStake(w: World) {
  const colleagues = w.all('EnterpriseEmp').filter((one) => inUse(one) && one.id !== w.member?.id).length
  const leases = w.by('RentAgreement', 'status', contractStates.locked).length
  const accounts = ownCompanies(w).flatMap(({ id }) => w.by('RentAccount', 'fkCompanyId', id).filter(inUse))
  const money = sum(accounts.map((account) => balance(w, account)))
  const all = [colleagues && `${colleagues}名同事`, leases && `${leases}份在租合约`, money && `账户余额${price(money)}`]
  return all.filter(Boolean).join('、')
}

/** The founder's name in the team, since that of the account may still be the one it began with. */
export const founderName = ({ root }: World, { id, fkUserId }: Doc): string | undefined =>
  (root.of(id).by('EnterpriseEmp', 'fkUserId', fkUserId)[0] ?? root.get('User', fkUserId))?.name

const teamRow = (w: World, team: Doc): TeamRow => ({
  fkEnterpriseId: team.id,
  fkEnterpriseName: team.fullName,
  simpleName: team.simpleName,
  number: w.root.of(team.id).all('EnterpriseEmp').filter(inUse).length,
  createName: founderName(w, team),
  createTime: team.createTime.slice(0, 10),
  ...(team.fkUserId === w.user.id ? { isCreate: 1, atStake: atStake(worldIn(w, team.id)) } : { isCreate: 0 }),
  rights: rightsOf(worldIn(w, team.id)),
})

serve(loginApi, {
  companyListAll: (query, w) => page(teamsOf(w.root, w.user.id), query, (team) => teamRow(w, team)),
})

serve(mobileApi, {
  enterpriseAdd: (sent, w) => createTeam(w, sent),
  /** The operator also opens teams of others, to move companies there. */
  enterpriseDetail({ id }, w) {
    const team = existingTeam(w.root, id)
    const notice = isOperator(w) ? sendMoveCode(w, team) : void worldIn(w, team.id)
    return reply({ ...teamWithNames(team), fkAreaName: team.fkAreaId }, { notice })
  },
  enterpriseDetailupdate(sent, w) {
    w.root.put('Enterprise', asAdmin(worldIn(w, existingTeam(w.root, sent.id).id)).team, teamFields(sent))
  },
  /** The user's team for its profile, with the name of its district. */
  enterpriseBaseDetail(_, w) {
    const team = teamWithNames(teamOf(w) ?? refuse('您还没有加入团队'))
    return { ...team, fkAreaName: team.area || team.city || team.province }
  },
  listArea: (_, w) => regionsBeside(teamOf(w)?.fkAreaId),
  listClass: () => trades,
  listNewCompany(query, w) {
    const found = w.root
      .all('Enterprise')
      .filter((team) => isListed(team) && isFound([team.fullName], searchText(query)))
    const rows = rowsOnPage(found, query).map(({ id, fullName }) => ({ id, fullName }))
    return reply(rows, { totalAmount: found.length })
  },
})
serveTo((w) => may(w, '团队信息维护'), mobileApi, {
  editSaveEnterprise(sent, w) {
    const { code, fkAreaId, fkClassId, remark } = sent as Enterprise
    w.root.put('Enterprise', w.team, { ...commonFields(sent), code, fkAreaId, fkClassId, remark })
  },
})

/** Whether others can find a team. */
export const isListed = (team: Doc) => inUse(team) && String(team.online) !== '0'
