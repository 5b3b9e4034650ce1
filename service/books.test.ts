// @vitest-environment node
import dayjs from 'dayjs'
import { expect, test, vi } from 'vitest'
import { appApi } from '../src/api/appApi'
import type { Answer } from '../src/api/endpoints'
import { leaseApi } from '../src/api/leaseApi'
import { leaseBaseApi } from '../src/api/leaseBaseApi'
import { mobileApi } from '../src/api/mobileApi'
import { newfunctionApi } from '../src/api/newfunctionApi'
import { workOvertimeApi } from '../src/api/workOvertimeApi'
import type { Side } from '../src/records/billPlan'
import { loanStates } from '../src/records/loan'
import { planInstalments, type LoanTerms } from '../src/records/loanPlan'
import { addDays } from '../src/records/term'
import { groupBy } from '../src/utils/groupBy'
import { minus, showAmount, sum } from '../src/utils/money'
import { pastStays } from '../tests/past'
import { openService, type TestService } from '../tests/service'
import { chances, ways, type Request } from '../tests/ways'
import { earnings, moneyChanges } from './areas/reports/earnings'
import { loansAndDeposits, owedOn } from './areas/reports/owed'
import { inUse, show } from './kernel/kind'
import type { Doc } from './kernel/store'
import { World } from './kernel/world'
import { balance, openingBalance } from './model/balance'
import { amounts, billOf, bills, isBill } from './model/bills'
import { billsOf, settlementOf, sides } from './model/contractBills'
import { approvalStates } from './model/documents'
import { boardDues, dues, isOverdue } from './model/dues'
import { flows } from './model/flows'
import { joinTeam } from './model/membership'
import { openBills } from './model/openBills'
import { decidePayments, registerPayment } from './model/payments'
import { pendingWork } from './model/pending'
import { depositOf, depositRefund } from './model/refunds'
import { sheetLines } from './model/sheets'

/**
 * Checks that the open, pending and paid amounts of each bill add up, counted again from its payments, and that the cached
 * `openBills` are those that are open.
 */
function billsAddUp({ w }: TestService) {
  const cached = new Set([...openBills(w)].map(({ id }) => id))
  const live = w.all('Payment').filter(({ stage }) => stage !== 'returned')
  const on = (field: 'billId' | 'deductionBillId') =>
    new Map(groupBy(live, (one) => one[field] ?? '').map((some) => [some[0]![field], some]))
  const [paying, using] = [on('billId'), on('deductionBillId')]
  const wrong = billKinds(w).flatMap((kind) =>
    w.all(kind).flatMap(({ id, status, levels, type }) => {
      const bill = billOf(w, id)
      const total = (moved: boolean) => {
        const some = (payments: Doc[] = []) => payments.filter(({ cashDate }) => Boolean(cashDate) === moved)
        const used = [...some(paying.get(id)), ...some(using.get(id))].map(({ deductionAmount }) => deductionAmount)
        return sum([...some(paying.get(id)).map(({ planAmount }) => planAmount), ...used])
      }
      // by the settlement of its contract
      const { amount = 0, paid: come = 0 } = bill.settled ?? {}
      const [paid, underWay] = [sum([total(true), come]), sum([total(false), minus(amount, come)])]
      const { open, paid: told } = amounts(w, bill)
      const agreed = levels && status === approvalStates.agreed && type !== 4
      const fault =
        (sum([open, underWay, paid]) !== bill.real && 'does not add up') ||
        ([open, underWay, paid].some((amount) => amount < 0) && 'has too much on it') ||
        (paid !== told && `is said to have ${told} paid`) ||
        (isOfContract(kind) && cached.has(id) !== open > 0 && `is ${open > 0 ? 'not ' : ''}cached as open`) ||
        (paid && !bill.counts && 'was paid and counts nowhere') ||
        (open && agreed && 'was agreed to and is never paid')
      return fault ? `${kind} ${id} ${fault}: ${JSON.stringify({ real: bill.real, open, underWay, paid, status })}` : []
    }),
  )
  expect(wrong).toEqual([])
}
const billKinds = (w: World) => w.store.kinds(w.team).filter(isBill)
const isOfContract = (kind: string) => Object.values(sides).some(({ bill }) => bill === kind)

