/*
 * Fills a sample with payroll and dividend records by sending the app's own API calls through
 * `sample.call`. `fill` sets the wage standards first, because the sheets take their fee items
 * from the API, then walks the months from oldest to newest and has `fillSheet` carry each sheet
 * to its stage. Dividends come last. The steps share the date set by `sample.at`, so a step that
 * depends on the date sets it first. The companies, accounts and people looked up with `sample.id`
 * must already exist.
 */
import dayjs from 'dayjs'
import { appApi } from '../../../src/api/appApi'
import { leaseApi } from '../../../src/api/leaseApi'
import { leaseBaseApi } from '../../../src/api/leaseBaseApi'
import { newfunctionApi } from '../../../src/api/newfunctionApi'
import { workOvertimeApi } from '../../../src/api/workOvertimeApi'
import type { HolderRatio } from '../../../src/records/dividend'
import { addDays, monthEnd } from '../../../src/records/term'
import type { RentWageBill, WageFeeItem, WageItemStandard } from '../../../src/records/wage'
import { inUse } from '../../kernel/kind'
import type { Sample } from '../../kernel/sample'
import type { Doc } from '../../kernel/store'
import { payRequests } from '../../model/sampleRequests'

export const after = ['base', 'office']

/**
 * Keyed by `empTag`, then by fee item name. The names must match the listed items exactly, since
 * an item not found here gets 0.
 */
const standards: Record<1 | 2, Record<string, number>> = {
  1: { 基本工资: 6800, 岗位津贴: 800, 生活补助: 300, 全勤奖: 200, 公司社保: 1836, 公司公积金: 476, 个人社保: 714, 个人公积金: 476, 个税: 42.3 }, // prettier-ignore
  2: { 基本工资: 4200, 岗位津贴: 300, 生活补助: 300, 全勤奖: 200, 端口补助: 350, 公司社保: 1350, 公司公积金: 294, 个人社保: 441, 个人公积金: 294, 业绩提成: 2600 }, // prettier-ignore
}
const decision = (status: 3 | 4, ids: string[], memo = '') => ({ status, memo, ids })

type SampleStage = 'entered' | 'confirmed' | 'submitted' | 'agreed' | 'rejected' | 'paid' | 'done'

/** The stages of each company's last sheets, newest first. The second company is late with its last two. */
const stages: Record<string, (SampleStage | undefined)[]> = {
  'company.main': ['entered', 'submitted', 'paid', ...Array<SampleStage>(18).fill('done')],
  'company.second': [undefined, undefined, 'confirmed', 'agreed', 'rejected', 'done', 'done'],
}

export function fill(sample: Sample) {
  const { today, world } = sample
  // Earlier than any sheet: with today in January 2025 the oldest month is May 2023, and this
  // gives 2023-03-05.
  sample.at(`${Number(today.slice(0, 4)) - 2}-03-05`)
  const added = {
    name: '业绩提成',
    type: 2,
    parentId: '1405441409755575908',
    parentName: '销售人员工资',
    staticsType: 1,
  }
  // Must precede the loop, which can only set a default of 2600 on this item once the API lists
  // it.
  sample.call(newfunctionApi.addfeeWage, added)
  for (const empTag of [1, 2] as const) {
    const lists = sample.call<Record<string, WageItemStandard[]>>(workOvertimeApi.itemStardListNew, { empTag })
    const items = Object.values(lists).flat()
    const typed = items.map((item) => ({ ...item, defaultVal: standards[empTag][item.name!] ?? 0 }))
    sample.call(workOvertimeApi.editItemStard, typed)
  }

  const staff = world.all('EnterpriseEmp').filter(inUse)
  const [main, second] = [sample.id('company.main'), sample.id('company.second')]
  // Staff without a company count towards the main one.
  const people = {
    'company.main': staff.filter(({ fkCompanyId }) => !fkCompanyId || fkCompanyId === main).slice(0, 6),
    'company.second': staff.filter(({ fkCompanyId }) => fkCompanyId === second).slice(0, 3),
  }
  // `ago` is also the index into `stages`, so 20 matches the last of the main company's 21
  // entries. The second company has seven, and beyond them the lookup gives undefined and no sheet
  // is made.
  for (let ago = 20; ago >= 0; ago--) {
    const month = dayjs(today).startOf('month').subtract(ago, 'month')
    for (const [company, staff] of Object.entries(people)) {
      const there = staff.filter(({ joinDate }) => joinDate <= monthEnd(month))
      const stage = stages[company]![ago]
      if (there.length && stage) fillSheet(sample, today, company, month, there, stage)
    }
  }
  sample.at(today)
  fillDividends(sample, [main, second])
}

