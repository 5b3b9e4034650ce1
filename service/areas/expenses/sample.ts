/*
 * Fills the sample world with other bills and decoration bills of the last forty days, through the
 * same requests that the forms send. A bill's age in days, at, decides its subject, company,
 * person and how far it gets: old ones are paid and reviewed, newer ones wait, and a few stay
 * drafts or are refused. Both loops go from the oldest day to the newest, and each step picks up
 * the bill just entered as the last of its kind. Approval levels are set for a while in between
 * and at the end, so that some documents carry several.
 */
import { leaseBaseApi } from '../../../src/api/leaseBaseApi'
import { addDays } from '../../../src/records/term'
import { sampleLogins, type Sample } from '../../kernel/sample'
import type { Doc } from '../../kernel/store'
import { processes, type Level, type Process } from '../../model/approvals'

/**
 * fill looks up companies, people, rooms, fee items, accounts and a project without creating them,
 * so they have to exist before it runs.
 */
export const after = ['base', 'contracts']

type Line = [subject: string, amount: number, memo: string, fee?: number]

/** Income (1) and costs (2) of the buildings outside contracts, then their decorations. */
const otherLines: Record<1 | 2, Line[]> = {
  1: [
    ['广告位出租', 8800, '电梯广告四季度'],
    ['会议室出租', 1200, '', 7.2],
    ['停车费', 600, '地面车位', 3.6],
  ],
  2: [
    ['日常维修', 680, '卫生间漏水，更换角阀'],
    ['办公用品', 236.5, '打印纸、文件夹'],
    ['渠道佣金', 4900, '一个月租金的一半'],
    ['差旅交通', 412.8, '带看交通'],
  ],
}
const decorationLines: Line[] = [
  ['拆除清运', 3200, '旧隔断拆除，垃圾外运'],
  ['强电', 5600, '线路改造，增加插座12个'],
  ['乳胶漆', 4350.5, '墙面修补后两遍乳胶漆'],
  ['隔断', 12800, '玻璃隔断，含门两扇'],
  ['家具家电', 7999, '空调两台，含安装'],
]

