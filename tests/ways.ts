/*
 * Turns a seed into a repeatable stream of choices, and uses it to make up requests such as people
 * send when they handle money. A way looks at the service's present records, picks one or a few,
 * and returns an endpoint with a body; sending that is left to the caller. If there is nothing to
 * act on, most ways return a falsy value instead. The helpers `desk`, `sheets`, `any` and `gather`
 * build ways of the same shape, and the table at the end names them. All draws come from one
 * shared state, so the same seed gives the same run only if records and calls come in the same
 * order.
 */
import type { Endpoint } from '../src/api/endpoints'
import { extraBillApi } from '../src/api/extraBillApi'
import { leaseApi } from '../src/api/leaseApi'
import { leaseBaseApi } from '../src/api/leaseBaseApi'
import { mobileApi } from '../src/api/mobileApi'
import { newfunctionApi } from '../src/api/newfunctionApi'
import { workOvertimeApi } from '../src/api/workOvertimeApi'
import type { Side } from '../src/records/billPlan'
import { addDays } from '../src/records/term'
import { groupBy } from '../src/utils/groupBy'
import { minus, sum } from '../src/utils/money'
import { amounts, billOf, bills, type Bill } from '../service/model/bills'
import { billsOf, sides } from '../service/model/contractBills'
import { formerLeaseCredit } from '../service/model/contracts'
import { depositOf } from '../service/model/refunds'
import type { TestService } from './service'

type Row = Record<string, any>
/**
 * An endpoint and the body for it, in the order in which `ask` takes them.
 */
export type Request = readonly [Endpoint<any>, object]

/** Random choices that are the same for the same seed. */
export function chances(seed: number) {
  // A multiplicative generator modulo 2147483647. The seed must be a whole number other than 0 or
  // a multiple of the modulus, since a state of 0 would stay 0. Products of state and 48271 stay
  // below 2^53 and so are exact. Seed 1 gives state 69621, and the first `next()` then gives
  // 1213191644 / 2147483647, about 0.565.
  let state = (seed * 69621) % 2147483647
  const next = () => (state = (state * 48271) % 2147483647) / 2147483647
  // `next()` stays below 1, so the index never reaches the length. An empty list gives undefined,
  // but still uses up one draw.
  const one = <Item>(items: readonly Item[]) => items[Math.floor(next() * items.length)]
  // Takes one to four neighbouring rows from a random start, fewer if the list ends first: of 10
  // rows, start 8 and length 4 give the last 2. An empty list gives an empty result.
  const some = (rows: Row[]) => {
    const from = Math.floor(next() * rows.length)
    return rows.slice(from, from + 1 + Math.floor(next() * 4))
  }
  // Numbers and texts are mixed on purpose of the draw: a separator, fractions below a cent, a
  // huge sum, a negative one, zero, nothing and plain letters. Whoever computes with a result of
  // `part` must expect a value that is no number.
  const odd = ['1,000', 0.005, '0.014999', '999999999999.99', -1, 0, '', null, '1e3', 'abc']
  /** a part of an amount, or sometimes a typical typing mistake */
  const part = (most: number) => (next() < 0.1 ? one(odd) : Math.max(1, Math.round(next() * most * 100)) / 100)
  // These four share `state`, so one more draw anywhere shifts all later choices. Apart from the
  // odd values, `part` gives whole cents and at least 0.01: with `most` 50 and a draw of 0.5 it
  // gives 25, and with `most` 0 it gives 0.01.
  return { next, one, some, part }
}

/**
 * The things that people do with money, by name: each on rows that are listed at that moment or, too late, on any. With
 * `only`, all of them concern that contract and its bills.
 */
