import { leaseBaseApi } from '../../../src/api/leaseBaseApi'
import { addDays } from '../../../src/records/term'
import type { Sample } from '../../kernel/sample'

export const after = ['base', 'contracts']

type Line = [type: 1 | 2, subject: string, amount: number, memo: string]

/** What the houses cost and bring besides their contracts. */
const lines: Line[] = [
  [2, '日常维修', 680, '卫生间漏水，更换角阀'],
  [2, '办公用品', 236.5, '打印纸、文件夹'],
  [2, '渠道佣金', 4900, '一个月租金的一半'],
  [1, '广告位出租', 8800, '电梯广告四季度'],
  [1, '会议室出租', 1200, ''],
  [2, '差旅交通', 412.8, '带看交通'],
  [1, '停车费', 600, '12月地面车位'],
]

export function fill(sample: Sample) {
  const { today, world } = sample
  const companies = ['company.main', 'company.second'].map((name) => world.need('RentCompany', sample.id(name)))
  const people = world.all('RentPeople')
  const rooms = world.by('RentHousing', 'agreementStatus', 1)
  const subject = (name: string) => world.all('RentFeeItem').find((item) => item.name === name)!

  function add([type, name, applyAmount, billMemo]: Line, at: number, status: 1 | 2) {
    const company = companies[at % 2]!
    const person = people[(at * 7) % people.length]!
    const room = at % 3 ? undefined : rooms[at]
    const billDate = addDays(today, -at)
    sample.at(billDate)
    sample.call(leaseBaseApi.addRentOtherBillNew, {
      type,
      status,
      billType: 1,
      billTypeName: '其他账单',
      billDate,
      fkCompanyId: company.id,
      fkCompanyName: company.name,
      feeFormList: [
        {
          fkHousingId: room?.id ?? '',
          fkHousingName: room?.houseNo ?? '',
          objPersonType: 10,
          objPersonId: person.id,
          objPersonName: person.name,
          fkFeeItemId: subject(name).id,
          fkFeeItemName: name,
          applyAmount,
          otherAmount: 0,
          realAmount: applyAmount,
          billMemo,
        },
      ],
    })
    return world.all('RentOtherBill').at(-1)!
  }
  const audit = (id: string, status: 3 | 4, memo = '') =>
    sample.call(leaseBaseApi.auditRentOtherBill, { status, memo, ids: [id] })

  /** paid, or to be paid: some wait at each desk */
  for (let at = 40; at > 0; at--) {
    const { id, type, billDate, fkCompanyId } = add(lines[at % lines.length]!, at, at % 13 ? 2 : 1)
    if (at % 13 === 0 || at <= 6) continue
    if (at % 11 === 0) audit(id, 4, '请补充发票')
    else audit(id, 3)
    if (at % 11 === 0 || at <= 14) continue
    const fkAccountId = sample.id(fkCompanyId === companies[0]!.id ? 'account.main' : 'account.second')
    const booking = { status: 3, memo: '', cashDate: billDate, fkAccountId, picPaths: '' }
    sample.call(type === 1 ? leaseBaseApi.receiveRentOtherFlow : leaseBaseApi.payRentOtherFlow, {
      ...booking,
      ids: [id],
    })
    if (at > 20) sample.call(leaseBaseApi.reviewRentOtherFlow, { status: 3, memo: '', ids: [id] })
  }
  sample.at(today)
}
