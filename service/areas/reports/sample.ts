import { leaseBaseApi } from '../../../src/api/leaseBaseApi'
import { addDays } from '../../../src/records/term'
import type { Sample } from '../../kernel/sample'

export const after = ['billing', 'expenses']

/** Money outside contracts of the last days, which the daily report opens with. */
const others = [
  { before: 5, type: 1, subject: '停车费', amount: 600, memo: '地面车位' },
  { before: 5, type: 2, subject: '办公用品', amount: 189.9, memo: '门禁卡20张' },
  { before: 2, type: 1, subject: '会议室出租', amount: 1500, memo: '周末半天' },
] as const

export function fill(sample: Sample) {
  const { today, world } = sample
  const company = world.need('RentCompany', sample.id('company.main'))
  const [person] = world.all('RentPeople')
  for (const { before, type, subject, amount, memo } of others) {
    const billDate = addDays(today, -before)
    const { id: fkFeeItemId } = world.all('RentFeeItem').find(({ name }) => name === subject)!
    const line = {
      ...{ billDate, fkFeeItemId, fkFeeItemName: subject, applyAmount: amount, billMemo: memo, billActive: memo },
      ...{ objPersonType: 10, objPersonId: person!.id, objPersonName: person!.name },
    }
    const about = { billDate, fkCompanyId: company.id, fkCompanyName: company.name, feeFormList: [line] }
    sample.at(billDate)
    sample.call(leaseBaseApi.addRentOtherBillNew, { ...about, type, status: 2 })
    const ids = [world.all('RentOtherBill').at(-1)!.id]
    sample.call(leaseBaseApi.auditRentOtherBill, { ids, status: 3 })
    const moved = { ids, status: 3, cashDate: billDate, fkAccountId: sample.id('account.main') }
    sample.call(type === 1 ? leaseBaseApi.receiveRentOtherFlow : leaseBaseApi.payRentOtherFlow, moved)
  }
  sample.at(today)
}
