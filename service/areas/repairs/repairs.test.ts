// @vitest-environment node
import { expect, test } from 'vitest'
import { appApi } from '../../../src/api/appApi'
import { leaseApi } from '../../../src/api/leaseApi'
import { mobileApi } from '../../../src/api/mobileApi'
import { openService } from '../../../tests/service'

test('a repair report passes each state once, and repair records do not count in its queue or totals', async () => {
  const { answer, ask, id } = await openService()
  const fkHousingId = id('room.let')
  const figures = () => ask(appApi.getRentRepairReportNum)
  // The figures are compared with these at the end, so the test doesn't depend on what the service
  // holds at the start.
  const before = figures()
  const { msg, data } = answer(appApi.addRepair, { fkHousingId, faultDescription: '漏水' })
  expect(msg).toBe('报修成功')
  const reqId = data.id
  const inTab = (status: number | string) =>
    ask(appApi.getRentRepairReport, { status }).some((report: { id: string }) => report.id === reqId)
  // The text '1' is the status by which repair records are listed below; a new report must not
  // appear there either.
  expect([inTab(0), inTab(1), inTab(2), inTab('1')]).toEqual([true, false, false, false])
  // A report can't be closed before somebody was assigned to it.
  expect(answer(appApi.updateRentRepairReportTozero, { reqId }).code).toBe(500)
  ask(appApi.updateRentRepairReportToMai, { reqId, miName: '葛师傅' })
  expect(inTab(1)).toBe(true)
  ask(appApi.updateRentRepairReportTozero, { reqId, money: '80.5' })
  // Closing twice is refused, or the 80.5 could be counted twice.
  expect(answer(appApi.updateRentRepairReportTozero, { reqId, money: '80.5' }).code).toBe(500)
  expect(inTab(2)).toBe(true)

  const lines = [
    { id: '1', name: '水电', money: '100' },
    { id: '2', name: '门锁', money: '' },
  ]
  // The `moneyTotal` sent is wrong on purpose: the service must add up the lines, where a blank
  // amount counts as nothing, and so arrive at 100.
  const record = ask(appApi.addRentRepairReport, { fkHousingId, rentWarrantyCategoryList: lines, moneyTotal: 7 })
  const shown = ask(appApi.getRentRepairReport, { status: '1', homeId: fkHousingId })
  expect(shown).toMatchObject([{ id: record.id, moneyTotal: 100, warrantyCategoryName: '水电、门锁' }])
  // Only the report counts: one more processed and 80.5 more money, not two and 180.5.
  expect(figures()).toEqual({ ...before, processed: before.processed + 1, money: before.money + 80.5 })
})

test('a repair can be closed by the person sent to do it, but not by others without the function', async () => {
  const { ask, id, signIn, does, w } = await openService()
  const member = signIn('member')
  // Without roles, the member can be allowed to close a repair only because it was assigned to
  // them.
  does(() => w.put('EnterpriseEmp', member.w.member!.id, { roleIds: [] }))
  const finish = (miPhone: string) => {
    const { id: reqId } = ask(appApi.addRepair, { fkHousingId: id('room.let'), faultDescription: '漏水' })
    // The name is the same in both cases, so it's the phone number that decides.
    ask(appApi.updateRentRepairReportToMai, { reqId, miName: '周敏', miPhone })
    return member.answer(appApi.updateRentRepairReportTozero, { reqId, money: '80' }).msg
  }
  expect(finish('13700001111')).toBe('您没有操作权限')
  expect(finish(member.w.member!.mobile)).toBe('操作成功')
})

test.each(['is removed', 'leaves'])('the repair of a member who %s can be given to somebody else', async (how) => {
  const { ask, id, signIn, w } = await openService()
  const member = signIn('member')
  const { id: reqId } = ask(appApi.addRepair, { fkHousingId: id('room.let'), faultDescription: '漏水' })
  const state = () => ask(appApi.getRentRepairReportDetails, { id: reqId })
  const send = (miName: string, miPhone: string) => ask(appApi.updateRentRepairReportToMai, { reqId, miName, miPhone })
  ask(mobileApi.addEmpAccount, { name: '葛师傅', mobile: '13700137099' })
  const [repairer] = w.by('EnterpriseEmp', 'mobile', '13700137099')
  // Taken before the assignment, since the departure must bring the report back to exactly this
  // state.
  const before = state()
  if (how === 'is removed') {
    send('葛师傅', repairer!.mobile)
    ask(mobileApi.unbindEmp, { id: repairer!.id })
  } else {
    send('周敏', member.w.member!.mobile)
    // The first call returns an id, which the second passes back as `confirmRemove` to confirm
    // leaving.
    const leave = (confirmRemove = '') => member.ask(mobileApi.contactCancel, { id: w.team, confirmRemove }).retId
    leave(leave())
  }
  // The revision is blanked on both sides, because the report was written in between and only its
  // other fields must match.
  expect({ ...state(), revision: '' }).toEqual({ ...before, revision: '' })
  const told = () => w.by('Message', 'fkBillId', reqId).filter(({ toId }) => toId === w.member!.id)
  expect(told()).toMatchObject([{ message: expect.stringMatching(/：漏水（维修人员已离职，请重新安排）$/) }])
  send('赵启航', '13700137003')
  // Assigning somebody else also removes the message that asked for it.
  expect(told()).toEqual([])
})

test('a repair that is assigned by name alone is for the only member with that name', async () => {
  const { ask, does, id, w } = await openService()
  const assign = (miName: string) => {
    const { id: reqId } = ask(appApi.addRepair, { fkHousingId: id('room.let'), faultDescription: '漏水' })
    ask(appApi.updateRentRepairReportToMai, { reqId, miName })
    // A message with another header gives `false`, so the expected lists also prove that no other
    // message about the repair was sent.
    const told = w.by('Message', 'fkBillId', reqId).map(({ header, toId }) => header === '维修安排' && toId)
    return [w.need('RentRepairReport', reqId).maintenancePhone, ...told]
  }
  const repairer = w.by('EnterpriseEmp', 'name', '孙悦')[0]!
  // A namesake with status 0 must not make the name ambiguous.
  does(() => w.add('EnterpriseEmp', { name: '孙悦', mobile: '13700137098', status: 0, roleIds: [] }))
  // The trailing space is ignored in the comparison.
  expect(assign('孙悦 ')).toEqual([repairer.mobile, repairer.id])
  // Part of a name matches nobody: the phone stays empty and no message is sent.
  expect(assign('孙')).toEqual([''])
  ask(mobileApi.addEmpAccount, { name: '孙悦', mobile: '13700137099' })
  // Now two active members share the name, so neither is chosen.
  expect(assign('孙悦')).toEqual([''])
})

test('new repair registrations are told to those who handle repairs, and a refusal to the submitter', async () => {
  const { ask, signIn, w } = await openService()
  const member = signIn('member')
  const told = (to: string | undefined) => w.by('Message', 'toId', to).map(({ header }) => header)
  const said = { houseNames: '东城1201', content: '漏水', followStyle: 1 }
  ask(leaseApi.addFollow, said)
  expect(told(member.w.member!.id)).toContain('新的报修登记')
  // This time the member is the submitter, so the refusal must reach them and not the user who
  // refuses.
  const { id } = member.ask(leaseApi.addFollow, said)
  ask(leaseApi.updateFollow, { id, status: 4 })
  expect(told(member.w.member!.id)).toContain('报修登记未通过')
})
