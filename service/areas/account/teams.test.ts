// @vitest-environment node
import { expect, test } from 'vitest'
import { appApi } from '../../../src/api/appApi'
import { enterpriseApi } from '../../../src/api/enterpriseApi'
import { leaseApi } from '../../../src/api/leaseApi'
import { leaseBaseApi } from '../../../src/api/leaseBaseApi'
import { loginApi } from '../../../src/api/loginApi'
import { mobileApi } from '../../../src/api/mobileApi'
import { newfunctionApi } from '../../../src/api/newfunctionApi'
import { workApi } from '../../../src/api/workApi'
import { workOvertimeApi } from '../../../src/api/workOvertimeApi'
import type { TeamRow } from '../../../src/records/team'
import { price, sum } from '../../../src/utils/money'
import { openService } from '../../../tests/service'
import type { Doc } from '../../kernel/store'
import { balance } from '../../model/balance'
import { functionsOf, roleFunctions } from '../../model/people'
import { roomNames } from '../../model/rooms'

/**
 * The form for founding a team, shared by the tests below. `fkAreaName` carries the district's
 * code, and `chargePeople` needn't be the user's own name.
 */
const team = {
  fullName: '云山公寓',
  simpleName: '云山',
  registerDate: '2026-12-01',
  chargePeople: '周敏',
  mobile: '13800138001',
  fkAreaName: '440106',
}

test('a new team has a company, and its founder has all functions and goes on working in it', async () => {
  const { ask, answer, signIn, does, w: before } = await openService('member')
  // A name of the kind that registration makes up. `createName` is still expected to be 周敏, so it
  // can't come from the user's current name.
  does(() => before.root.put('User', before.user.id, { name: '用户8001' }))
  // Differs from the valid form in the phone number alone, which starts with 128.
  expect(answer(mobileApi.enterpriseAdd, { ...team, mobile: '12800138001' }).msg).toBe('请填写合法的电话号码')
  ask(mobileApi.enterpriseAdd, team)
  // `before` belongs to the earlier team, so the new one is read from a fresh sign-in.
  const { w } = signIn('member')
  expect(functionsOf(w)).toEqual(roleFunctions())
  expect(ask(loginApi.companyListAll)).toContainEqual(
    expect.objectContaining({ fkEnterpriseId: w.team, fkEnterpriseName: '云山公寓', number: 1, createName: '周敏' }),
  )
  expect(signIn('operator').ask(workOvertimeApi.allEnt)).toContainEqual(
    expect.objectContaining({ id: w.team, createName: '周敏' }),
  )
  // The company takes the team's name and is marked as the default.
  expect(ask(leaseApi.listFiliale, { type: 1 })).toMatchObject([{ name: '云山公寓', defaultTag: 1 }])
  // Sends the details back as they were read, with one field changed, as a form does.
  ask(mobileApi.enterpriseDetailupdate, { ...ask(mobileApi.enterpriseDetail, { id: w.team }), simpleName: '新云山' })
  // `entDetail` has other names for the same fields: `simpleName` comes as `shortName`, and the
  // district's code as `address`.
  expect(ask(workOvertimeApi.entDetail)).toMatchObject({ shortName: '新云山', address: '440106', isCreate: 1 })
})

test('lists of teams still load when a team sends numbers in place of texts', async () => {
  const { ask, answer, signIn } = await openService('member')
  // The name and the district are numbers here. The edit that follows sends null and another
  // number; it also sends the name 云山公寓, but the expectations still find the team as 12345.
  ask(mobileApi.enterpriseAdd, { ...team, fullName: 12345, fkAreaName: 440106 })
  ask(mobileApi.editSaveEnterprise, { ...team, fkAreaId: null, registerDate: 20261201 })
  const operator = signIn('operator')
  // The search has to match a part of a name that was sent as a number.
  const [{ id }] = operator.ask(enterpriseApi.listCompanyMaintain, { fullName: '123' })
  expect(operator.ask(workOvertimeApi.allEnt)).toContainEqual(expect.objectContaining({ id }))
  expect(operator.ask(mobileApi.listOptionList, { keyWord: '234' })).toMatchObject([{ itemId: id, itemName: '12345' }])
  // The whole id finds the team and so do its last eight characters, but the last seven are too
  // few.
  const numbered = [id, id.slice(-8), id.slice(-7)].map((keyWord) =>
    operator.ask(mobileApi.listOptionList, { keyWord }),
  )
  expect(numbered.map(({ length }) => length)).toEqual([1, 1, 0])
  // Asked as the operator, who isn't in this team: odd values of one team must not keep the lists
  // of other users from loading.
  for (const list of [mobileApi.listNewCompany, mobileApi.alreadyContact, loginApi.companyListAll])
    expect(operator.answer(list).code).toBe(200)
  // Having founded the team isn't enough for this call, which succeeds for the operator on the
  // next line.
  expect(answer(enterpriseApi.deleteCompanyMaintain, { id }).code).toBe(500)
  operator.ask(enterpriseApi.deleteCompanyMaintain, { id })
})