/** Creates the sheet of a month up to a stage, at the month's end or today. */
function fillSheet(
  sample: Sample,
  today: string,
  company: string,
  month: dayjs.Dayjs,
  people: Doc[],
  stage: SampleStage,
) {
  const end = monthEnd(month)
  // Set again for every sheet, because paying the previous one may have moved the date into the
  // following month.
  sample.at(end < today ? end : today)
  const sheetOf = { fkCompanyId: sample.id(company), yearMonthVal: month.format('YYYY-MM') }
  for (const [index, { id: objPersonId, empTag: kind }] of people.entries()) {
    const empTag = kind === 2 ? 2 : 1
    const items = sample.call<Record<string, WageFeeItem[]>>(leaseBaseApi.getObjRentFeeItemByWage, { empTag })
    // `month()` counts from 0, so for index 1 in March 2025 this is 400 * 2 + 50 * 2 = 900.
    const raise = 400 * ((index + month.year()) % 4) + 50 * month.month() // some earn more, and all of them with time
    const empFeeFormList = Object.values(items)
      .flat()
      .map((item) => (item.fkFeeItemName === '基本工资' ? { ...item, amount: Number(item.amount) + raise } : item))
    sample.call(leaseBaseApi.addRentWageBillEmp, { ...sheetOf, objPersonId, empTag, empFeeFormList })
  }
  const read = () => sample.call<RentWageBill>(leaseBaseApi.getDetailRentWageBillByYearMonth, sheetOf)
  const { id = '', empList } = read()
  sample.mark(`wages.${company.split('.')[1]}.${stage}`, id)
  // An entered sheet gets just its first line confirmed; later stages need them all.
  for (const line of stage === 'entered' ? empList.slice(0, 1) : empList)
    sample.call(newfunctionApi.editWageSureTag, { id: line.id })
  // Stages build on each other: each return leaves the sheet where its stage ends.
  if (stage === 'entered' || stage === 'confirmed') return
  sample.call(leaseBaseApi.saveRentWageBill, { id, status: 2 })
  if (stage === 'submitted') return
  const refused = stage === 'rejected'
  sample.call(leaseBaseApi.auditRentWageBill, decision(refused ? 4 : 3, [id], refused ? '请核对全勤奖' : ''))
  if (refused || stage === 'agreed') return
  // Paid stages start two months back, so the 10th of the next month is already past.
  const cashDate = month.add(1, 'month').date(10).format('YYYY-MM-DD')
  sample.at(cashDate)
  const account = { fkAccountId: sample.id(company.replace('company', 'account')), picPaths: '' }
  sample.call(leaseBaseApi.payRentWageFlow, { ...decision(3, [id]), ...account, cashDate })
  // Takes the ids of the sheet's lines, whereas the audit and payment take the sheet's id.
  if (stage === 'done') sample.call(leaseBaseApi.reviewRentWageFlow, decision(3, empList.map((line) => line.id!))) // prettier-ignore
}

/**
 * Oldest first, with tax at a fifth of the amount, as in 12000 of 60000.
 */
const dividends: [amount: number, tax: number, daysAgo: number, memo: string][] = [
  [60000, 12000, 190, '上半年项目分红'],
  [35000, 7000, 75, ''],
  [88000.5, 17600.1, 12, '三季度滨江公寓项目收益，按股东会决议分配'],
]

/** A second version of the shares, and some dividends. */
function fillDividends(sample: Sample, [main, second]: [string, string]) {
  const company = { companyId: main, companyName: '' }
  // The ratios add up to 100.
  const holders = [
    { peopleId: sample.id('person.holder'), ratio: '55', accountMemo: '招商银行', accountName: '郭立诚', account: '6214830287654321' }, // prettier-ignore
    { peopleId: sample.id('person.partner'), ratio: '33.5', accountMemo: '中国工商银行' },
    { peopleId: sample.id('staff.finance'), ratio: '11.5' },
  ]
  sample.call(appApi.addHolder, holders.map((row) => ({ ...row, ...company }))) // prettier-ignore
  sample.call(appApi.addHolder, [{ peopleId: sample.id('person.holder'), ratio: '100', companyId: second }])
  const { today, world } = sample
  for (const [totalAmount, rateAmount, daysAgo, memo] of dividends) {
    const financeTime = addDays(today, -daysAgo)
    sample.at(financeTime)
    const held = sample.call<HolderRatio[]>(appApi.getHolderList, company)
    const investRollFormList = held.map((row) => ({ ...row, name: row.fkPeopleName }))
    const { id } = sample.call(leaseApi.addInvest, {
      type: '1',
      houseFlag: 0,
      objPersonName: '',
      amount: 0,
      totalAmount,
      rateAmount,
      financeTime,
      memo,
      fkCompanyId: main,
      companyId: main,
      fkAccountId: sample.id('account.main'),
      picPaths: '',
      investRollFormList,
    })
    // The dividend's bills are found through its id, as the payment needs their ids.
    const parts = world.by('RentOtherBill', 'dividendId', id).map((part) => part.id)
    // Pays the dividends from 190 and 75 days ago and leaves the one from 12 days ago unpaid.
    if (daysAgo > 30) payRequests(sample, parts, financeTime)
  }
  // Leaves the date at today rather than at the last dividend's.
  sample.at(today)
}
