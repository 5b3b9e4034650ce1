import type { Side, Terms } from '../../../../src/records/billPlan'
import type { ContractRoom } from '../../../../src/records/contract'
import { cycleName, hasFreeTime, hasIncrease } from '../../../../src/records/term'
import { decimal, showAmount, sum, type Amount } from '../../../../src/utils/money'
import { given } from '../../../kernel/kind'
import type { Doc } from '../../../kernel/store'
import type { World } from '../../../kernel/world'
import { billsOf } from '../../../model/contracts'
import { roomName } from '../../../model/rooms'
import { capitals } from './capitals'

/** A piece of a document, whatever its format. */
export type Block =
  | { kind: 'title' | 'heading' | 'party' | 'text'; text: string }
  /** the first row is the head; `widths` are shares of the page, `amounts` is the column that is aligned to the right */
  | { kind: 'table'; widths: number[]; amounts: number; rows: string[][] }
  /** two columns that stay together */
  | { kind: 'signatures'; rows: [left: string, right: string][] }

const title = (text: string): Block => ({ kind: 'title', text })
const heading = (text: string): Block => ({ kind: 'heading', text })
const text = (...lines: (string | false)[]): Block[] =>
  lines.filter((line) => line !== false).map((line) => ({ kind: 'text', text: line }))
const blank = '＿＿＿＿＿＿＿＿'
/** what a template leaves open is written by hand */
const figure = (amount: Amount) => (given(amount) ? showAmount(amount) : blank)
const money = (amount: Amount) => `人民币${figure(amount)}元（大写：${given(amount) ? capitals(amount) : blank}）`
const lines = (rows: string[][], columns: number) =>
  rows.length ? rows : Array.from({ length: 4 }, () => Array.from({ length: columns }, () => ''))

/** The written contract: its parties, rooms and terms, and what is to be paid when. Without terms it is a template. */
export function contractText(w: World, side: Side, contract: Doc & Terms): Block[] {
  const prefix = side === 'lease' ? 'fkTenant' : 'fkOwner'
  const company = party(contract, 'fkCompany', '统一社会信用代码', 'Code')
  const person = party(contract, prefix, contract[`${prefix}Idname`] || '证件号码', 'Idno')
  const [lessor, lessee] = side === 'lease' ? [company, person] : [person, company]
  const rooms: ContractRoom[] = contract.housingFormList
  // what came later is no part of what was signed
  const bills = billsOf(w, side, contract.id).filter(({ type }) => type !== 4 && type !== 7)

  return [
    title(side === 'lease' ? '房屋租赁合同' : '房屋委托租赁合同'),
    ...text(`合同编号：${contract.id || blank}`),
    ...lessor('甲方（出租方）'),
    ...lessee('乙方（承租方）'),
    ...text('甲乙双方本着自愿、平等的原则，就以下房屋的租赁事宜协商一致，订立本合同。'),

    heading('一、租赁房屋'),
    {
      kind: 'table',
      widths: [5, 2, 5],
      amounts: 1,
      rows: [
        ['房屋', '面积（㎡）', '坐落'],
        ...lines(
          rooms.map(({ fkHousingId, fkHousingName, fkHousingSize }) => {
            const room = w.get('RentHousing', fkHousingId)
            return [room ? roomName(w, room) : fkHousingName, String(fkHousingSize ?? ''), room?.address ?? '']
          }),
          3,
        ),
        ['合计', rooms.length ? String(sum(rooms.map((room) => room.fkHousingSize))) : '', ''],
      ],
    },

    heading('二、租赁期限'),
    ...text(`租赁期自${date(contract.begDate)}起，至${date(contract.endDate)}止。`, freeTime(side, contract)),

    heading('三、租金与押金'),
    ...text(rent(contract), increase(contract), `押金为${money(contract.deposit)}，不计利息。`),
    ...text('租赁期满，乙方结清费用并交还房屋后，甲方退还押金。'),

    heading('四、其他费用'),
    ...text(
      `物业管理费每平方米每月${figure(contract.propertyPrice)}元，垃圾处理费每月${figure(contract.garbagePrice)}元。`,
      !decimal(contract.otherAmount).eq(0) && `其他费用每月${showAmount(contract.otherAmount)}元。`,
      !decimal(contract.commAmount).eq(0) && `一次性费用${showAmount(contract.commAmount)}元。`,
      '水、电、燃气和网络费用由乙方按实际用量承担。',
    ),

    heading('五、付款'),
    ...text(
      '乙方按本合同所附账单的日期和金额付款。',
      !decimal(contract.delayAmount).eq(0) &&
        `超过约定日期${contract.configDelayDay || 0}日仍未付清的，每逾期一日另付${showAmount(contract.delayAmount)}元。`,
      account(contract, side === 'lease' ? 'fkCompany' : 'fkOwner'),
    ),

    heading('六、双方的责任'),
    ...text(
      '1. 甲方保证对房屋有权出租，并按期交付可以正常使用的房屋。',
      '2. 房屋和设施自然损坏的，由甲方维修；因乙方使用不当损坏的，由乙方修复或赔偿。',
      '3. 乙方按约定用途使用房屋，未经甲方书面同意不得转租或改动房屋结构。',
      '4. 一方需要提前终止合同的，应提前三十日书面通知对方，并结清已经发生的费用。',
    ),

    heading('七、其他约定'),
    ...text(
      contract.memo || '无',
      '本合同一式两份，双方各执一份，自签字或盖章之日起生效。协商不成的争议，由房屋所在地人民法院管辖。',
    ),
    {
      kind: 'signatures',
      rows: [
        ['甲方（签章）：', '乙方（签章）：'],
        ['', ''],
        [`签字：${blank}`, `签字：${blank}`],
        [`日期：${date(contract.signDate)}`, `日期：${date(contract.signDate)}`],
      ],
    },

    heading('附：账单明细'),
    {
      kind: 'table',
      widths: [4, 3, 3, 3],
      amounts: 3,
      rows: [
        ['账单', '账单日期', '计划付款日期', '金额（元）'],
        ...lines(
          bills.map(({ periodNum, billName, billDate, payDateCreate, totalAmountReal }) => [
            `${periodNum ? `${periodNum}期、` : ''}${billName}`,
            ...[billDate, payDateCreate, showAmount(totalAmountReal)],
          ]),
          4,
        ),
        ['合计', '', '', bills.length ? showAmount(sum(bills.map((bill) => bill.totalAmountReal))) : ''],
      ],
    },
  ]
}

