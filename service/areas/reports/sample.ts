/*
 * Adds a set of income and expense flows that belong to no contract, by calling API operations
 * instead of writing the records directly. Each entry is dated back from today, entered as a bill,
 * audited, and then received or paid, in that order. The sample moves to the day of each entry
 * before its calls and returns to today at the end. The entries are listed from oldest to newest,
 * so that the days run forward.
 */
import { appApi } from '../../../src/api/appApi'
import { leaseBaseApi } from '../../../src/api/leaseBaseApi'
import { addDays } from '../../../src/records/term'
import type { Sample } from '../../kernel/sample'

export const after = ['billing', 'expenses']

/** Flows outside contracts: deposits for decorations, and some of the last days, with which the daily report opens. */
const otherFlows = [
  { before: 96, type: 1, subject: '装修押金', amount: 5000, memo: '隔断与吊顶施工', room: 4 },
  { before: 71, type: 1, subject: '装修押金', amount: 8000, memo: '办公区重新装修', room: 9 },
  { before: 45, type: 1, subject: '装修押金', amount: 3000, memo: '更换地板', room: 14 },
  { before: 33, type: 2, subject: '装修押金', amount: 5000, memo: '施工验收合格，退还押金', room: 4 },
  { before: 12, type: 2, subject: '装修押金', amount: 7200, memo: '扣除电梯厅墙面修补800元后退还', room: 9 },
  { before: 5, type: 1, subject: '停车费', amount: 600, memo: '地面车位' },
  { before: 5, type: 2, subject: '办公用品', amount: 189.9, memo: '门禁卡20张' },
  { before: 2, type: 1, subject: '会议室出租', amount: 1500, memo: '周末半天' },
] as const

export function fill(sample: Sample) {
  const { today, world } = sample
  const company = world.need('RentCompany', sample.id('company.main'))
  const { id: fkProjectId, name: fkProjectName } = world.need('RentProject', sample.id('project.main'))
  const [person] = world.all('RentPeople')
  // The `room` numbers of the flows are positions in this list, so 14 needs at least fifteen rooms
  // with this status in the main company. With fewer, `room` is undefined and the line simply
  // names no room or project.
  const rooms = world.by('RentHousing', 'agreementStatus', 1).filter(({ fkCompanyId }) => fkCompanyId === company.id)
  for (const type of [1, 2]) {
    // The first item returned for the type becomes the parent. The deposit subject is added under
    // both types with the same name, which is why the lookup below compares the type as well.
    const [{ id: parentId, name: parentName }] = sample.call(appApi.getRentFeeItemInfo, { type })
    sample.call(appApi.addRentFeeItem, { type, level: '2', parentId, parentName, name: '装修押金' })
  }
  for (const { before, type, subject, amount, memo, ...at } of otherFlows) {
    const billDate = addDays(today, -before)
    const { id: fkFeeItemId } = world.by('RentFeeItem', 'name', subject).find((item) => item.type === type)!
    const room = 'room' in at ? rooms[at.room] : undefined
    const line = {
      billDate,
      fkFeeItemId,
      fkFeeItemName: subject,
      applyAmount: amount,
      billMemo: memo,
      billActive: memo,
      fkHousingId: room?.id ?? '',
      fkHousingName: room?.houseNo ?? '',
      objPersonType: 10,
      objPersonId: person!.id,
      objPersonName: person!.name,
    }
    const project = room && { fkProjectId, fkProjectName }
    const about = { ...project, billDate, fkCompanyId: company.id, fkCompanyName: company.name, feeFormList: [line] }
    sample.at(billDate)
    sample.call(leaseBaseApi.addRentOtherBillNew, { ...about, type, status: 2 })
    // Takes the last bill in the world as the one just entered, so nothing may add another bill
    // between these two lines.
    const ids = [world.all('RentOtherBill').at(-1)!.id]
    sample.call(leaseBaseApi.auditRentOtherBill, { ids, status: 3 })
    const moved = { ids, status: 3, cashDate: billDate, fkAccountId: sample.id('account.main') }
    sample.call(type === 1 ? leaseBaseApi.receiveRentOtherFlow : leaseBaseApi.payRentOtherFlow, moved)
  }
  sample.at(today)
}