/** Checks that each loan is owed or paid back. */
function loansAreWhole({ w }: TestService) {
  for (const loan of w.by('RentLend', 'status', loanStates.locked)) {
    const { planAmountOk, planAmountUn, applyAmount } = show('RentLend', loan, w)
    expect(sum([planAmountOk, planAmountUn]), `what was lent with ${loan.id}`).toBe(applyAmount)
  }
}

/**
 * Checks that a contract claims nothing for the time after its end, and returns no deposit that was never received or
 * is due again.
 */
function endsAreEnds({ w }: TestService) {
  for (const side of ['lease', 'owner'] as const)
    for (const { id, abortDate } of w.all(sides[side].kind)) {
      if (!abortDate) continue
      const bills = billsOf(w, side, id).map((bill) => billOf(w, bill.id))
      for (const bill of bills.filter(({ doc }) => doc.type !== 4)) {
        const { billMemo, reopened = 0, type } = bill.doc
        const { open, raised } = amounts(w, bill)
        const [, from, to] = /^(\S+) ~ (\S+)/.exec(billMemo) ?? [, bill.doc.billDate, '']
        if (from > abortDate)
          expect(open, `open on ${bill.doc.id} for later`).toBeLessThanOrEqual(Math.max(0, minus(reopened, raised)))
        else if (open && type !== 1 && !reopened)
          expect(to <= abortDate, `${bill.doc.id} is for ${billMemo}`).toBe(true)
      }
      const settlement = settlementOf(w, side, id)
      if (!settlement) continue
      const deposits = bills.filter(({ doc }) => doc.type === 1)
      const owedAgain = sum(deposits.map((bill) => amounts(w, bill).open))
      expect(depositRefund(side, settlement) ?? 0, `deposit of ${id}`).toBeLessThanOrEqual(
        sum([depositOf(w, side, id), owedAgain]),
      )
    }
}

/** Checks that a settlement pays its contract's bills as far as deposits and its own payments reach, and no further. */
function settlementsCome({ w }: TestService) {
  for (const side of ['lease', 'owner'] as const)
    for (const doc of w.by(sides[side].bill, 'type', 4)) {
      const settled = billsOf(w, side, doc.contractId).flatMap(({ id }) => billOf(w, id).settled ?? [])
      const back = doc.feeItemList!.filter((line) => Number(line.fkFeeItemType) !== sides[side].direction)
      const own = w.by('Payment', 'billId', doc.id).filter(({ stage, cashDate }) => stage !== 'returned' && cashDate)
      const reach = sum([
        ...back.map(({ realAmount }) => realAmount),
        ...own.flatMap(({ planAmount, deductionAmount }) => [planAmount, deductionAmount]),
      ])
      const come = doc.status === approvalStates.agreed ? Math.min(reach, sum(settled.map(({ amount }) => amount))) : 0
      expect(sum(settled.map(({ paid }) => paid)), `come with ${doc.id}`).toBe(come)
    }
}

const undo = new Error()
/** Returns what `look` sees after a change, which is then undone. */
function without<Seen>({ does }: TestService, change: () => unknown, look: () => Seen): Seen {
  let seen: Seen
  try {
    does(() => {
      change()
      seen = look()
      throw undo
    })
  } catch (error) {
    if (error !== undo) throw error
  }
  return seen!
}

/**
 * Checks that each line of a settlement pays the open amounts of its own subject, as far as it reaches. All else stays
 * due unless it is waived.
 */
