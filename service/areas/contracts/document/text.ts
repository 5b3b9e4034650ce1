import type { Side } from '../../../../src/records/billPlan'
import { addDays, cycleWords, hasFreeTime, hasIncrease } from '../../../../src/records/term'
import { decimal, showAmount, sum, type Amount } from '../../../../src/utils/money'
import { isGiven } from '../../../kernel/kind'
import type { Party } from '../parties'
import { amountInWords } from './capitals'
import type { Facts } from './facts'

/** A piece of a document, whatever its format. */
export type Block =
  | { kind: 'title' | 'heading' | 'party' | 'text'; text: string }
  /** the first row is the head; `widths` are shares of the page, `amounts` is the column that is aligned to the right */
  | { kind: 'table'; widths: number[]; amounts: number; rows: string[][] }
  /** two columns that stay together */
  | { kind: 'signatures'; rows: [left: string, right: string][] }

const title = (text: string): Block => ({ kind: 'title', text })
const heading = (text: string): Block => ({ kind: 'heading', text })
/** Paragraphs of text. Line breaks that users typed are kept. */
const text = (...lines: (string | false)[]): Block[] =>
  lines
    .filter((line) => line !== false)
    .flatMap((line) => line.split(/\r\n|\r|\n/))
    .map((line) => ({ kind: 'text', text: line }))
const numbered = (lines: string[]) => text(...lines.map((line, at) => `${at + 1}. ${line}`))
const blank = '＿＿＿＿＿＿＿＿'
/** an amount, or in a template a blank to be filled in by hand */
const amountOrBlank = (amount: Amount) => (isGiven(amount) ? showAmount(amount) : blank)
const money = (amount: Amount) =>
  `人民币${amountOrBlank(amount)}元（大写：${isGiven(amount) ? amountInWords(amount) : blank}）`
const rowsOrBlanks = (rows: string[][], columns: number) =>
  rows.length ? rows : Array.from({ length: 4 }, () => Array.from({ length: columns }, () => ''))

/** The wording that depends on who pays: a tenant, or the company that rents rooms in order to let them. */
const wording = {
  lease: {
    title: '房屋租赁合同',
    propertyFees: '由乙方随租金支付给甲方',
    use: '乙方按房屋的规划用途使用房屋，未经甲方书面同意不得转租、改变用途或改动房屋结构。',
    tenants: [],
  },
  owner: {
    title: '房屋包租合同',
    propertyFees: '由乙方承担，按账单支付给物业公司或甲方',
    use: '甲方同意乙方在租赁期内将房屋转租给他人并收取租金；未经甲方书面同意，乙方不得改动房屋结构。',
    tenants: [
      '甲方提前终止合同的，还应承担乙方因此应向租客支付的违约金和赔偿；乙方提前终止合同的，由乙方自行了结与租客的合同并承担费用。',
    ],
  },
}

type Terms = Facts['terms']