const date = (day: string | undefined) => (day ? day.replace(/^(\d+)-0?(\d+)-0?(\d+).*/, '$1年$2月$3日') : blank)

const party =
  (contract: Doc, prefix: string, paper: string, number: string) =>
  (role: string): Block[] => [
    { kind: 'party', text: `${role}：${contract[`${prefix}Name`] || blank}` },
    ...text(
      `${paper}：${contract[prefix + number] || blank}　　联系电话：${contract[`${prefix}Tel`] || blank}`,
      `联系地址：${contract[`${prefix}Address`] || blank}`,
    ),
  ]

function account(contract: Doc, prefix: string) {
  const bank = ['AccountName', 'BankName', 'BankNo'].map((field) => contract[prefix + field] || blank)
  return `甲方收款账户：户名${bank[0]}，开户行${bank[1]}，账号${bank[2]}。`
}

function freeTime(side: Side, contract: Doc & Terms) {
  const { freeMonthNum, preYearMonthNum } = contract
  if (!hasFreeTime(contract) || sum([freeMonthNum, preYearMonthNum]) === 0) return false
  if (side === 'lease') return `其中免租期${freeMonthNum}天。`
  const parts = [
    Number(freeMonthNum) && `装修免租期${freeMonthNum}个月`,
    Number(preYearMonthNum) && `每年免租期${preYearMonthNum}个月`,
  ]
  return `其中${parts.filter(Boolean).join('，')}。`
}

function rent({ priceIssue, periodVal, periodUnit }: Doc) {
  const amount = money(priceIssue)
  const count = given(periodVal) ? Math.abs(Number(periodVal)) : blank
  if (String(periodUnit) === '0') return `租金共${amount}，一次付清。`
  if (String(periodUnit) === '2') return `租金每日${amount}，每${count}日支付一次。`
  return `租金每月${amount}，${cycleName({ periodVal, periodUnit }) || `每${count}个月支付一次`}。`
}

function increase(contract: Doc & Terms) {
  const { periodUnit, increaseStartYearNum, increaseIntervalYearNum, increaseConfigType } = contract
  const fixed = Number(increaseConfigType) === 2
  const size = fixed ? contract.increaseConfigAmount : contract.increaseConfigPercentage
  if (String(periodUnit) === '0' || !hasIncrease(contract) || decimal(size).eq(0)) return false
  const years = Number(increaseIntervalYearNum)
  const again = years > 0 ? `，此后每${years === 1 ? '' : years}年递增一次` : ''
  return `自第${increaseStartYearNum}年起，租金在上期基础上递增${fixed ? `${showAmount(size)}元` : `${size}%`}${again}。`
}