function settlementsPay(service: TestService) {
  const { w } = service
  /** for owners' rooms: they are due to a property company, so the owner can't waive them */
  const propertyFees = w.root.by('RentFeeItem', 'key', '物业费支出')[0]!.id
  const handedIn = () =>
    (['lease', 'owner'] as const).flatMap((side) =>
      w.by(sides[side].bill, 'type', 4).flatMap((doc) => (doc.status === approvalStates.pending ? { side, doc } : [])),
    )
  let known = new Set(handedIn().map(({ doc }) => doc.id))
  return () => {
    const now = handedIn()
    for (const { side, doc } of now.filter(({ doc }) => !known.has(doc.id))) {
      const owed = () => {
        const own = billsOf(w, side, doc.contractId).filter(({ type }) => type !== 1 && type !== 4)
        const open = own.map(({ id }) => billOf(w, id)).map((bill) => [bill.feeItemId, amounts(w, bill).open] as const)
        return groupBy(open, ([subject]) => subject).map(
          (some) => [some[0]![0], sum(some.map(([, amount]) => amount))] as const,
        )
      }
      const before = without(service, () => w.put(sides[side].bill, doc.id, { status: approvalStates.draft }), owed)
      const settled = (subject: unknown) =>
        sum(
          doc
            .feeItemList!.filter((line) => line.fkFeeItemId === subject && line.fkFeeItemType === sides[side].direction)
            .map(({ realAmount }) => realAmount),
        )
      const left = before.map(([subject, amount]) => [
        subject,
        doc.letOff && subject !== propertyFees ? 0 : Math.max(0, minus(amount, settled(subject))),
      ])
      expect(owed(), `owed after ${JSON.stringify(doc.feeItemList)}`).toEqual(left)
    }
    known = new Set(now.map(({ doc }) => doc.id))
  }
}

/** Checks that after an early repayment the interest for the whole months before it is paid or owed. */
function interestRuns({ w }: TestService) {
  for (const loan of w.by('RentLend', 'status', loanStates.locked)) {
    const [early] = w.by('RentLendBill', 'lendId', loan.id).filter(({ type }) => type === 5)
    if (!early) continue
    const planned = planInstalments(loan as Doc & LoanTerms)
    const months = dayjs(early.billDate).diff(loan.begDate, 'month')
    const each = sum(planned.slice(0, months).map(({ interest }) => interest))
    const due = planned.length > 1 ? each : planned[0]!.interest * Math.min(1, months / Number(loan.monthVal))
    const { interestOk, interestUn } = show('RentLend', loan, w)
    expect(sum([interestOk, interestUn]), `interest of ${loan.id}`).toBeGreaterThanOrEqual(minus(due, 0.01))
  }
}

/**
 * Checks that no bill is planned before the contract's signing, and none is late before the days of grace since its
 * locking have passed.
 */
function latenessHasGrace({ w }: TestService) {
  const due = new Map([1, 2].flatMap((way) => dues(w, way as 1 | 2, 1).map((bill) => [bill.doc.id, bill])))
  for (const side of ['lease', 'owner'] as const)
    for (const { id, signDate, lockDate = '', configDelayDay, delayAmount } of w.all(sides[side].kind))
      for (const bill of billsOf(w, side, id).filter(({ type }) => type !== 4 && type !== 7)) {
        const { billDate, payDateCreate } = bill
        if (billDate >= signDate && payDateCreate < signDate)
          throw new Error(`${bill.id} is planned before the signing`)
        const [open, charges] = [due.get(bill.id), w.by(sides[side].bill, 'lateBillId', bill.id)]
        if (!open && !charges.length) continue
        const inTime = addDays(payDateCreate > lockDate ? payDateCreate : lockDate, Number(configDelayDay) || 0)
        if (open && isOverdue(w, open) !== inTime < w.today) throw new Error(`${bill.id} is in time until ${inTime}`)
        const [days, charged] = [dayjs(w.today).diff(inTime, 'day'), sum(charges.map(({ id }) => billOf(w, id).real))]
        if (charged > Math.max(0, days) * Number(delayAmount))
          throw new Error(`${charged} is charged for ${bill.id}, which is in time until ${inTime}`)
      }
}