export function fill(sample: Sample) {
  const { today, world } = sample
  const companies = ['company.main', 'company.second'].map((name) => world.need('RentCompany', sample.id(name)))
  const people = world.all('RentPeople')
  const rooms = world.by('RentHousing', 'agreementStatus', 1)

  /** One bill of a day, as its form sends it. */
  function bill(at: number, [name, applyAmount, memo, otherAmount = 0]: Line, room?: Doc) {
    const company = companies[at % 2]!
    // Steps of seven spread neighbouring days over the people: with ten of them, days 1, 2 and 3
    // take indexes 7, 4 and 1.
    const person = people[(at * 7) % people.length]!
    // The first text of a line has to equal the name of a RentFeeItem, since without a match
    // reading subject.id below throws.
    const subject = world.all('RentFeeItem').find((item) => item.name === name)!
    const billDate = addDays(today, -at)
    sample.at(billDate)
    return {
      billDate,
      fkCompanyId: company.id,
      fkCompanyName: company.name,
      feeFormList: [
        {
          billDate,
          fkHousingId: room?.id ?? '',
          fkHousingName: room?.houseNo ?? '',
          objPersonType: 10,
          objPersonId: person.id,
          objPersonName: person.name,
          objPersonAccountType: 1,
          objPersonAccountMemo: '招商银行上海分行',
          objPersonAccountName: person.name,
          objPersonAccountNo: `62148312${String(10000000 + at * 7919)}`,
          fkFeeItemId: subject.id,
          fkFeeItemName: name,
          applyAmount,
          otherAmount,
          billMemo: memo,
          billActive: memo,
        },
      ],
    }
  }
  const voucher = ({ billDate, fkCompanyId }: Doc) => ({
    status: 3,
    memo: '',
    cashDate: billDate,
    fkAccountId: sample.id(fkCompanyId === companies[0]!.id ? 'account.main' : 'account.second'),
    picPaths: '',
  })
  const decision = (status: 3 | 4, ids: string[], memo = '') => ({ status, memo, ids })

  /** bills that are paid, or wait at each step */
  function other(at: number) {
    // Three days of seven give income and four give costs: 40 % 7 is 5, so day 40 is a cost, and
    // 40 % 4 picks the first cost line.
    const type = at % 7 < 3 ? 1 : 2
    const lines = otherLines[type]
    const form = bill(at, lines[at % lines.length]!, at % 3 ? undefined : rooms[at])
    const draft = at % 13 === 0 || at === 15
    sample.call(leaseBaseApi.addRentOtherBillNew, { ...form, type, status: draft ? 1 : 2 })
    // Apart from drafts, bills 3 to 6 stop here and wait for approval, 7 to 14 end up approved but
    // unpaid, 16 to 20 paid but unreviewed, and older ones reviewed. Bills 11, 22 and 33 are
    // refused on the way.
    if (draft || at <= 6) return
    const other = world.all('RentOtherBill').at(-1)!
    const rejected = at % 11 === 0
    sample.call(leaseBaseApi.auditRentOtherBill, decision(rejected ? 4 : 3, [other.id], rejected ? '请补充发票' : ''))
    if (rejected || at <= 14) return
    const book = type === 1 ? leaseBaseApi.receiveRentOtherFlow : leaseBaseApi.payRentOtherFlow
    sample.call(book, { ...voucher(other), ids: [other.id] })
    if (at > 20) sample.call(leaseBaseApi.reviewRentOtherFlow, decision(3, [other.id]))
  }
  for (let at = 40; at > 2; at--) other(at)
  const colleague = world.by('EnterpriseEmp', 'name', sampleLogins.member.name)[0]!
  const two: Level[] = [{ empIds: [world.member!.id] }, { empIds: [colleague.id] }]
  // Bills 2 and 1 are both income and stop after submission, so they stay waiting with two levels.
  withLevels(sample, [processes.otherIncome, processes.payment], two, () => [2, 1].forEach(other))

  const { id: fkProjectId, name: fkProjectName } = world.need('RentProject', sample.id('project.main'))
  // Since at is even here, each decoration falls to the first company and is paid from its
  // account.
  for (let at = 38; at > 0; at -= 2) {
    const project = at % 3 ? { fkProjectId, fkProjectName } : {}
    const form = {
      ...bill(at, decorationLines[at % decorationLines.length]!, at % 4 ? rooms[at + 3] : undefined),
      ...project,
    }
    const draft = at === 20
    sample.call(leaseBaseApi.addRentNovationBill, { ...form, novationDate: form.billDate, status: draft ? 1 : 2 })
    if (draft || at <= 6) continue
    const work = world.all('RentNovationBill').at(-1)!
    const rejected = at === 30
    // Approves half of the amount asked for: 26 % 5 picks the second line, so 2800 of 5600.
    const half = at === 26 ? { itemList: [{ billId: work.id, auditAmount: work.applyAmount / 2 }] } : {}
    sample.call(leaseBaseApi.auditRentNovationBill, { ...decision(rejected ? 4 : 3, [work.id]), ...half })
    if (rejected || at <= 12) continue
    sample.call(leaseBaseApi.payRentNovationFlow, { ...voucher(work), ids: [work.id] })
    if (at > 18) sample.call(leaseBaseApi.reviewRentNovationFlow, decision(3, [work.id]))
  }
  const approvedFirst = [anyone, { ...anyone, flowFlag: 1 as const }, anyone]
  withLevels(sample, [processes.moneyIn, processes.moneyOut], approvedFirst, () => {
    // Takes the third and second from the end and leaves the last one waiting: of ids a, b, c, d
    // it gives b and c.
    const latest = (kind: string) =>
      world
        .by(kind, 'status', 2)
        .filter(({ fkProcessLevel }) => fkProcessLevel === 1)
        .slice(-3, -1)
        .map(({ id }) => id)
    sample.call(leaseBaseApi.auditRentOtherBill, decision(3, latest('RentOtherBill')))
    sample.call(leaseBaseApi.auditRentNovationBill, decision(3, latest('RentNovationBill')))
  })
  // Each call of bill moved the sample to that bill's date, the last one two days back, so the day
  // has to be restored.
  sample.at(today)
}

const anyone: Level = { empIds: [] }

/** Runs something while processes have these levels, which its documents keep. */
function withLevels({ world }: Sample, some: Process[], levels: Level[], run: () => void) {
  // run has to finish before it returns, because the levels are emptied right after it; work left
  // in a promise would miss them.
  for (const { id: processId } of some) world.add('RentProcess', { processId, levels })
  run()
  for (const { id: processId } of some) world.add('RentProcess', { processId, levels: [] })
}