test('a district chosen by name in the profile is shown in the team’s form', async () => {
  const { ask, w } = await openService()
  const { id: fkAreaId, name } = ask(mobileApi.listArea).find((area: { name: string }) => area.name === '静安区')
  // The profile sends the district's id in `fkAreaId` and its name, 静安区, in `fkAreaName`.
  ask(mobileApi.editSaveEnterprise, { ...ask(mobileApi.enterpriseBaseDetail), fkAreaId, fkAreaName: name })
  // Here `fkAreaName` holds the code, 310106, and the name has moved to `area`.
  expect(ask(mobileApi.enterpriseDetail, { id: w.team })).toMatchObject({ fkAreaName: '310106', area: '静安区' })
})

test('a member cannot change the team, and only the operator can manage other teams', async () => {
  const { answer, w, id, does, signIn } = await openService('member')
  // The reasons differ: the member isn't in this team at all, while the next call concerns their
  // own team but takes an administrator.
  expect(answer(mobileApi.enterpriseDetail, { id: id('team.second') }).msg).toBe('您不是该团队的成员')
  expect(answer(mobileApi.enterpriseDetailupdate, { ...team, id: w.team }).msg).toBe('只有团队管理员可以操作')
  const all = [
    answer(enterpriseApi.listCompanyMaintain),
    answer(enterpriseApi.addFunctionCompany, { fkEnterpriseId: w.team, fkFunctionList: [] }),
    answer(enterpriseApi.deleteCompanyMaintain, { id: id('team.second') }),
    answer(workOvertimeApi.allEnt),
    answer(workOvertimeApi.dataToEnt, { fkCompanyId: id('company.main'), ddEnterpriseId: id('team.second') }),
  ]
  // The set reduces five equal messages to one, so a single differing answer makes the comparison
  // fail.
  expect(new Set(all.map(({ msg }) => msg))).toEqual(new Set(['没有操作权限']))
  // Without roles, the operator keeps the one function that doesn't depend on them. Signing in
  // again afterwards reads the changed record.
  does(() => w.put('EnterpriseEmp', signIn('operator').w.member!.id, { roleIds: [] }))
  expect(functionsOf(signIn('operator').w).map(({ name }) => name)).toEqual(['公司转团队'])
})