/** The written contract: its parties, rooms and terms, and what is to be paid when. Without facts it is a template. */
export function contractText(
  side: Side,
  { company, person, rooms, terms, bills, earnest, otherTenant }: Facts,
): Block[] {
  const [lessor, lessee] = side === 'lease' ? [company, person] : [person, company]
  const words = wording[side]

  return [
    title(words.title),
    ...text(`合同编号：${terms.id || blank}`),
    ...party('甲方（出租方）', lessor),
    ...party('乙方（承租方）', lessee),
    ...text(
      '甲乙双方本着自愿、平等的原则，就以下房屋的租赁事宜协商一致，订立本合同。',
      formerClause(terms, otherTenant),
    ),

    heading('一、租赁房屋'),
    {
      kind: 'table',
      widths: [5, 2, 5],
      amounts: 1,
      rows: [
        ['房屋', '面积（㎡）', '坐落'],
        ...rowsOrBlanks(
          rooms.map(({ name, size, address }) => [name, size, address]),
          3,
        ),
        ['合计', rooms.length ? String(sum(rooms.map(({ size }) => size))) : '', ''],
      ],
    },

    heading('二、租赁期限'),
    ...text(
      `租赁期自${date(terms.begDate)}起，至${date(terms.endDate)}止。`,
      rentStartClause(terms),
      freeTimeClause(side, terms),
    ),

    heading('三、租金与押金'),
    ...text(
      rentClause(terms),
      increaseClause(terms),
      ...depositClause(terms),
      earnest !== undefined &&
        `乙方预定房屋时（${date(earnest.day)}）已付定金${money(earnest.amount)}，抵作乙方按本合同最先应付的款项。`,
    ),

    heading('四、其他费用'),
    ...text(
      propertyFeesClause(terms, words.propertyFees),
      fee('其他费用每月', terms.otherAmount, terms.otherMemo),
      fee('一次性费用', terms.commAmount, terms.commAmountDesc),
      '水、电、燃气和网络费用由乙方按实际用量承担。',
    ),

    heading('五、付款'),
    ...text(
      '乙方按本合同所附账单的计划付款日期和金额付款。账单金额与以上标准不一致的，以账单为准。',
      bills.some(({ payDate }) => payDate < (terms.signDate ?? '')) && '计划付款日期早于签约日期的账单，于签约时付清。',
      latenessClause(terms),
      account(lessor),
    ),

    heading('六、双方的责任'),
    ...numbered([
      '甲方保证对房屋有权出租，并按期交付可以正常使用的房屋。',
      '房屋和设施自然损坏的，由甲方维修；因乙方使用不当损坏的，由乙方修复或赔偿。',
      words.use,
      `双方应履行合同至租赁期满。一方提前终止合同的，应提前三十日书面通知对方，并向对方支付${monthsRent(terms)}作为违约金；剩余租赁期不足一个月的，以剩余租赁期的租金为限。`,
      ...words.tenants,
      '合同提前终止的，租金和按月计算的费用算至终止之日，多付的予以退还。',
    ]),

    heading('七、其他约定'),
    ...text(
      ...otherTerms(terms),
      '本合同一式两份，双方各执一份，自签字或盖章之日起生效。协商不成的争议，由房屋所在地人民法院管辖。',
    ),
    {
      kind: 'signatures',
      rows: [
        ['甲方（签章）：', '乙方（签章）：'],
        ['', ''],
        [`签字：${blank}`, `签字：${blank}`],
        [`日期：${date(terms.signDate)}`, `日期：${date(terms.signDate)}`],
      ],
    },

    heading('附：账单明细'),
    {
      kind: 'table',
      widths: [4, 3, 3, 3],
      amounts: 3,
      rows: [
        ['账单', '账单日期', '计划付款日期', '金额（元）'],
        ...rowsOrBlanks(
          bills.map(({ name, billDate, payDate, amount }) => [billName(name), billDate, payDate, showAmount(amount)]),
          4,
        ),
        ['合计', '', '', bills.length ? showAmount(sum(bills.map(({ amount }) => amount))) : ''],
      ],
    },
  ]
}

/** The name of a bill in a contract: 第1期物业费 in place of 1期、物业账单. */
const billName = (name: string) =>
  name
    .replace(/^(\d+)期、/, '第$1期')
    .replace('物业账单', '物业费')
    .replace('其他账单', '其他费用')
    .replace(/账单$/, '')

const date = (day: string | undefined) => (day ? day.replace(/^(\d+)-0?(\d+)-0?(\d+).*/, '$1年$2月$3日') : blank)

const party = (role: string, { name, paper, number, tel, address }: Party): Block[] => [
  { kind: 'party', text: `${role}：${name || blank}` },
  ...text(`${paper || '证件号码'}：${number || blank}　　联系电话：${tel || blank}`, `联系地址：${address || blank}`),
]

const account = ({ account: [name, bank, number] }: Party) =>
  `甲方收款账户：户名${name || blank}，开户行${bank || blank}，账号${number || blank}。`

/** The clause on the former contract. With another tenant, nothing of it is due to the new one. */
function formerClause({ reletAgreementId, reletContractId, replaceAgreementId }: Terms, otherTenant = false) {
  if (reletContractId) return `本合同是原合同（合同编号：${reletContractId}）的续签。`
  const credit = otherTenant ? '' : '原合同结算后应退还乙方的款项，可以抵付本合同的账单。'
  if (replaceAgreementId)
    return !otherTenant && `乙方原租房屋（合同编号：${replaceAgreementId}）换为以下房屋。${credit}`
  return Boolean(reletAgreementId) && `本合同是原合同（合同编号：${reletAgreementId}）的续签。${credit}`
}

