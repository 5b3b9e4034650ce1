// @vitest-environment node
import { expect, test } from 'vitest'
import { accessApplyApi } from '../../../src/api/accessApplyApi'
import { deviceApi } from '../../../src/api/deviceApi'
import { leaseBaseApi } from '../../../src/api/leaseBaseApi'
import { mobileApi } from '../../../src/api/mobileApi'
import { workOvertimeApi } from '../../../src/api/workOvertimeApi'
import { openService } from '../../../tests/service'
import type { Doc } from '../../kernel/store'
import { endMembership, joinTeam } from '../../model/membership'
import { sharesOf, shortName } from '../../model/rooms'

/**
 * The serial number of the door that the first test tries to open.
 */
const door = 'MJ20260301'

/** Two teams, between which an operator moves companies. */
async function open() {
  const service = await openService('operator')
  const { w, id, ask, answer, does } = service
  const second = w.root.of(id('team.second'))
  // The operator joins the second team too, because changeEnterprise accepts only members and a
  // test moves a company back from there.
  does(() => joinTeam(w.root, w.user, second.team))
  return {
    ...service,
    second,
    // Returns the message of the answer, so tests can compare refusals and successes alike. The
    // newest code is read from the store after both requests and goes into the form.
    move(company: string, from: string, to: string) {
      ask(mobileApi.changeEnterprise, { id: from })
      const { fullName: ddEnterpriseName } = ask(mobileApi.enterpriseDetail, { id: to })
      const { code } = w.root.all('Code').at(-1)!
      const form = { fkCompanyId: company, ddEnterpriseId: to, ddEnterpriseName, code }
      return answer(workOvertimeApi.dataToEnt, form).msg
    },
  }
}

test('a colleague’s keys and links open the doors of a moved company only while they are in its team', async () => {
  const { w, id, does, signIn, second, move } = await open()
  const [admin, member] = [signIn('admin'), signIn('member')]
  const { name, phone } = member.w.user
  const link = () => admin.ask(deviceApi.keycreate, { sn: door, isAudit: true, endtime: '2027-12-22 08:00:00' })
  // Gives 1 or 0 for the door, or undefined if the answer has no data.
  const opens = (key?: string) => member.answer(accessApplyApi.lcdopenpre, { sn: door, key }).data?.isOpen
  expect(opens(link())).toBe(1)
  // Made before the move but not opened until after it.
  const unused = link()
  // The link came from the admin, so its sender is changed to make it the member's.
  does(() => w.put('SharedKey', w.all('SharedKey').at(-1)!.id, { sentBy: member.w.member!.id }))
  expect(move(id('company.main'), w.team, second.team)).toBe('操作成功')
  expect([opens(), opens(unused)]).toEqual([0, undefined])
  // Leaving the former team must not give access to the door in the new one.
  does(() => endMembership(w.root, w.team, w.need('EnterpriseEmp', member.w.member!.id)))
  expect(opens()).toBe(0)
  const joins = (as: string) =>
    does(() => joinTeam(w.root, w.root.by('User', 'phone', phone)[0]!, second.team, { name: as }))
  // somebody else with the same number waits for a code
  const other = joins('新小王')
  // The number alone isn't enough: under another name the new record gets no account, and the door
  // stays closed.
  expect([other.fkUserId, opens()]).toEqual([undefined, 0])
  // The record with the other name has to go before the same number joins again, this time under
  // the known name.
  does(() => endMembership(w.root, second.team, other))
  joins(name)
  expect(opens()).toBe(1)
})