export function ways(
  { w, id, ask }: TestService,
  { next, one, some, part }: ReturnType<typeof chances>,
  only?: string,
) {
  // A record belongs to the contract if it is the contract itself or points to it by `contractId`
  // or `masterId`. Without `only` everything passes; with it, a missing record counts as an empty
  // one and fails.
  const wanted = (doc: Row = {}) => !only || [doc.id, doc.contractId, doc.masterId].includes(only)
  // Asks for up to 1000 rows at once, so that the choice is not limited to a short first page.
  // Listed rows may lack the links that `wanted` needs, so with `only` the stored record of the
  // same id is checked instead.
  const rowsOf = (endpoint: Endpoint<any>, query: object): Row[] =>
    ask(endpoint, { ...query, pageSize: 1000 }).filter((row: Row) => !only || wanted(w.find(row.id)?.doc))
  const idsOf = (rows: Row[]) => rows.map((row) => row.id)
  // Taken from the same rows as `idsOf`, so the two lists match position by position; filter the
  // rows before calling either, not the results.
  const seenIn = (rows: Row[]) => rows.map((row) => row.seen)
  /** on an account of any company */
  const decision = () => {
    // Needs at least one account to exist, as the `!` hides an undefined from an empty list.
    const fkAccountId = one(w.all('RentAccount'))!.id
    // About three of four decisions carry the number 3, the others the text '4', so endpoints get
    // a status in both types.
    return { status: next() < 0.75 ? 3 : '4', memo: '', cashDate: w.today, fkAccountId, picPaths: 'a.png' }
  }
  const receivable = (): Row[] =>
    ask(newfunctionApi.getShowPannelStaticAgreementBillNew, { timeFlag: 1 }).dataList.flatMap(
      (row: Row) => row.itemList,
    )
  // Picks a bill of this kind that still has something open and that `fits` accepts, or gives
  // undefined if there is none. `fits` comes last, so it is only asked about bills that passed the
  // other checks.
  const open = (kind: string, fits = (_: Bill) => true) =>
    one(bills(w, {}, [kind]).filter((bill) => wanted(bill.doc) && amounts(w, bill).open > 0 && fits(bill)))

  /** collects money on a bill, often registered some days later */
  const collection = ({ doc }: Bill, money: object) => {
    // The draw gives 0 to 19 days, so the date is today or earlier, never ahead.
    const payDate = addDays(w.today, -Math.floor(next() * 20))
    return [leaseApi.saveRentAgreementBillPayNew, { fkAgreementBillId: doc.id, payDate, ...money }] as const
  }

  /** decides some rows of a queue, given its list and the endpoint of the decision */
  const desk =
    (list: Endpoint<any>, query: object, decide: Endpoint<any>, more = (_: Row[]): object => ({})) =>
    () => {
      // The list is read when the way is run, not when the table is built, so the rows are
      // current. With no rows the result is 0, which is why the table's type allows it. In the
      // body later parts win: for 'check rent' the query's status 1 selects the rows, is then
      // replaced by the decision's status, and `more` finally sets `cashDate` to undefined.
      const rows = some(rowsOf(list, query))
      return (
        rows.length &&
        ([decide, { ...query, ...decision(), ids: idsOf(rows), seen: seenIn(rows), ...more(rows) }] as const)
      )
    }
  const sheets = (queryType: number, decide: Endpoint<any>) => () => {
    // One sheet is decided at a time, while `desk` decides up to four rows.
    const sheet = one(rowsOf(leaseApi.getPageListAuditCollect, { queryType }))
    if (!sheet) return
    // The stage decides which lines a sheet is asked for: 50 and 60 use the bills' list, 65 and 70
    // the payments' list.
    const list = queryType < 65 ? leaseApi.getPageListRentCollectBill : leaseApi.getPageListRentCollectBillPay
    // Stage 60 names lines whenever the sheet has some. The other stages do so in about three of
    // ten cases, and otherwise send an empty `itemList`, which decides on the sheet without naming
    // lines.
    const lines = queryType === 60 || next() < 0.3 ? some(rowsOf(list, { fkCollectId: sheet.id })) : []
    // Mostly the line's own amount is confirmed. Otherwise the sum is drawn up to
    // `flowAmountEnable`, or is one of the odd values.
    const amount = (line: Row) => (next() < 0.4 ? part(line.flowAmountEnable) : line.amount)
    const itemList = lines.map((line) => ({ billId: line.id, auditAmount: amount(line) }))
    return [decide, { ...decision(), seen: [sheet.seen], collectList: [{ collectId: sheet.id, itemList }] }] as const
  }
  /** does something to a record, mostly to one that it fits, and often to one of the newest */
  const any =
    (
      kind: string,
      endpoint: Endpoint<any>,
      body = (doc: Row): object => ({ reqId: doc.id }),
      fits: (doc: Row) => boolean = () => true,
    ) =>
    () => {
      // About one record in ten passes without being asked whether it fits, which yields the
      // requests that come too late. There is a draw for each wanted record, so the number of
      // records also influences the later choices.
      const docs = w.all(kind).filter((doc) => wanted(doc) && (next() < 0.1 || fits(doc)))
      // The last ten of the list count as the newest. With ten records or fewer both branches
      // choose from the same ones.
      const doc = one(next() < 0.5 ? docs.slice(-10) : docs)
      // `body` runs only if a record was found, so the callbacks in the table can rely on getting
      // one.
      return doc && ([endpoint, body(doc)] as const)
    }
  // Builds a condition for `any`: `at(2, 3)` accepts a record with status 2 or 3. The comparison
  // is strict, so a status kept as text would not match.
  const at =
    (...states: number[]) =>
    ({ status }: Row) =>
      states.includes(status)
  const ending = ({ abortDate }: Row) => Boolean(abortDate)
  // Looks at the contract of a bill, not at the bill's own status. A bill whose contract is not
  // found does not count as unlocked.
  const unlocked = ({ contractId }: Row) => w.find(contractId)?.doc.status === 1
  // The state is that of the whole wage sheet to which this one wage belongs, so all wages of a
  // sheet can be changed or none.
  const unsent = ({ fkWageBillId }: Row) => at(1, 4)(w.need('RentWageBill', fkWageBillId))
  // The same `operaType` and `dataType` serve to list the candidates and to submit them. The
  // answer holds its rows under a key made from the type, as `data201` for rents.
  const gather = (dataType: number) => () => {
    const batch = { operaType: 2, dataType }
    const rows = some(ask(leaseApi.getPageListBatchOperaData, batch)[`data${dataType}`])
    // Three in ten rows get an amount of their own, mostly below what is payable, so that one
    // sheet can mix full and partial sums.
    const amount = (row: Row) => (next() < 0.3 ? part(row.payAmount) : row.payAmount)
    const childList = rows.map((row) => ({ id: row.id, newAmount: amount(row) }))
    const sheet = { ...batch, summaryName: '汇总', status: next() < 0.3 ? 1 : 2 }
    return [leaseApi.saveBatchSubmit, { ...sheet, childList, ids: idsOf(rows) }] as const
  }
  // Serves as `more` for `desk`. Half of the time the amounts are left out by an empty list, else
  // every chosen row gets its own drawn amount.
  const agreedTo = (rows: Row[]) => ({
    itemList: next() < 0.5 ? rows.map((row) => ({ billId: row.id, auditAmount: part(row.amount) })) : [],
  })

  // Only the company and the rooms are carried over from the earlier lease; `lease` fills in the
  // rest from its template.
  const partsOf = ({ fkCompanyId, housingFormList }: Row) => ({ fkCompanyId, housingFormList })
  /** a lease for a year on the terms of an existing one; often paid in advance, and signed on any day */
  const lease = (terms: Row, begDate = addDays(w.today, 1)) => {
    // Both the first and the last day count, so 364 days make a year of 365: from 1 January 2025
    // to 31 December 2025. When `begDate` lies in the past, signing today means signing after the
    // start.
    const term = { begDate, endDate: addDays(begDate, 364), signDate: next() < 0.5 ? begDate : w.today }
    const ahead = { payConfigType: 1, payConfigValDayType: 1, payConfigValDay: one([0, 15, 40]) }
    const late = { delayAmount: one([0, 50]), configDelayDay: one([1, 7]) }
    // A fixed sample lease serves as template, so that a new one has all fields the form needs.
    const main = ask(leaseApi.detailRentAgreement, { reqId: id('lease.main') })
    // Later parts win, so the order matters: the template comes first, the rooms and company in
    // `terms` replace its own, and the dates come last. The bills are then asked for with this
    // same form, which keeps them in line with the new dates.
    const form = { ...main, ...ahead, ...late, ...terms, ...term }
    return [
      leaseApi.addRentAgreement,
      { ...form, id: '', billFormList: ask(leaseApi.createAgreenPrevBill, form) },
    ] as const
  }
  /** The lines of a settlement: often the whole paid deposit is returned, and some or all open bills are settled. */
  const fees = (side: Side, contractId: string) => {
    // The other half of the time the sum is independent of what was paid, and can be more than the
    // deposit.
    const amount = next() < 0.5 ? depositOf(w, side, contractId) : part(5000)
    // Bills of types 1 and 4 are left out, and so are those with nothing open. This `open` hides
    // the outer function of that name within `fees`.
    const open = billsOf(w, side, contractId)
      .map((doc) => billOf(w, doc.id))
      .filter((bill) => ![1, 4].includes(bill.doc.type) && amounts(w, bill).open > 0)
    // Open bills with the same fee item become one line, and about half of these groups are taken.
    // If two bills have 100 and 50 open, the line is 150, or else a sum drawn up to 180, which may
    // exceed the debt.
    const arrears = groupBy(open, ({ feeItemId }) => feeItemId)
      .filter(() => next() < 0.5)
      .map((some) => {
        const due = sum(some.map((bill) => amounts(w, bill).open))
        return { id: some[0]!.feeItemId, name: '欠款', amount: next() < 0.5 ? due : part(due * 1.2) }
      })
    // A kept deposit is booked on the refund item of the opposite side. The amount is drawn here
    // even if the line is left out below.
    const kept = { id: sides[side === 'lease' ? 'owner' : 'lease'].refund, name: '没收押金', amount: part(3000) }
    const due = [
      ...(next() < 0.2 ? [kept] : []),
      ...(next() < 0.5 ? [{ id: '2', name: '水费', amount: part(5000) }] : []),
      ...arrears,
    ]
    // The deposit's line is there in every settlement, while `due` may be empty.
    const back = [
      { id: sides[side].refund, name: '押金', amount },
      ...(next() < 0.3 ? [{ id: '3', name: '退还租金', amount: part(3000) }] : []),
    ]
    // What is due comes in from a tenant but goes out to an owner, so the two lists change places
    // with the side.
    const [inFeeItemList, outFeeItemList] = side === 'lease' ? [due, back] : [back, due]
    return { inFeeItemList, outFeeItemList, letOff: next() < 0.2 }
  }
  /** a date some days ago or ahead */
  const aroundToday = () => addDays(w.today, Math.floor(next() * 80) - 20)
  // Takes the side first and the contract second, so that `settle('lease')` fits as a `body` for
  // `any`. The `id` here is the contract's and hides the service's function `id`, as in many
  // callbacks below.
  const settle =
    (side: Side) =>
    ({ id }: Row) => ({ id, abortDate: w.today, ...fees(side, id) })

  // Building this table makes one draw already, for the kind of bill under 'take back a
  // settlement', which then stays fixed for this table. The other draws wait until a way is run.
  const all: Record<string, () => Request | undefined | 0> = {
    'days pass'() {
      // The clock moves 1 to 20 days as soon as the way is run, before its request is sent.
      w.clock.set(addDays(w.today, 1 + Math.floor(next() * 20)))
      return [newfunctionApi.getStaticAgreementBill, {}]
    },
    'collect on several bills'() {
      // Unlike in `desk`, an empty choice is not held back here: the request then goes out with an
      // empty `formList`.
      const rows = some(receivable())
      const formList = rows.map((row) => ({ fkAgreementBillId: row.id, totalAmountSurplus: row.totalAmountSurplus }))
      const total = sum(rows.map((row) => row.totalAmountSurplus))
      // Half of the time the payment covers all chosen bills exactly; otherwise it usually leaves
      // some of them partly unpaid.
      const amountPlan = next() < 0.5 ? total : part(total)
      return [newfunctionApi.saveRentAgreementBillPayNew, { formList, payDate: w.today, amountPlan, commission: 0.6 }]
    },
    collect() {
      const bill = open('RentAgreementBill')
      return bill && collection(bill, { planAmount: part(amounts(w, bill).open) })
    },
    'collect with a deduction'() {
      // The credit comes from the lease that the bill belongs to, and counts as 0 where there is
      // no deduction.
      const credit = ({ masterId }: Bill) =>
        formerLeaseCredit(w, w.need('RentAgreement', masterId)).deductionAmount ?? 0
      const bill = open('RentAgreementBill', (bill) => credit(bill) > 0)
      if (!bill) return
      const due = amounts(w, bill).open
      // The deduction is drawn up to the smaller of debt and credit. With 800 due and a credit of
      // 300 it is at most 300; if 200 is drawn, the payment is 0, a part of 800, or the remaining
      // 600. The middle choice can therefore exceed the bill together with the deduction.
      const deductionAmount = part(Math.min(due, credit(bill)))
      // often nothing else is paid, or all the rest
      return collection(bill, { planAmount: one([0, part(due), minus(due, deductionAmount)]), deductionAmount })
    },
    'receive rent': desk(leaseBaseApi.getPageList, { status: 0 }, leaseBaseApi.receiveRentFlowNew),
    'check rent': desk(leaseBaseApi.getPageList, { status: 1 }, leaseBaseApi.receiveRentFlowNew, () => ({
      cashDate: undefined,
    })),
    ...Object.fromEntries(
      [0, 1].flatMap((submitFlag) =>
        Object.entries({
          collections: desk(
            leaseBaseApi.getPageListRentAgreementBillPay,
            { submitFlag },
            leaseBaseApi.payBillAgreementNew,
          ),
          groups: desk(newfunctionApi.getcollectList, { submitFlag }, newfunctionApi.payBillAgreementNew),
          others: desk(extraBillApi.getPageListRentOtherBillPay, { submitFlag }, extraBillApi.payBillOtherNew),
          decoration: desk(
            extraBillApi.getPageListRentNovationBillPay,
            { submitFlag },
            extraBillApi.payBillNovationNew,
          ),
        }).map(([name, way]) => [`${submitFlag ? 'book' : 'approve'} ${name} by levels`, way]),
      ),
    ),
    'pay owners': desk(leaseBaseApi.getPageListFlow, { code: 913 }, leaseBaseApi.payRentFlow),
    'choose an account': desk(
      leaseBaseApi.getPageListFlow,
      { code: 914 },
      leaseBaseApi.updateRentFlowAccount,
      ([row]) => ({
        id: row!.id,
        status: one([1, 2]),
      }),
    ),
    'check owners’ payments': desk(leaseBaseApi.getPageListFlow, { code: 920 }, leaseBaseApi.updateRentFlowStatus),
    'correct a collection'() {
      const row = one(rowsOf(leaseApi.listAccountRentPay, { queryType: 71 }))
      return row && [leaseBaseApi.editRentAgreementBillPay, { billId: row.id, planAmount: part(row.planAmount) }]
    },
    'take back a collection': any(
      'Payment',
      newfunctionApi.agreementBillPayCancel,
      undefined,
      ({ billId, cashDate }) => !cashDate && w.find(billId)?.kind === 'RentAgreementBill',
    ),
    'delete a flow': any(
      'Payment',
      workOvertimeApi.delOhterFlow,
      ({ id }) => ({ reqId: id, note: '记错账户' }),
      ({ cashDate }) => Boolean(cashDate),
    ),
    'waive a tenant’s bill': any('RentAgreementBill', newfunctionApi.editRentAgreementBill, ({ id }) => ({ id })),
    'waive an owner’s bill': any('RentContractBill', newfunctionApi.editRentContractBill, ({ id }) => ({ id })),

    'gather deposits': gather(200),
    'gather rents': gather(201),
    'gather property fees': gather(210),
    'gather owners’ settlements': gather(202),
    'gather tenants’ settlements': gather(220),
    'withdraw a sheet': any('RentCollect', newfunctionApi.collectPayCancel, undefined, at(2, 3)),
    'delete a sheet': any(
      'RentCollect',
      leaseApi.saveCollectProperty,
      ({ id }) => ({ operaType: 3, fkCollectId: id }),
      at(1, 4),
    ),
    'approve sheets': sheets(50, leaseApi.saveBatchBillAuditCollect),
    'put forward lines': sheets(60, leaseApi.saveBatchBillAuditCollectLast),
    'approve lines': sheets(65, leaseApi.saveBatchPayAuditCollect),
    'pay sheets': sheets(70, leaseApi.saveBatchPayAuditCollectFlow),

    'sign a lease'() {
      const room = one(rowsOf(leaseApi.listOptionHouseList, { optionUseFlag: 1, fkCompanyId: id('company.main') }))
      if (!room) return
      const housingFormList = [{ fkHousingId: room.id, fkHousingName: room.houseNo, fkHousingSize: room.houseSize }]
      const terms = { housingFormList, fkCompanyId: room.fkCompanyId, fkPredId: '' }
      if (next() < 0.7) return lease(terms)
      // a lease that began long ago, and was paid outside the system until now
      const days = Math.floor(next() * 300)
      // The same number sets both the start and `begDateAfterDayNum`, so they agree. With 120 days
      // the lease began 120 days ago and ends 244 days from now.
      return lease({ ...terms, begDateAfterDayNum: days }, addDays(w.today, -days))
    },
    'sign with an owner'() {
      const room = one(rowsOf(leaseApi.listOptionHouseList, { optionUseFlag: 2 }))
      if (!room) return
      const housingFormList = [{ fkHousingId: room.id, fkHousingName: room.houseNo, fkHousingSize: room.houseSize }]
      // The contract began 40 days ago, begins today, or begins in 10 days, but ends 700 days from
      // today in all three cases.
      const [begDate, endDate] = [addDays(w.today, one([-40, 0, 10])!), addDays(w.today, 700)]
      const main = ask(leaseApi.detailRentContract, { reqId: id('contract.main') })
      const form = { ...main, housingFormList, begDate, endDate, signDate: w.today, payConfigValDay: 30 }
      return [leaseApi.addRentContract, { ...form, id: '', billFormList: ask(leaseApi.createPrevBill, form) }]
    },
    'renew a lease'() {
      const before = one(w.by('RentAgreement', 'status', 2))
      const link = next() < 0.5 ? 'reletAgreementId' : 'replaceAgreementId'
      // The new lease starts on the day after the old one ends, so the terms don't overlap. An
      // early end counts before the agreed one: with an `abortDate` of 30 June it starts on 1
      // July, whatever `endDate` says.
      return before && lease({ ...partsOf(before), [link]: before.id }, addDays(before.abortDate || before.endDate, 1))
    },
    'adjust a draft’s bill': any(
      'RentAgreementBill',
      leaseApi.updateRentAgreementBillAmount,
      (bill) => ({
        fkAgreementBillId: bill.id,
        totalAmountReal: part(bill.totalAmountAble),
      }),
      unlocked,
    ),
    'lock a lease': any(
      'RentAgreement',
      leaseApi.saveBatchSubmit,
      ({ id }) => ({
        operaType: 1,
        dataType: 101,
        ids: [id],
      }),
      at(1),
    ),
    'lock an owner’s contract': any(
      'RentContract',
      leaseApi.saveBatchSubmit,
      ({ id }) => ({
        operaType: 1,
        dataType: 100,
        ids: [id],
      }),
      at(1),
    ),
    'unlock a lease': any('RentAgreement', newfunctionApi.editTreaty, ({ id }) => ({ reqId: id, type: 1 }), at(2)),
    'delete a lease': any('RentAgreement', leaseApi.deleteRentAgreement, undefined, at(1)),
    'end a lease': any(
      'RentAgreement',
      leaseApi.updateRentAgreementStatus,
      ({ id }) => ({
        reqId: id,
        abortDate: aroundToday(),
      }),
      at(2),
    ),
    'end an owner’s contract': any(
      'RentContract',
      leaseApi.updateRentContractStatus,
      ({ id }) => ({
        reqId: id,
        abortDate: aroundToday(),
      }),
      at(2),
    ),
    'take back the end of a lease': any(
      'RentAgreement',
      leaseApi.updateRentAgreementStatus,
      ({ id }) => ({ reqId: id, status: 2 }),
      ending,
    ),
    'take back the end of an owner’s contract': any(
      'RentContract',
      leaseApi.updateRentContractStatus,
      ({ id }) => ({ reqId: id, status: 2 }),
      ending,
    ),
    'settle a lease': any('RentAgreement', newfunctionApi.createRentAgreementBillAbort, settle('lease'), ending),
    'settle an owner’s contract': any(
      'RentContract',
      newfunctionApi.createRentContractBillAbort,
      settle('owner'),
      ending,
    ),
    ...Object.fromEntries(
      (
        [
          ['tenants', 10, leaseBaseApi.auditRentAgreementBill, leaseBaseApi.cashRentAgreementBill],
          ['owners', 20, newfunctionApi.auditRentContractBill, newfunctionApi.cashRentContractBill],
        ] as const
      ).flatMap(([whose, queryType, approve, cash]) => [
        [
          `approve settlements of ${whose}`,
          desk(leaseBaseApi.getPageListRentBillAbort, { code: 70, queryType }, approve),
        ],
        [`pay settlements of ${whose}`, desk(leaseBaseApi.getPageListRentBillAbort, { code: 72, queryType }, cash)],
        [
          `check settlements of ${whose}`,
          desk(newfunctionApi.getPageListFlowByTypeFour, { queryType }, newfunctionApi.updateRentFlowStatusByTypeFour),
        ],
      ]),
    ),
    'correct a settlement'() {
      // Side, query type and endpoint are drawn as one row, since the list, the fees and the
      // correction must all concern the same side.
      const [side, queryType, edit] = one([
        ['lease', 10, leaseBaseApi.editRentAgreementBillAbort],
        ['owner', 20, newfunctionApi.editRentContractBillAbort],
      ] as const)!
      const row = one(rowsOf(leaseBaseApi.getPageListRentBillAbort, { code: 71, queryType }))
      return row && [edit, { billId: row.id, billDate: w.today, ...fees(side, row.contractId) }]
    },
    'take back a settlement': any(
      one(['RentAgreementBill', 'RentContractBill'])!,
      newfunctionApi.otherBillCancel,
      undefined,
      ({ type, status }) => type === 4 && at(2, 3)({ status }),
    ),
    'give a contract to another owner': any('RentContract', newfunctionApi.transferOwner, ({ id }) => ({
      contractId: id,
      ownerId: one(w.all('RentOwner'))!.id,
    })),
    'change an owner’s bank': any('RentOwner', leaseApi.updateOwner, (owner) => ({
      ...owner,
      bankNo: `6217${Math.floor(next() * 1e8)}`,
    })),
    'sell rooms to another company'() {
      const rooms = one(w.all('RentAgreement'))!.housingFormList.map(({ fkHousingId }: Row) => fkHousingId)
      // Either all rooms of one lease move together or a single room of type 2.
      const ids = next() < 0.5 ? rooms : [one(w.by('RentHousing', 'type', 2))!.id]
      // The first room stands for all: its company is given as the seller of the whole list.
      const { fkCompanyId: fromFkCompanyId } = w.need('RentHousing', ids[0])
      // Drawn without regard to the seller, so it can be the company that has the rooms already.
      const toFkCompanyId = id(one(['company.main', 'company.second'])!)
      return [mobileApi.saveBatchAdjustHouse, { ids, fromFkCompanyId, toFkCompanyId, adjustPic: 'a.png' }]
    },
    'delete a room': any(
      'RentHousing',
      newfunctionApi.delectHouse,
      undefined,
      ({ type, agreementStatus }) => type === 2 && !agreementStatus,
    ),
    'change a room’s size': any(
      'RentHousing',
      leaseApi.updateHouse,
      (room) => ({ ...room, houseSize: part(200) }),
      ({ type }) => type === 2,
    ),
    'give leases to a colleague'() {
      const keeper = one(w.all('EnterpriseEmp'))!
      const contractIds = idsOf(some(w.all('RentAgreement')))
      return [newfunctionApi.adjustEmper, { type: 1, fkEnterPriseEmpId: keeper.id, contractIds }]
    },

    'ask for money'() {
      const asked = ['日常维修', '借入本金', '归还借款', '借出本金', '收回借款', '股东分红', '税费', '装修押金']
      // The names above must exist as fee items in the sample data, because the first match is
      // used unchecked.
      const [person, subject] = [w.all('RentPeople')[0]!, w.by('RentFeeItem', 'name', one(asked))[0]!]
      const payee = { objPersonId: person.id, objPersonName: person.name, objPersonType: 10 }
      const feeFormList = [{ ...payee, fkFeeItemId: subject.id, applyAmount: part(3000), otherAmount: 0.01 }]
      const head = { status: 2, type: next() < 0.3 ? 1 : 2, billDate: w.today, fkCompanyId: id('company.main') }
      // Both endpoints take the same body, so the choice between them needs no other fields.
      const add = next() < 0.5 ? leaseBaseApi.addRentOtherBillNew : leaseBaseApi.addRentNovationBill
      return [add, { ...head, feeFormList }]
    },
    'claim what was spent': () => {
      const claim = { applyAmounts: part(3000), applyTime: `${w.today} 09:00:00` }
      return [mobileApi.addExpense, { ...claim, fkCompanyId: id('company.main') }] as const
    },
    'divide a profit': any('RentInvest', leaseApi.addInvest, (before) => ({ ...before, totalAmount: part(9000) })),
    'divide it anew': any('RentInvest', leaseApi.updateInvest, (before) => ({ ...before, totalAmount: part(9000) })),
    'withdraw a request': any('RentOtherBill', newfunctionApi.otherBillCancel, undefined, at(2, 3)),
    'delete a request': any('RentOtherBill', leaseBaseApi.deleteRentOtherBill, undefined, at(1, 4)),
    'correct a request': any(
      'RentOtherBill',
      leaseBaseApi.editRentOtherBill,
      ({ id }) => ({
        id,
        applyAmount: part(3000),
        status: 2,
      }),
      at(1, 4),
    ),
    'approve requests': desk(
      leaseBaseApi.getPageListRentOtherBill,
      { queryType: 20 },
      extraBillApi.auditBillOtherNew,
      agreedTo,
    ),
    'pay requests': desk(leaseBaseApi.getPageListRentOtherFlow, { queryType: 20 }, leaseBaseApi.payRentOtherFlow),
    'receive other money': desk(
      leaseBaseApi.getPageListRentOtherFlow,
      { queryType: 30 },
      leaseBaseApi.receiveRentOtherFlow,
    ),
    'check requests': desk(leaseBaseApi.getPageListRentOtherFlow, { queryType: 21 }, leaseBaseApi.reviewRentOtherFlow),
    'approve decoration': desk(
      leaseBaseApi.getPageListRentNovationBill,
      { queryType: 20 },
      leaseBaseApi.auditRentNovationBill,
      agreedTo,
    ),
    'pay decoration': desk(
      leaseBaseApi.getPageListRentNovationFlow,
      { queryType: 20 },
      leaseBaseApi.payRentNovationFlow,
    ),
    'check decoration': desk(
      leaseBaseApi.getPageListRentNovationFlow,
      { queryType: 21 },
      leaseBaseApi.reviewRentNovationFlow,
    ),

    'lend or borrow'() {
      const [person, company] = [one(w.all('RentPeople'))!, one(w.by('RentCompany', 'type', 1))!]
      const terms = {
        type: one([1, 2]),
        fkCompanyId: company.id,
        begDate: addDays(w.today, -Math.floor(next() * 300)),
        signDate: w.today,
        billDayVal: 10,
        objPersonType: 10,
        objPersonId: person.id,
        objPersonName: person.name,
        repayMethod: one([1, 2, 3, 4, 5]),
        applyAmount: part(50000),
        monthVal: one([1, 3, 12]),
        rateYear: one([0, 4.35]),
        payConfigType: 1,
        payConfigValDayType: 1,
        payConfigValDay: 3,
      }
      return [leaseBaseApi.addRentLend, terms]
    },
    'lock a loan': any('RentLend', leaseBaseApi.lockRentLend, undefined, at(1)),
    'end a loan': any('RentLend', workOvertimeApi.lendZZ),
    'withdraw what a loan pays': any('RentLendBill', newfunctionApi.otherBillCancel, undefined, at(2, 3)),
    'collect or ask for an instalment'() {
      const bill = open('RentLendBill')
      if (!bill) return
      const { doc, direction } = bill
      // Drawn before the direction is looked at, so a bill of direction 2 uses up the same draws
      // though its request sends no amount.
      const planAmount = part(amounts(w, bill).open)
      if (direction === 2) return [leaseBaseApi.updateRentLendBillPayCreateDate, { id: doc.id, interest: doc.interest }]
      // The whole payment is put under `payAmountPlan` and nothing under interest, so the two
      // parts add up to `planAmount`.
      const money = { planAmount, payAmountPlan: planAmount, payAmountInterest: 0 }
      return [leaseBaseApi.saveRentLendBillPay, { fkLendBillId: doc.id, payDate: w.today, ...money }]
    },
    'correct a returned instalment': any(
      'RentLendBill',
      leaseBaseApi.saveRentLendBill,
      ({ id, planAmount, interest }) => {
        const changed = next() < 0.5 ? planAmount : part(planAmount * 2)
        // The total is computed from the changed amount, so that it matches its parts: 500 and an
        // interest of 12.5 give 512.5.
        return { id, operateType: 2, planAmount: changed, interest, amountReal: sum([changed, interest]) }
      },
      at(4),
    ),
    'repay early': any(
      'RentLendBill',
      leaseBaseApi.dealRentLendBill,
      ({ id, planAmount }) => {
        // The amount can be up to twice this instalment, so a repayment may reach beyond it.
        const repaid = { repayType: next() < 0.5 ? 1 : 2, repayAmount: part(planAmount * 2), repayInterest: 10 }
        return { fkLendBillId: id, repayDate: w.today, ...repaid }
      },
      ({ type, status, replacedBy }) => type === 2 && status === 1 && !replacedBy,
    ),
    'approve instalments': desk(
      leaseBaseApi.getPageListRentLendBill,
      { queryType: 30, billType: 2 },
      leaseBaseApi.auditRentLendBill,
      agreedTo,
    ),
    'approve early repayments': desk(
      leaseBaseApi.getPageListRentLendBill,
      { queryType: 30, billType: 5 },
      leaseBaseApi.auditRentLendBill,
      agreedTo,
    ),
    'approve loans': desk(
      leaseBaseApi.getPageListRentLendBill,
      { queryType: 30, billType: 3 },
      leaseBaseApi.auditRentLendBill,
      agreedTo,
    ),
    'pay loans': desk(leaseBaseApi.getPageListRentLendFlow, { queryType: 20 }, leaseBaseApi.payRentLendFlow),
    'receive loans': desk(leaseBaseApi.getPageListRentLendFlow, { queryType: 30 }, leaseBaseApi.receiveRentLendFlow),
    'check loans': desk(leaseBaseApi.getPageListRentLendFlow, { queryType: 21 }, leaseBaseApi.reviewRentLendFlow),

    'withdraw wages': any('RentWageBill', newfunctionApi.otherBillCancel, undefined, at(2, 3)),
    'approve wages': desk(leaseBaseApi.getPageListRentWageBill, { queryType: 20 }, leaseBaseApi.auditRentWageBill),
    'pay wages': desk(leaseBaseApi.getPageListRentWageBill, { queryType: 21 }, leaseBaseApi.payRentWageFlow),
    'check wages': desk(leaseBaseApi.getPageListRentWageFlow, { queryType: 21 }, leaseBaseApi.reviewRentWageFlow),
    'enter somebody’s wage'() {
      const [person, company] = [one(w.all('EnterpriseEmp'))!, one(w.by('RentCompany', 'type', 1))!]
      const items: Record<string, Row[]> = ask(leaseBaseApi.getObjRentFeeItemByWage, { empTag: 1 })
      // The answer groups the fee items in lists, which are joined here. Each gets a whole amount
      // from 0 to 4999.
      const empFeeFormList = Object.values(items)
        .flat()
        .map(({ fkFeeItemId }) => ({ fkFeeItemId, amount: Math.floor(next() * 5000) }))
      // The month is the first seven characters of the date: '2025-03' from '2025-03-18'.
      const sheet = { fkCompanyId: company.id, yearMonthVal: w.today.slice(0, 7), empTag: 1 }
      return [leaseBaseApi.addRentWageBillEmp, { ...sheet, objPersonId: person.id, empFeeFormList }]
    },
    'correct somebody’s wage': any(
      'RentWageBillEmp',
      leaseBaseApi.editRentWageBillEmp,
      ({ id, empFeeList }) => ({
        id,
        empFeeFormList: empFeeList.map(({ fkFeeItemId }: Row) => ({ fkFeeItemId, amount: Math.floor(next() * 5000) })),
      }),
      unsent,
    ),
    'confirm a wage': any('RentWageBillEmp', newfunctionApi.editWageSureTag, ({ id }) => ({ id }), unsent),
    'delete a wage': any('RentWageBillEmp', leaseBaseApi.delRentWageBillEmp, undefined, unsent),
    'hand in wages': any('RentWageBill', leaseBaseApi.saveRentWageBill, ({ id }) => ({ id, status: 2 }), at(1, 4)),

    'transfer between accounts': any('RentAccount', leaseApi.addTransfer, ({ id, fkCompanyId }) => {
      // The list includes the paying account itself, so there is a match, but the money can also
      // go back to where it came from.
      const other = one(w.by('RentAccount', 'fkCompanyId', fkCompanyId))!
      const way = { fkCompanyId, fromFkAccountId: id, toFkAccountId: other.id, financeTime: w.today, status: 2 }
      return { ...way, transferAmount: part(50000), commit: 0.5 }
    }),
    'take back a transfer': any('RentTransfer', workOvertimeApi.delOhterFlow, ({ id: reqId }) => ({
      reqId,
      note: '转错账户',
    })),
    'open an account'() {
      const company = one(w.by('RentCompany', 'type', 1))!
      return [leaseApi.addFundAccount, { fkCompanyId: company.id, name: '新开户' }]
    },
    'compare an account with its bank': any('RentAccount', leaseBaseApi.addDayAccount, ({ id, fkCompanyId }) => ({
      fkCompanyId,
      reconcileDate: `${w.today} 17:30:00`,
      accountFormList: [{ fkAccountId: id, surplusBank: part(50000), picPaths: 'a.png' }],
    })),
    'stop or reopen a company': any('RentCompany', leaseApi.updateFiliale, ({ id }) => ({ id, status: one([0, 1]) })),
    'give an account to another company': any('RentAccount', leaseApi.updateFundAccount, ({ id: account }) => ({
      id: account,
      fkCompanyId: id('company.second'),
    })),
    'hand over to a colleague'() {
      // Two separate draws among those who are not administrators, so both can give the same
      // person.
      const [leaving, heir] = [1, 2].map(() => one(w.all('EnterpriseEmp').filter(({ adminFlag }) => !adminFlag))!)
      return [newfunctionApi.empdataToOtheremp, { fkEmpIdsource: leaving!.id, fkEmpIdTraget: heir!.id }]
    },
    leave: any('EnterpriseEmp', mobileApi.unbindEmp, ({ id }) => ({ id })),
  }
  // Pairs of a name and a function, in the order of the table. The caller runs the function to get
  // a request, and must expect undefined or 0.
  return Object.entries(all)
}
