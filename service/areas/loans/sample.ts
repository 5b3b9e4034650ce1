/*
 * Fills the sample world with loans in different states by calling the loan API step by step, as a
 * user's clicks would. `fill` picks the counterparties and lists the loans with their age in days;
 * `beginLoan` then plans, saves and locks each one, and the function from `payer` settles its due
 * bills. Before the steps, `sample.at` sets the day on which they happen, so the order of these
 * calls matters. Dates count back from `today`, which keeps the mix of states the same whenever
 * the sample is made.
 */
import { leaseBaseApi } from '../../../src/api/leaseBaseApi'
import { workOvertimeApi } from '../../../src/api/workOvertimeApi'
import { methodName, type RentLend, type RentLendBill } from '../../../src/records/loan'
import { addDays } from '../../../src/records/term'
import type { Sample } from '../../kernel/sample'
import type { Doc } from '../../kernel/store'

/**
 * `fill` and `beginLoan` look up contacts, staff, tenants, companies and accounts, so these have
 * to exist before the loans.
 */
export const after = ['base', 'office']

/** The state of a loan. Due bills were paid on their days, except for the newest, which wait for something. */
type State = 'draft' | 'running' | 'late' | 'asked' | 'agreed' | 'returned' | 'early' | 'ended'

interface Loan {
  who: Doc
  /**
   * Goes with the source of `who`: the rows below use 10 for contacts, 7 for staff and 6 for
   * tenants.
   */
  objPersonType: number
  /** 1 borrowed, 2 lent */
  type: 1 | 2
  /**
   * Chooses both the second company and the second account, so that a loan is paid from the
   * account that goes with its company.
   */
  second?: boolean
  amount: number
  months: number
  rate: number
  method: number
  /** how many days ago it began */
  ago: number
  state: State
  memo?: string
  /**
   * Name under which the loan's id is kept in the sample. The value 'loan.taken' also turns on the
   * call settings in `beginLoan`.
   */
  mark?: string
}

export function fill(sample: Sample) {
  const { today, world } = sample
  const contacts = world.all('RentPeople')
  const [staff, tenants] = [world.all('EnterpriseEmp'), world.all('RentTenant')]
  // Takes the first contact whose name contains the text, so a part such as '沪东' is enough.
  // Without a match the result is undefined, and `beginLoan` fails when it reads `who.id`.
  const contact = (name: string) => contacts.find((person) => person.name.includes(name))!
  // `as const` keeps `type` as the literal 1 or 2 that `Loan` demands; widened to number, the rows
  // below wouldn't compile.
  const bank = { who: contact('工商银行'), objPersonType: 10, type: 1 } as const
  const holder = { who: contact('郭立诚'), objPersonType: 10, type: 1 } as const
  const partner = { who: contact('何丽娟'), objPersonType: 10, type: 1 } as const
  const worker = { who: contact('张师傅'), objPersonType: 10, type: 2 } as const
  const factory = { who: contact('沪东'), objPersonType: 10, type: 2 } as const
  // Counts from 0 in the order of the staff list. The rows go up to `colleague(5)`, so at least
  // six employees are needed.
  const colleague = (at: number) => ({ who: staff[at]!, objPersonType: 7, type: 2 }) as const
  const tenant = { who: tenants.at(-1)!, objPersonType: 6, type: 2 } as const

  const loans: Loan[] = [
    { ...bank, amount: 600000, months: 24, rate: 4.35, method: 3, ago: 250, state: 'agreed', memo: '装修贷款' },
    { ...bank, amount: 300000, months: 12, rate: 3.85, method: 4, ago: 130, state: 'late', second: true },
    { ...holder, amount: 200000, months: 12, rate: 6, method: 2, ago: 160, state: 'running', mark: 'loan.taken' },
    { ...holder, amount: 90000, months: 3, rate: 4.5, method: 4, ago: 150, state: 'running', mark: 'loan.settled' },
    { ...holder, amount: 80000, months: 6, rate: 0, method: 1, ago: 220, state: 'running', memo: '股东短期周转' },
    { ...partner, amount: 150000, months: 10, rate: 5, method: 5, ago: 100, state: 'asked' },
    { ...partner, amount: 120000, months: 12, rate: 5, method: 2, ago: 190, state: 'early' },
    { ...partner, amount: 50000, months: 6, rate: 4.8, method: 4, ago: 75, state: 'returned', second: true },
    { ...holder, amount: 100000, months: 12, rate: 5.5, method: 3, ago: 3, state: 'draft' },
    { ...bank, amount: 500000, months: 36, rate: 3.95, method: 3, ago: 2, state: 'asked', memo: '东城三期装修' },
    {
      ...worker,
      amount: 20000,
      months: 6,
      rate: 0,
      method: 4,
      ago: 110,
      state: 'returned',
      memo: '工具款，从结算中扣',
    },
    { ...factory, amount: 60000, months: 12, rate: 6, method: 3, ago: 170, state: 'asked', mark: 'loan.given' },
    { ...colleague(2), amount: 30000, months: 10, rate: 3, method: 5, ago: 95, state: 'late', memo: '购房首付' },
    { ...colleague(3), amount: 12000, months: 4, rate: 0, method: 1, ago: 200, state: 'running', second: true },
    { ...colleague(4), amount: 15000, months: 12, rate: 0, method: 4, ago: 140, state: 'ended' },
    { ...tenant, amount: 40000, months: 8, rate: 6, method: 2, ago: 6, state: 'asked' },
    { ...colleague(5), amount: 8000, months: 3, rate: 0, method: 3, ago: 1, state: 'draft' },
  ]
  for (const loan of loans) beginLoan(sample, loan, today)
  // Each loan leaves the sample on a past day, a draft on its first day and the others on
  // yesterday, so the day is set back here.
  sample.at(today)
}