/** Checks that charges for late rent depend on the day of the payment, not on that of its registration. */
function dayOfPaymentCounts(service: TestService) {
  const { w } = service
  let day = ''
  return () => {
    if (day === w.today) return
    const [payDate, now] = [(day = w.today), w.clock.now]
    const bill = dues(w, 1, 1).find(
      (one) => isOverdue(w, one) && w.by('RentAgreementBill', 'lateBillId', one.doc.id)[0],
    )
    if (!bill) return
    const { id } = bill.doc
    const [today, later] = [0, 7].map((days) => {
      w.clock.set(addDays(payDate, days))
      const pay = () => registerPayment(w, id, { planAmount: bill.open, payDate })
      const charges = () => w.by('RentAgreementBill', 'lateBillId', id).map((charge) => billOf(w, charge.id).real)
      return without(service, pay, () => sum(charges()))
    })
    w.clock.set(now)
    expect(later, `charges for ${id}, paid on ${payDate} and registered a week later`).toBe(today)
  }
}

/** Checks that no room is in two contracts of one side on the same day. */
function roomsAreLetOnce({ w }: TestService) {
  for (const side of ['lease', 'owner'] as const) {
    const terms = w.all(sides[side].kind).flatMap(({ id, housingFormList, begDate, endDate, abortDate }) =>
      housingFormList.map(({ fkHousingId }) => ({
        id,
        room: String(fkHousingId),
        begDate,
        end: abortDate && abortDate < endDate ? abortDate : endDate,
      })),
    )
    // rooms in another team have no id
    const here = terms.filter(({ room }) => room)
    for (const some of groupBy(here, ({ room }) => room)) {
      const begun = some.filter(({ begDate, end }) => begDate <= end)
      const inOrder = begun.toSorted((a, b) => a.begDate.localeCompare(b.begDate))
      inOrder.forEach((term, index) => {
        const before = inOrder[index - 1]
        if (before && before.end >= term.begDate)
          throw new Error(`room ${term.room} is claimed twice: ${JSON.stringify([before, term])}`)
      })
    }
  }
}

/**
 * Checks the balances of each account, now and on former days, against its flows, and that of each company against its
 * accounts.
 */
function accountsHold({ w, ask }: TestService) {
  const changes = [
    ...flows(w).map(({ date, direction, amount, payment }) => ({
      date,
      amount: direction === 1 ? amount : -amount,
      of: payment.fkAccountId,
    })),
    ...w
      .all('RentTransfer')
      .filter(({ status }) => status !== 1)
      .flatMap(({ financeTime: date, amount, fromFkAccountId, toFkAccountId }) => [
        { date, amount, of: toFkAccountId },
        { date, amount: -amount, of: fromFkAccountId },
      ]),
  ]
  for (const account of w.all('RentAccount')) {
    const own = changes.filter(({ of }) => of === account.id)
    for (const day of [undefined, w.today, addDays(w.today, -45)]) {
      const until = own.filter(({ date }) => !day || date <= day).map(({ amount }) => amount)
      expect(balance(w, account, day), `${account.name} on ${day}`).toBe(sum([openingBalance(w, account), ...until]))
    }
  }
  for (const fkCompanyId of ['', ...w.by('RentCompany', 'type', 1).map(({ id }) => id)]) {
    const year = { fkCompanyId, dateRangeType: 4, staticParam: w.today.slice(0, 4) }
    const statement = ask(newfunctionApi.getFlowByTypeTwoThree, year)
    const { lastMonthAmount, totalInAmount, totalOutAmount, thisMonthAmount } = statement
    expect(minus(sum([lastMonthAmount, totalInAmount]), totalOutAmount), `company ${fkCompanyId}`).toBe(thisMonthAmount)
  }
}