test('a company moves into another team with its contracts, bills and money, and shared records are copied', async () => {
  const { ask, answer, w, id, signIn, does } = await openService('operator')
  const [company, target] = [id('company.main'), id('team.second')]
  // Each note holds 6 × 15,000 = 90,000 characters, so the 250 notes make 22.5 million.
  const years = { fkCompanyId: company, lines: Array<string>(6).fill('x'.repeat(15_000)) } // too much for one request
  does(() => Array.from({ length: 250 }, () => w.add('RentNote', years)))
  const there = w.root.of(target)
  // the lease goes to another company, but not the rent that was received for it
  const ids = w.need('RentAgreement', id('lease.main')).housingFormList.map(({ fkHousingId }) => fkHousingId)
  // Done before the move, so that records of one company refer to rooms of the other when the two
  // companies end up in different teams.
  const transfer = { ids, fromFkCompanyId: company, toFkCompanyId: id('company.second'), adjustPic: 'a.png' }
  signIn('admin').ask(mobileApi.saveBatchAdjustHouse, transfer)
  const { id: shared } = w.by('RentHousing', 'fkCompanyId', company).find(({ type }) => type === 1)!
  // A link made before the move, whose page must still open after it.
  const listing = signIn('admin').ask(appApi.createNote, { reqId: shared })
  // Writes the accounts of both teams as name and balance, so the list stays the same when an
  // account merely changes teams.
  const held = () =>
    [w, there].flatMap((team) => team.all('RentAccount').map((account) => `${account.name} ${balance(team, account)}`))
  const funds = held().toSorted()
  // Counts the company's leases and rooms in whichever team's records are given, so both sides of
  // the move can be compared.
  const of = (records: typeof there) => ({
    leases: records.by('RentAgreement', 'fkCompanyId', company).length,
    rooms: records.by('RentHousing', 'fkCompanyId', company).length,
  })
  // Taken before the move, as the measure for the expectations at the end.
  const [before, payments] = [of(w), w.all('Payment').length]
  const [lease] = w.by('RentAgreement', 'fkCompanyId', company)
  // Looks the keeper up among the members of the given team. The names are compared, not the ids,
  // as the person may have another record there.
  const keeper = (records: typeof there, { fkDefEmpId }: Doc) =>
    records.need('EnterpriseEmp', fkDefEmpId).name as string
  const keptBy = keeper(w, lease!)
  // Adds a person whose one link to the company is `toldIds` in a decision on one of its bills.
  // That must not be reason enough to copy them.
  does(() => {
    const { id: docId } = w.by('RentAgreementBill', 'contractId', lease!.id)[0]!
    const { id: told } = w.add('EnterpriseEmp', { name: '程一', status: 1, roleIds: [] })
    w.add('Decision', { docId, status: 4, toldIds: [told] })
  })

  // Opening the target team's details is what sends the code needed for the move.
  const { fullName: ddEnterpriseName } = ask(mobileApi.enterpriseDetail, { id: target })
  expect(answer(mobileApi.enterpriseDetail, { id: target }).notice).toContain('验证码显示在服务器上') // also the second time
  const { code } = w.root.all('Code').at(-1)!
  const move = { fkCompanyId: company, ddEnterpriseId: target, ddEnterpriseName }
  // A wrong code is refused without using up the right one, which still works on the next line.
  expect(answer(workOvertimeApi.dataToEnt, { ...move, code: '1' }).msg).toBe('验证码错误或已过期')
  ask(workOvertimeApi.dataToEnt, { ...move, code })

  // The last part of the link is the page's id. The cast is needed because this answer holds
  // `html` in place of the usual data.
  const page = answer({ method: 'GET', path: '/app/room/' }, { id: listing.split('/').at(-1) }) as unknown as {
    html: string
  }
  expect(page.html).toContain(`tel:${signIn('admin').w.user.phone}`) // the page of a shared room has moved, too
  // bills that stay may refer to rooms that moved
  expect(signIn('admin').answer(workApi.getListShowDetailByBillAudit).code).toBe(200)
  // Nothing of the company is left in the old team, and the counts in the new one equal those from
  // before.
  expect([of(w), of(there)]).toEqual([{ leases: 0, rooms: 0 }, before])
  expect(there.by('EnterpriseEmp', 'name', '程一')).toEqual([]) // who was only told of a refusal
  // the rent that was received on an account of the other team
  expect(held().toSorted()).toEqual([...funds, '恒居租赁基本户（其他团队） 0'].toSorted())
  const { lastMonthAmount, totalInAmount, totalOutAmount, thisMonthAmount } = signIn('admin').ask(
    newfunctionApi.getFlowByTypeTwoThree,
    { dateRangeType: 4, staticParam: 2026 },
  )
  // The opening amount plus income minus expenses must give the closing amount, even though the
  // payments are now split between two teams.
  expect(sum([lastMonthAmount, totalInAmount, -totalOutAmount])).toBe(thisMonthAmount)
  // No payment is lost or counted in both teams.
  expect(w.all('Payment').length + there.all('Payment').length).toBe(payments)
  // The company doesn't arrive as the default one of the team it joins.
  expect(there.need('RentCompany', company).defaultTag).toBe(0)
  const moved = there.need('RentAgreement', lease!.id)
  expect(there.get('RentTenant', moved.fkTenantId)?.name).toBeTruthy()
  // The lease is found by its id alone, and a member of the new team with the same name as before
  // keeps it.
  expect([there.find(lease!.id)?.doc, keeper(there, moved)]).toEqual([moved, keptBy])
  // former leases stay with their company, also those of rooms that are now in the other team
  for (const team of [w, there])
    for (const { housingFormList } of team.all('RentAgreement')) expect(roomNames(team, housingFormList)).toBeTruthy()
  // A room needs its building in its own team. This matters for a building whose rooms are now
  // split between the two teams.
  for (const room of there.all('RentHousing')) expect(there.get('RentBuilding', room.fkBuildingId)).toBeTruthy()
  for (const room of w.all('RentHousing')) expect(w.get('RentBuilding', room.fkBuildingId)).toBeTruthy()
  // A payment must be in the same team as the bill it belongs to.
  for (const payment of there.all('Payment')) expect(there.find(payment.billId)).toBeTruthy()
  for (const payment of w.all('Payment')) expect(w.find(payment.billId)).toBeTruthy()
  // whoever scans a door is led to the team that has it
  for (const { sn, team } of w.root.all('DeviceSerial'))
    expect(w.root.of(team).by('Device', 'sn', sn), sn).toHaveLength(1)
})