function beginLoan(sample: Sample, { who, second, state, ...loan }: Loan, today: string) {
  const { world } = sample
  const company = world.need('RentCompany', sample.id(second ? 'company.second' : 'company.main'))
  const begDate = addDays(today, -loan.ago)
  sample.at(begDate)
  const terms = {
    type: loan.type,
    fkCompanyId: company.id,
    fkCompanyName: company.simpleName,
    signDate: begDate,
    begDate,
    objPersonType: loan.objPersonType,
    objPersonId: who.id,
    objPersonName: who.name,
    objPersonAccountType: 1,
    ...(loan.type === 2 && {
      objPersonAccountMemo: '招商银行上海分行',
      objPersonAccountName: who.name,
      objPersonAccountNo: `621483${who.id.slice(-10)}`,
    }),
    applyAmount: String(loan.amount),
    monthVal: String(loan.months),
    rateYear: String(loan.rate),
    repayMethod: loan.method,
    repayMethodName: methodName(loan.method),
    billDayVal: '10',
    rangeDate: [],
    payConfigType: '1',
    payConfigValDayType: '1',
    payConfigValDay: '3',
    callConfigType: loan.mark === 'loan.taken' ? '1' : '',
    callConfigValDay: '7',
    callConfigValHour: '9',
    memo: loan.memo ?? '',
  }
  // The terms are planned first, and the answer, which holds the terms with the planned bills, is
  // what gets saved, in the same order as with the form.
  const { id } = sample.call(leaseBaseApi.addRentLend, sample.call(leaseBaseApi.createRentLendBill, terms))
  if (loan.mark) sample.mark(loan.mark, id)
  if (state === 'draft') return
  sample.call(leaseBaseApi.lockRentLend, { reqId: id })

  // A function rather than a list, because payments change the bills: the early repayment below
  // has to see which are still unpaid.
  const bills = () => sample.call<RentLend>(leaseBaseApi.getDetailRentLend, { reqId: id }).lendBillItemList!
  const due = bills().filter(({ payDateCreate }) => payDateCreate! <= today)
  const pay = payer(sample, today, sample.id(second ? 'account.second' : 'account.main'))
  // How many of the newest due bills the loop leaves alone. With five due bills, 'late' pays the
  // first three and leaves two overdue, while 'asked' pays four and takes the fifth only part of
  // the way below.
  const left = { running: 0, late: 2, asked: 1, agreed: 1, returned: 1, early: 0, ended: 0, draft: 0 }[state]
  for (const bill of due.slice(0, due.length - left)) {
    // Pays each bill on its planned day, oldest first, so that its payment isn't dated today.
    sample.at(bill.payDateCreate!)
    pay(bill)
  }
  sample.at(addDays(today, -1))
  // The three states in the next line need at least one due bill, since they hand this one to
  // `pay`.
  const newest = due.at(-1)!
  if (state === 'asked' || state === 'agreed' || state === 'returned') pay(newest, state)
  if (state === 'ended') sample.call(workOvertimeApi.lendZZ, { reqId: id, note: '员工离职，余款已从工资中结清' })
  if (state === 'early') {
    // The first unpaid instalment of borrowed money. Lent loans have no bills of type 2, so
    // 'early' suits only borrowed ones.
    const next = bills().find(({ type, payStatus }) => type === 2 && !payStatus)!
    sample.call(leaseBaseApi.dealRentLendBill, {
      fkLendBillId: next.id,
      repayType: '2',
      repayAmount: '70000',
      surplusMonth: '6',
      repayDate: today,
      repayInterest: 0,
      repayDamages: '350',
      billActive: '资金充裕，先还一部分',
    })
  }
}