/** Checks that all pending work is in one queue of somebody who is still in the team and may decide it. */
function somebodyDecides({ w }: TestService) {
  const waits = ({ stage, sheetId }: Doc) => {
    if (stage === 'held') return w.need('RentCollect', sheetId).status === approvalStates.agreed
    // a sheet is paid as one, once all of it is approved
    const early = stage === 'book' && sheetId && sheetLines(w, sheetId).some((line) => line.stage === 'audit')
    return !early && stage !== 'done' && stage !== 'returned'
  }
  const documents = w.store
    .kinds(w.team)
    .flatMap((kind) => w.by(kind, 'status', approvalStates.pending).filter((doc) => doc.levels))
  const waiting = new Set([...w.all('Payment').filter(waits), ...documents].map(({ id }) => id))
  const staff = w
    .all('EnterpriseEmp')
    .filter(inUse)
    .sort((a, b) => Number(b.adminFlag ?? 0) - Number(a.adminFlag ?? 0))
  for (const member of staff) {
    const user = w.root.get('User', member.fkUserId)
    if (!waiting.size || !user) continue
    const works = pendingWork(new World(w.root, user, member, w.team))
    const ids = works.flatMap(({ payments, doc }) => (payments.length ? payments.map(({ id }) => id) : [doc.id]))
    expect(ids.length, `work of ${member.name} at one desk each`).toBe(new Set(ids).size)
    for (const id of ids) waiting.delete(id)
  }
  expect(
    [...waiting].map((id) => w.find(id)),
    'what nobody can decide',
  ).toEqual([])
  const empty = w
    .all('RentCollect')
    .filter(({ id, status }) => status !== approvalStates.rejected && !sheetLines(w, id).length)
  expect(empty, 'sheets without bills').toEqual([])
}

/** Checks the totals of workbench, boards and reports against the records behind them. */
function totalsAgree({ w, ask }: TestService) {
  for (const [timeFlag, type] of [
    [1, 0],
    [5, 1],
  ] as const) {
    const open = [1, 2].map((way) => showAmount(sum(boardDues(w, way as 1 | 2, timeFlag).map((due) => due.open))))
    const { amountShoundIn, amountShoundOut } = ask(newfunctionApi.getListStaticAgreementBillData, { type })
    const { amount } = ask(newfunctionApi.getShowPannelStaticAgreementBillNew, { timeFlag, pageSize: 1 })
    expect([amountShoundIn, amountShoundOut, showAmount(amount)], 'workbench and boards').toEqual([...open, open[0]])
  }
  const { inAmountVal, retList } = ask(leaseBaseApi.getPageStaticFlowByCompany)
  const held = sum(w.all('RentAccount').map((account) => balance(w, account, w.today)))
  expect([sum(retList.map((company: Doc) => company.inAmountVal)), inAmountVal], 'funds of all companies').toEqual([
    held,
    held,
  ])
  const query = { yearMonth: w.today.slice(0, 7), tagType: 10, type: 1 }
  const { totalMoney, thisYearListRet } = ask(leaseBaseApi.financeReportForms, query)
  expect(sum(thisYearListRet), 'days of the finance report').toBe(totalMoney)
}
/** Checks that the companies' worth has changed only by their profit and the dividends. */
function profitIsOwn({ w, ask }: TestService) {
  const earned = sum(earnings(w, {}).map(({ direction, amount }) => (direction === 1 ? amount : -amount)))
  const parts = moneyChanges(w).flatMap(({ parts }) => parts)
  const handedOut = sum(parts.map(({ is, amount }) => (is === 'dividend' ? amount : 0)))
  const held = w.all('RentAccount').map((account) => openingBalance(w, account))
  const owed = loansAndDeposits(w).map((one) => (one.is === 'lent' ? owedOn(one, '') : -owedOn(one, '')))
  expect(ask(leaseBaseApi.getPageStaticFlowByCompany).surplusAmountVal, 'what the companies are worth').toBe(
    sum([...held, ...owed, earned, handedOut]),
  )
}