test('colleagues keep their records when a company moves and comes back, and can be paid for the time before', async () => {
  const { w, id, does, signIn, second, move } = await open()
  const [company, month] = [id('company.main'), { yearMonthVal: '2026-11', fkCompanyId: id('company.main') }]
  // Lists which members the records name, with the id of each record first. Equal lists before and
  // after mean that no reference was lost or turned to somebody else.
  const refers = () =>
    ['RentAgreement', 'RentContract', 'RentWageBillEmp', 'Payment'].flatMap((kind) =>
      w.all(kind).map(({ id, fkDefEmpId, levels, objPersonId }) => [id, fkDefEmpId, levels, objPersonId]),
    )
  // Leaves out the phone number, which the test changes on purpose further down.
  const staff = () => w.all('EnterpriseEmp').map(({ name, status, accountNo }) => [name, status, accountNo])
  const { phone, name } = signIn('member').w.user
  // Joining on the last day of November is enough to belong to that month's wage list.
  const position = { fkCompanyId: company, accountNo: '6222', joinDate: '2026-11-30' }
  does(() => {
    w.put('EnterpriseEmp', w.by('EnterpriseEmp', 'mobile', phone)[0]!.id, position)
    const joined = { status: 1, roleIds: [], ...position }
    w.add('EnterpriseEmp', { name: '程一', mobile: '13600000000', ...joined }) // not paid yet
    const { id: fkRentPeopleId } = w.add('EnterpriseEmp', { name: '周岚', mobile: '13600000001', ...joined })
    // Makes the third person a shareholder, so that the bank account has a reason to move along
    // although no wages are due.
    w.add('Shareholding', { companyId: company, rows: [{ fkRentPeopleId, ratio: 100 }] })
  })
  // Taken after the setup and before the first move, as the state to which the way back must lead.
  const before = [refers().sort(), staff()]
  const admin = signIn('admin')
  // Counts by name, so 1 means that the member is neither missing from the list nor in it twice.
  const paidInNovember = () =>
    admin.ask(leaseBaseApi.getListEmpByYearMonth, month).filter((one: Doc) => one.name === name).length

  move(company, w.team, second.team)
  admin.ask(mobileApi.changeEnterprise, { id: second.team })
  const moved = [phone, '13600000000', '13600000001'].flatMap((mobile) => second.by('EnterpriseEmp', 'mobile', mobile))
  // All three arrive as former members with status 0. The bank account comes along for the member
  // and the shareholder, but not for the one who hasn't been paid.
  expect(moved.map(({ status, accountNo }) => [status, accountNo])).toEqual([
    [0, '6222'],
    [0, undefined],
    [0, '6222'],
  ])
  expect(paidInNovember()).toBe(1)
  // The member joins under the same name and number, which must not add a second entry to
  // November's list.
  does(() => joinTeam(w.root, w.root.by('User', 'phone', phone)[0]!, second.team, { name }))
  expect(paidInNovember()).toBe(1)
  admin.ask(mobileApi.changeEnterprise, { id: w.team })
  const { id: hers } = w.by('EnterpriseEmp', 'mobile', phone)[0]!
  // Gives the member another number in the former team, so that the way back can't rely on equal
  // numbers.
  admin.ask(mobileApi.editEmpAccount, { id: hers, name, mobile: '13600000002' })
  move(company, second.team, w.team)
  // References are sorted, as the moves may change their order. The staff list isn't, so its order
  // and length must match too, and a duplicate person would fail here.
  expect([refers().sort(), staff()]).toEqual(before)
})

test('a company moves only after rooms and unpaid sheets that it shares with another one were put right', async () => {
  const { w, id, does, signIn, second, move } = await open()
  const [company, other] = [id('company.main'), id('company.second')]
  const tries = () => move(company, w.team, second.team)
  // Needs a room of the moving company that is tied to an owner's room, since a room without
  // shares couldn't cause the first refusal.
  const room = w.all('RentHousing').find((one) => one.fkCompanyId === company && sharesOf(one).length)!
  const [owned] = sharesOf(room)
  // A held payment on a sheet stands for one that isn't paid yet.
  const line = w.by('Payment', 'stage', 'held').find(({ sheetId }) => sheetId)!
  const sheet = w.need('RentCollect', line.sheetId)

  // Moves just this room to the other company. The owner's room stays behind, so the two now
  // differ.
  does(() => w.put('RentHousing', room.id, { fkCompanyId: other }))
  expect(tries()).toContain(`房源${shortName(w, room)}与其业主房源`)
  const transfer = { ids: [room.id], fromFkCompanyId: other, toFkCompanyId: company, adjustPic: 'a.png' }
  // Puts the rooms right through the admin's own request and not in the store, which shows that
  // the advice in the refusal can be followed.
  expect(signIn('admin').answer(mobileApi.saveBatchAdjustHouse, transfer).msg).toBe('操作成功')
  // Switches the sheet to whichever of the two companies it doesn't have, while the bill on its
  // line keeps its own.
  does(() => w.put('RentCollect', sheet.id, { fkCompanyId: sheet.fkCompanyId === company ? other : company }))
  expect(tries()).toContain(`汇总单“${sheet.name}”中有其他公司的账单`)
  // With the sheet's company restored and the rooms together again, nothing is shared any more and
  // the move succeeds.
  does(() => w.put('RentCollect', sheet.id, { fkCompanyId: sheet.fkCompanyId }))
  expect(tries()).toBe('操作成功')
  // The owner's room must have come along, though the company was moved and the room not named.
  expect(second.get('RentHousing', owned!.ownerHousingId)).toBeTruthy()
})