/** Pays or collects a bill, up to the step at which it is to stay. */
const payer =
  (sample: Sample, today: string, fkAccountId: string) =>
  ({ id, type, planAmount, interest, payDateCreate }: RentLendBill, until?: 'asked' | 'agreed' | 'returned') => {
    // Types 1 and 4 bring money in and are entered directly as a payment. The others send money
    // out and must be approved before they can be paid.
    const incoming = type === 1 || type === 4
    // Looked up at each call, after the steps that lead to a payment, and takes the newest one of
    // this bill.
    const ids = () => [sample.world.by('Payment', 'billId', id).at(-1)!.id]
    if (incoming) {
      const planned = { payAmountPlan: planAmount, payAmountInterest: interest, commission: 0 }
      // The API takes the principal as `payAmountPlan` but the whole sum as `planAmount`: 10000
      // with 41.5 interest is sent as '10041.50'.
      const total = planAmount + interest
      sample.call(leaseBaseApi.saveRentLendBillPay, {
        ...planned,
        fkLendBillId: id,
        payDate: payDateCreate,
        planAmount: total.toFixed(2),
        memo: '',
      })
    } else {
      sample.call(leaseBaseApi.updateRentLendBillPayCreateDate, { id, interest, billActive: '' })
      if (until === 'asked') return
      const refused = until === 'returned'
      const memo = refused ? '利息与合同不符，请核对' : ''
      sample.call(leaseBaseApi.auditRentLendBill, { status: refused ? 4 : 3, memo, ids: [id] })
      // An outgoing bill with any `until` ends here, either approved but unpaid or sent back. Past
      // this point `until` can be set only for incoming bills.
      if (until) return
    }
    if (until === 'asked') return
    // An incoming bill that isn't to be completed is turned down here with status 4; a completed
    // one is booked to the account on its planned day.
    const decision = until
      ? { status: 4, memo: '未查到该笔到账' }
      : { status: 3, memo: '', cashDate: payDateCreate, fkAccountId, picPaths: '' }
    const move = incoming ? leaseBaseApi.receiveRentLendFlow : leaseBaseApi.payRentLendFlow
    sample.call(move, { ...decision, ids: ids() })
    // Only completed payments planned more than 20 days ago get the last review. One from 21 days
    // ago is reviewed, one from exactly 20 days ago still waits for it.
    if (!until && payDateCreate! < addDays(today, -20))
      sample.call(leaseBaseApi.reviewRentLendFlow, { status: 3, memo: '', ids: ids() })
  }
