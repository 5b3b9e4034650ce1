/*
 * Follows one application for subletting through submission, rejection, correction and approval,
 * then a second one that a change of the room overtakes. The steps build on each other within a
 * single service, so their order matters.
 */
import { expect, test } from 'vitest'
import { leaseBaseApi } from '@/api/leaseBaseApi'
import { openService } from '../../../tests/service'
import { shortName } from '../../model/rooms'

test('a room is sublet once its application is approved, unless its status has changed since', async () => {
  const { id, ask, answer, w } = await openService()
  const fkHousingId = id('room.let')
  const state = () => w.need('RentHousing', fkHousingId).agreementStatus
  // Status 2 submits the application at once. Type 3 asks for subletting, 4 for not renewing.
  const apply = (applyAgreementStatus: number, room = fkHousingId) =>
    answer(leaseBaseApi.addRentHousingBill, { fkHousingId: room, applyAgreementStatus, status: 2 }).msg
  // The approver's queue, from which `decide` takes the first entry; '3' approves and '4' rejects.
  const waiting = () => ask(leaseBaseApi.getPageListRentHousingBill, { status: 1, queryType: 20 })
  const decide = (status: string) =>
    answer(leaseBaseApi.auditRentHousingBill, { status, memo: '请补充说明', ids: [waiting()[0].id] }).msg

  expect(apply(3, id('room.vacant'))).toBe('该房源当前状态不能申请转租')
  // The second is refused although it asks for something else, since a room can have one pending
  // application at a time.
  expect([apply(3), apply(4)]).toEqual(['操作成功', '该房源已有待审核的申请，可撤回后修改'])
  const reqId = waiting()[0].id
  decide('4')
  const rejected = ask(leaseBaseApi.getDetailRentHousingBill, { reqId })
  expect([rejected.statusDesc, rejected.finalMemo, state()]).toEqual(['驳回', '请补充说明', 1])

  // A rejected application may be edited, and status 2 submits it again under the same id.
  expect(answer(leaseBaseApi.editRentHousingBill, { ...rejected, status: 2 }).code).toBe(200)
  expect([decide('3'), state()]).toEqual(['操作成功', 3])
  const handled = `${shortName(w, w.need('RentHousing', fkHousingId))}的房源转租申请已被处理，请核对后重试`
  expect(answer(leaseBaseApi.auditRentHousingBill, { status: '3', ids: [reqId] }).msg).toBe(handled)
  expect(answer(leaseBaseApi.editRentHousingBill, { ...rejected, status: 2 }).msg).toBe('该申请已提交，请先撤回')

  // meanwhile the tenant has left
  expect(apply(4)).toBe('操作成功')
  // Written straight to the store, so the pending application isn't touched and only the check at
  // approval can notice.
  w.put('RentHousing', fkHousingId, { agreementStatus: 0 })
  expect(decide('3')).toBe(`${rejected.fkHousingName}的状态已变化，只能驳回`)
})