/** Checks that the deposits by building are those that the companies owe, less those that they have placed. */
function depositsAgree({ ask }: TestService) {
  const { depositAmountVal, placedAmountVal } = ask(leaseBaseApi.getPageStaticFlowByCompany)
  const rows = [1, 2, 3].flatMap((groupType) => ask(appApi.depositReportGroupByBuilding, { groupType }))
  expect(sum(rows.map(({ surAmount }: Doc) => surAmount)), 'deposits').toBe(minus(depositAmountVal, placedAmountVal))
}

const rules = [
  billsAddUp,
  settlementsCome,
  loansAreWhole,
  interestRuns,
  endsAreEnds,
  latenessHasGrace,
  roomsAreLetOnce,
  accountsHold,
  somebodyDecides,
  totalsAgree,
  profitIsOwn,
  depositsAgree,
]

/** Makes payments need two approvals, the second one by a single person. */
function approveTwice({ w, does }: TestService, approver: string) {
  const levels = [{ empIds: [] }, { empIds: [approver] }]
  const steps = { 102: levels, 104: levels, 108: [...levels, { empIds: [], flowFlag: 1 }], 109: levels }
  does(() => Object.entries(steps).map(([id, levels]) => w.add('RentProcess', { processId: Number(id), levels })))
}

/** Describes a step for the report of a failure, with the kind and the last digits in place of each id. */
const told = ({ w }: TestService, name: string, body: object) =>
  `${name}: ${JSON.stringify(body)}`
    .replace(/\d{14}(\d{5})/g, (id, end: string) => `${w.find(id)?.kind ?? ''} ${end}`.trim())
    .slice(0, 400)

/** `SEEDS=200 npx vitest run service/books.test.ts` tries 200 random sequences, `SEED=57` repeats one. */
const { SEED, SEEDS = 3 } = process.env
const seeds = SEED ? [Number(SEED)] : Array.from({ length: Number(SEEDS) }, (_, index) => index + 1)

/** the steps that concern a contract's end */
const leaving = /^(end|settle|.*settlement|take back|correct|waive|collect|receive rent|delete a flow|days pass)/

/** Takes random steps, with `only` those around one contract's end, and checks all rules after each. */
async function work(service: TestService, seed: number, only?: string) {
  const colleague = service.signIn('member')
  if (seed % 3) approveTwice(service, seed % 3 === 1 ? service.w.member!.id : service.id('staff.finance'))
  const luck = chances(seed)
  const all = ways(service, luck, only).filter(([name]) => !only || leaving.test(name))
  const story: string[] = []
  const faults = vi.spyOn(console, 'error')
  service.ask(newfunctionApi.getStaticAgreementBill) // begins the day
  const held = [...rules, pastStays(service), settlementsPay(service), dayOfPaymentCounts(service)]
  /** the number of requests in a step that changed something */
  let agreed = 0
  const submitted: { day: string; send: () => Answer }[] = []
  /** Sends a request twice, as browsers and people do after a lost answer. */
  function twice({ answer }: Pick<TestService, 'answer'>, [endpoint, body]: Request, number: string) {
    const send = () => answer(endpoint, body, number)
    const answered = send()
    const { changes } = service.w.store
    if (answered.code !== 200 || !changes.length) return answered
    agreed++
    expect(send()).toEqual(answered)
    expect(service.w.store.changes, 'what is sent again').toBe(changes)
    submitted.push({ day: service.w.today, send })
    return answered
  }
  for (let step = 0; step < 100; step++) {
    const [name, way] = luck.one(all)!
    const request = way()
    if (!request) continue
    const body = JSON.parse(JSON.stringify(request[1])) as object
    const line = told(service, name, body)
    // sometimes a colleague who hasn't seen it yet does the same
    const people = [service, ...(luck.next() < 0.2 ? [colleague] : [])]
    agreed = 0
    const answers = people.map((one) => twice(one, [request[0], body], `${step}`))
    const done = answers.some(({ code }) => code === 200)
    if (done) story.push(line)
    try {
      expect(
        answers.map(({ msg }) => msg),
        line,
      ).not.toContain('系统处理失败')
      expect(faults, 'what a day brings').not.toHaveBeenCalled()
      if ('seen' in body) expect(agreed, `${line}: decisions on the same`).toBeLessThan(2)
      if (done) for (const rule of held) rule(service)
    } catch (error) {
      throw new Error(`seed ${seed}: ${(error as Error).message}\n${story.join('\n')}`, { cause: error })
    }
  }
  const store = await service.restart()
  const { changes } = store
  for (const { day, send } of submitted) if (day > addDays(service.w.today, -7)) send()
  expect(store.changes, 'what is sent again after a restart').toBe(changes)
}