/** The clause for bills that begin later than the term, since the time before is free or was paid long ago. */
function rentStartClause({ begDate, endDate, begDateAfterDayNum }: Terms) {
  if (decimal(begDateAfterDayNum).eq(0)) return false
  const first = addDays(begDate!, Number(begDateAfterDayNum))
  return first > endDate!
    ? '租赁期内的租金和按月计算的费用已经结清，不再计收。'
    : `租金和按月计算的费用自${date(first)}起计收，此前的不再计收。`
}

function freeTimeClause(side: Side, terms: Terms) {
  const { freeMonthNum, preYearMonthNum } = terms
  if (!hasFreeTime(terms) || !unit(terms)) return false
  const first = Number(freeMonthNum) && `前${freeMonthNum}${side === 'lease' ? '天' : '个月'}为免租期`
  const yearly = side === 'owner' && Number(preYearMonthNum) && `每个租赁年度开始时另有${preYearMonthNum}个月免租期`
  const parts = [first, yearly].filter(Boolean)
  return parts.length > 0 && `其中${parts.join('，')}。免租期内不收租金，其他费用照付。`
}

/** The unit of the rent: empty for one payment for the whole term, else a day or a month. */
const unit = ({ periodUnit }: Terms) => ({ 0: '', 2: '每日' })[String(periodUnit)] ?? '每月'

function rentClause(terms: Terms) {
  const { priceIssue, periodVal } = terms
  const amount = money(priceIssue)
  if (!unit(terms)) return `租金共${amount}，一次付清。`
  return `租金${unit(terms)}${amount}，${isGiven(periodVal) ? cycleWords(terms) : `每${blank}个月付`}。`
}

/** The clause on property fees, which has blanks in a template. */
function propertyFeesClause({ propertyPrice, garbagePrice }: Terms, paid: string) {
  const fees = (
    [
      ['物业管理费每平方米每月', propertyPrice],
      ['垃圾处理费每月', garbagePrice],
    ] as const
  ).flatMap(([name, amount]) => (isGiven(amount) && decimal(amount).eq(0) ? [] : `${name}${amountOrBlank(amount)}元`))
  if (!fees.length) return '物业管理费和垃圾处理费不另计。'
  return `${fees.join('，')}，${fees.length > 1 ? '合' : '以下'}称物业费，${paid}。`
}

/** The penalty for ending a contract early. */
const monthsRent = (terms: Terms) =>
  ({ '': '按租赁期折算的三十日租金', 每日: '当时三十日的租金' })[unit(terms)] ?? '当时一个月的租金'

function increaseClause(terms: Terms) {
  const { increaseStartYearNum, increaseIntervalYearNum, increaseConfigType } = terms
  const fixed = Number(increaseConfigType) === 2
  const size = fixed ? terms.increaseConfigAmount : terms.increaseConfigPercentage
  if (!unit(terms) || !hasIncrease(terms) || decimal(size).eq(0)) return false
  const years = Number(increaseIntervalYearNum)
  const again = years > 0 ? `，此后每${years === 1 ? '' : years}年递增一次` : ''
  const step = fixed ? `${showAmount(size)}元` : `${size}%`
  return `自第${increaseStartYearNum || 2}年起，${unit(terms)}租金在上一年的基础上递增${step}${again}。`
}

const depositClause = ({ deposit: amount }: Terms) =>
  isGiven(amount) && decimal(amount).eq(0)
    ? ['甲方不收取押金。']
    : [
        `押金为${money(amount)}，不计利息。`,
        '合同期满或提前终止，乙方交还房屋后，甲方在七日内退还押金；乙方尚未付清的款项从押金中扣除。',
      ]

/** The clause on late charges, which `model/lateness.ts` computes. */
function latenessClause({ delayAmount, configDelayDay }: Terms) {
  if (decimal(delayAmount).eq(0)) return false
  const grace = Number(configDelayDay) || 0
  return `账单超过计划付款日期（早于甲方确认本合同之日的，为确认之日）${grace ? `${grace}日` : ''}仍未付清的，自${grace ? `第${grace + 1}` : '次'}日起，每笔账单每日另付${showAmount(delayAmount)}元，至付清或合同提前终止之日止。`
}

const otherTerms = ({ id, memo }: Terms) =>
  id && !memo?.trim() ? ['无'] : [memo?.trim() || blank, '其他约定与以上条款不一致的，以其他约定为准。']

const fee = (name: string, amount: Amount, purpose?: string | null) =>
  !decimal(amount).eq(0) && `${name}${showAmount(amount)}元${purpose ? `（${purpose}）` : ''}。`