test('the operator reopens a dissolved team for its members, and frees its doors only by deleting it', async () => {
  const { ask, w, id, does, signIn } = await openService()
  const [operator, member] = [signIn('operator'), signIn('member')]
  // 吴桐 is removed on the day of the first dissolution, so the date alone can't show who was still
  // in the team at its end.
  const removed = w.by('EnterpriseEmp', 'name', '吴桐')[0]!.id
  ask(mobileApi.unbindEmp, { id: removed }) // on the same day
  // A snapshot to compare before the dissolution and after the reopening. `isAdmin` makes a
  // missing flag and 0 equal, and `isIn` tells whether a membership in this team exists.
  const staff = () =>
    w.all('EnterpriseEmp').map(({ name, status, adminFlag, roleIds, fkUserId }) => {
      const teams = w.root.by('Membership', 'fkUserId', fkUserId).map((one) => one.team)
      return { name, status, roleIds, isAdmin: Boolean(adminFlag), isIn: teams.includes(w.team) }
    })
  // Requests a new code on each call, as the test dissolves the team twice.
  const dissolve = () => {
    ask(newfunctionApi.getCode, { applyType: 10 })
    ask(appApi.deleteEnterprise, { id: w.team, smdCode: w.root.all('Code').at(-1)!.code })
  }
  const row = () => operator.ask(enterpriseApi.listCompanyMaintain).find((one: Doc) => one.id === w.team)
  const show = () => operator.answer(enterpriseApi.updateCompanyMaintain, { id: w.team, online: 1 }).msg
  const door = { sn: w.all('Device')[0]!.sn, name: '大门', type: 1 }
  // Returns the message, whose wording shows who holds the serial number at that moment.
  const register = () => member.answer(appApi.entranceguardRegister, door).msg

  const before = staff()
  dissolve()
  // The dissolved team is still in the operator's list, but offline and without members.
  expect([row().online, row().status, staff().some(({ isIn }) => isIn)]).toEqual([0, 0, false])
  // The member founds another team, from which to claim the door of the dissolved one.
  member.ask(mobileApi.enterpriseAdd, team)
  expect(register()).toContain('已解散的团队')
  // `show` runs first in this list, so both calls of `row` read the state after the reopening.
  expect([show(), row().online, row().status]).toEqual(['操作成功', 1, 1])
  // Roles, administrator flags and memberships are back, and 吴桐 stays outside.
  expect(staff()).toEqual(before)
  // The serial number is still taken, but now by a team that exists and could delete the device
  // itself.
  expect(register()).toBe('该设备序列号已由其他团队登记，须由该团队先删除设备')

  w.clock.set('2026-12-23')
  ask(mobileApi.changeEnterprise, { id: id('team.main') })
  dissolve()
  // Without `ended`, the reopening has no record of when the team ended, and it is expected to
  // bring back 林晓 alone.
  does(() => w.root.put('Enterprise', w.team, { ended: undefined })) // by an earlier version
  show()
  expect(staff().filter(({ isIn }) => isIn)).toEqual(before.filter(({ name }) => name === '林晓'))
  operator.ask(enterpriseApi.deleteCompanyMaintain, { id: w.team })
  // `register` runs first: deleting the team has freed the serial number. After that, `show` finds
  // no team to reopen.
  expect([register(), show()]).toEqual(['操作成功', '团队不存在或已删除'])
})

test('before a founder dissolves a team, its colleagues, leases and money are named as their lists have them', async () => {
  const { ask, answer, w, signIn } = await openService()
  // The expected figures come from the lists that the founder can open, so a different way of
  // counting in `atStake` would show up here.
  const { recordCount: people } = answer(mobileApi.listMobileEmp)
  const { recordCount: leases } = answer(leaseApi.listRentAgreementNew, { status: 2 })
  const { inAmountVal: money } = ask(leaseBaseApi.getPageStaticFlowByCompany)
  // The founder is in the list of members but isn't their own colleague, hence one less.
  const named = `${people - 1}名同事、${leases}份在租合约、账户余额${price(money)}`
  const rowOf = (rows: TeamRow[]) => rows.find(({ fkEnterpriseId }) => fkEnterpriseId === w.team)!.atStake
  // The team's details and its row in the list of teams must give the same text.
  expect([ask(workOvertimeApi.entDetail).atStake, rowOf(ask(loginApi.companyListAll))]).toEqual([named, named])
  // A member who didn't found the team gets no such text in either place.
  const member = signIn('member')
  expect([member.ask(workOvertimeApi.entDetail).atStake, rowOf(member.ask(loginApi.companyListAll))]).toEqual([
    undefined,
    undefined,
  ])
})