test.each(seeds)('the books balance after every step, in whatever order people work (seed %i)', async (seed) =>
  work(await openService(), seed),
)

/** Signs a contract on which everything is due since September: rent, fees and, on a lease, late charges. */
function inArrears(service: TestService, side: Side) {
  const { w, ask, id } = service
  const { today } = w
  const rooms: Doc[] = ask(leaseApi.listOptionHouseList, {
    optionUseFlag: side === 'lease' ? 1 : 2,
    fkCompanyId: id('company.main'),
  })
  const room = rooms.at(-1)!
  const [detail, plan, add, dataType] =
    side === 'lease'
      ? ([leaseApi.detailRentAgreement, leaseApi.createAgreenPrevBill, leaseApi.addRentAgreement, 101] as const)
      : ([leaseApi.detailRentContract, leaseApi.createPrevBill, leaseApi.addRentContract, 100] as const)
  const form = {
    ...ask(detail, { reqId: id(side === 'lease' ? 'lease.main' : 'contract.main') }),
    begDate: '2026-09-01',
    endDate: '2027-08-31',
    signDate: '2026-09-01',
    fkPredId: '',
    periodVal: 1,
    periodUnit: 1,
    priceIssue: 3000,
    deposit: 6000,
    propertyPrice: 4,
    garbagePrice: 50,
    otherAmount: 200,
    commAmount: 500,
    delayAmount: 10,
    configDelayDay: 2,
    freeMonthNum: 0,
    preYearMonthNum: 0,
    housingFormList: [{ fkHousingId: room.id, fkHousingName: room.houseNo, fkHousingSize: room.houseSize }],
    fkCompanyId: room.fkCompanyId,
  }
  w.clock.set('2026-09-01')
  const contract = ask(add, { ...form, id: '', billFormList: ask(plan, form) })
  ask(leaseApi.saveBatchSubmit, { operaType: 1, dataType, ids: [contract.id] })
  w.clock.set(today)
  return contract.id as string
}

test.each(seeds.flatMap((seed) => (['lease', 'owner'] as const).map((side) => [side, seed] as const)))(
  'no money is lost when the contract of a %s in arrears ends, in whatever order it is settled (seed %i)',
  async (side, seed) => {
    const service = await openService()
    await work(service, seed, inArrears(service, side))
  },
)

/** What some teams have, owe and earn together, today and in each month. */
function together(teams: TestService[]) {
  const figures = teams.flatMap(({ ask }) => {
    const { retList, ...today } = ask(leaseBaseApi.getPageStaticFlowByCompany)
    const months = ['2024', '2025', '2026'].flatMap((yearMonth) =>
      ask(leaseBaseApi.getListFlowGraphByAccount, { account: '', yearMonth }).flatMap(({ time, ...amounts }: Doc) =>
        Object.entries(amounts).map(([name, amount]) => [`${name} ${yearMonth} ${time}`, amount]),
      ),
    )
    const earned = sum(retList.map((company: Doc) => company.surplusAmountVal))
    return [...Object.entries(today), ['earned', earned], ...months] as [name: string, amount: number][]
  })
  const named = groupBy(figures, ([name]) => name)
  return Object.fromEntries(named.map((some) => [some[0]![0], sum(some.map(([, amount]) => amount))]))
}

/** Two teams as their administrator sees them, and a way for an operator to move companies between them. */
async function twoTeams() {
  const service = await openService()
  const { w, ask, does, signIn } = service
  const [here, there] = [w.team, service.id('team.second')!]
  ask(mobileApi.changeEnterprise, { id: there })
  const teams = [service, { ...service, ...signIn('admin') }]
  ask(mobileApi.changeEnterprise, { id: here })
  const operator = signIn('operator')
  does(() => joinTeam(w.root, operator.w.user, there))
  const moveTo = (to: string, fkCompanyId: unknown) => {
    operator.ask(mobileApi.changeEnterprise, { id: to === here ? there : here })
    const { fullName: ddEnterpriseName } = operator.ask(mobileApi.enterpriseDetail, { id: to })
    const { code } = w.root.all('Code').at(-1)!
    operator.ask(workOvertimeApi.dataToEnt, { fkCompanyId, ddEnterpriseId: to, ddEnterpriseName, code })
  }
  return { ...service, teams, here, there, moveTo }
}

test.each(['company.main', 'company.second'])('a move of %s to another team, and back, changes no sum', async (key) => {
  const { w, answer, does, id, teams, here, there, moveTo } = await twoTeams()
  const [main, other] = ['company.main', 'company.second'].map((name) => id(name)!)
  const open = bills(w, {}, ['RentAgreementBill']).filter((bill) => amounts(w, bill).open > 500)
  const credit = open.find(({ doc, direction }) => doc.type === 4 && direction === 2)!
  const rentOf = (company: unknown) =>
    open.find(({ doc, companyId }) => doc.type !== 4 && companyId === company)!.doc.id
  does(() => {
    // an account that is newer than its first money, which belongs to the other company
    const { id: fkAccountId } = w.add('RentAccount', { name: '新开户', type: 1, status: 1, fkCompanyId: main })
    const project = w.by('RentProject', 'fkCompanyId', main)[0]!
    const deduction = { planAmount: 0, deductionAmount: 200, deductionBillId: credit.doc.id }
    const paid = [
      registerPayment(w, rentOf(other), { planAmount: 300 }),
      registerPayment(w, rentOf(credit.companyId === main ? other : main), deduction),
    ]
    for (const { id, payAmount } of paid) {
      w.put('Payment', id, { stage: 'book', fkProjectId: project.id })
      decidePayments(w, 'book', [id], {
        agree: true,
        cashDate: '2026-09-15',
        fkAccountId: payAmount ? fkAccountId : '',
      })
    }
  })
  // contracts whose earlier money the former company has
  const way = { fromFkCompanyId: main, toFkCompanyId: other, adjustPic: 'a.png' }
  const rooms = w.by('RentHousing', 'fkCompanyId', main).filter(({ type }) => type === 2)
  const handed = rooms.filter((room) => answer(mobileApi.saveBatchAdjustHouse, { ...way, ids: [room.id] }).code === 200)
  expect(handed.length).toBeGreaterThan(9)
  // and a paid sheet with nothing but such contracts
  const line = w.all('Payment').find(({ sheetId, stage }) => sheetId && stage === 'done')!
  const fkCompanyId = billOf(w, line.billId).companyId === main ? other : main
  does(() => w.put('RentCollect', line.sheetId, { fkCompanyId }))

  const before = together(teams)
  for (const to of [there, here]) {
    moveTo(to, id(key))
    expect(together(teams)).toEqual(before)
    for (const team of teams) for (const rule of rules) rule(team)
  }
})
