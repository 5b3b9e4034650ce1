// @vitest-environment node
import { beforeEach, expect, test } from 'vitest'
import { appApi } from '../../../src/api/appApi'
import { leaseApi } from '../../../src/api/leaseApi'
import { leaseBaseApi } from '../../../src/api/leaseBaseApi'
import { mobileApi } from '../../../src/api/mobileApi'
import { workOvertimeApi } from '../../../src/api/workOvertimeApi'
import type { FlowDay } from '../../../src/records/flow'
import { minus, showAmount, sum } from '../../../src/utils/money'
import { openService, type TestService } from '../../../tests/service'
import { decidePayments, registerPayment } from '../../model/payments'

/**
 * Opened anew before each test, so money booked in one isn't in the balances of the next. Its day
 * starts as 2026-12-22.
 */
let service: TestService
beforeEach(async () => (service = await openService()))

interface Account {
  fkAccountId: string
  surplusAble: number
}
/**
 * Asks again on each call, so it shows the latest bookings. The second company starts with two
 * accounts, and an account added by a test joins this list.
 */
const accounts = (): Account[] =>
  service.ask(leaseBaseApi.getSelListFormAccount, { fkCompanyId: service.id('company.second') })
const held = () => accounts().map(({ surplusAble }) => surplusAble)

test('a transfer changes both balances once submitted, and cannot exceed the balance', () => {
  const { ask, answer, id, w } = service
  const [from, to] = accounts() as [Account, Account]
  const transfer = {
    type: '2',
    financeTime: '2026-12-22',
    fkCompanyId: id('company.second'),
    transferAmount: 105,
    commit: 5,
    fromFkAccountId: from.fkAccountId,
    toFkAccountId: to.fkAccountId,
  }
  // Kept to prove that the draft moves nothing and that deleting the transfer later restores both
  // accounts, fee included.
  const before = held()
  const draft = ask(leaseApi.addTransfer, { ...transfer, amount: 99999, status: 1 })
  expect(held()).toEqual(before)
  expect(answer(leaseApi.updateTransfer, { ...transfer, id: draft.id, status: 2 }).code).toBe(200)
  // The 105 that leaves includes the fee of 5, so 100 arrives. The amount of 99999 sent with the
  // draft has no effect.
  expect(held()).toEqual([minus(from.surplusAble, 105), sum([to.surplusAble, 100])])
  // A submitted transfer can't be removed as a draft any more; further down, delOhterFlow takes it
  // back with a note.
  expect(answer(leaseApi.deleteTransfer, { reqId: draft.id }).msg).toBe('单据已被处理，请返回列表查看')

  // a transfer is in no total of flows, and is listed only where it can be deleted
  const today = (transfers?: 1): FlowDay =>
    ask(appApi.getAllFlowStaticByMonth, { startTime: w.today, endTime: w.today, transfers })[0]
  // Splits the day into its lines and its totals, so that the totals can be compared with those of
  // the same day asked for without transfers.
  const { dataList, ...totals } = today(1)
  expect([dataList[0]!.flowId, dataList[0]!.staticAmountVal]).toEqual([draft.id, 105])
  expect(today()).toMatchObject(totals)
  expect(today().dataList.map(({ typeDesc }) => typeDesc)).not.toContain('划转')
  // its fee is an expense that links to the transfer, but can't be deleted alone
  const [paid] = ask(appApi.getAllFlowStaticByMonth, {
    startTime: w.today,
    endTime: w.today,
    inOutType: 2,
  }) as FlowDay[]
  // The fee is a flow with its own id, but that id can't be deleted by itself: the fee goes when
  // its transfer does.
  const fee = paid!.dataList.find(({ isFee }) => isFee)!
  expect([fee.fromFlowTableName, fee.staticAmountVal, fee.linkUrl]).toEqual(['内部转账', 5, dataList[0]!.linkUrl])
  expect(answer(workOvertimeApi.delOhterFlow, { reqId: fee.flowId, note: '重复' }).msg).toBe('流水不存在或已删除')
  ask(workOvertimeApi.delOhterFlow, { reqId: draft.id, note: '转错账户' })
  expect(held()).toEqual(before)

  // Gives the message of a submitted transfer with some fields replaced. It is also the message of
  // a success, which the last use here relies on.
  const refused = (fields: object) => answer(leaseApi.addTransfer, { ...transfer, status: 2, ...fields }).msg
  const all = held()[0]!
  // The limit applies to transferAmount, which already contains the fee, so one unit above the
  // balance is refused. In the next case a fee of 30 out of 20 would leave less than nothing to
  // arrive.
  expect(refused({ transferAmount: sum([all, 1]), commit: 5 })).toBe('转账金额不能超过账户可用余额')
  expect(refused({ transferAmount: 20, commit: 30 })).toBe('请填写转账金额')
  expect(refused({ toFkAccountId: from.fkAccountId })).toBe('转出账户与转入账户相同')
  expect(refused({ toFkAccountId: id('account.main') })).toBe('请选择所属公司的账户')
  const colleague = service.signIn('member')
  expect(colleague.answer(leaseApi.addTransfer, { ...transfer, status: 2 }).msg).toBe('您没有操作权限')
  // A transfer dated tomorrow uses up the balance at once: the first takes all of it and succeeds,
  // and the second, identical one is refused while it is still the 22nd. The array runs them in
  // that order.
  const tomorrow = { transferAmount: all, financeTime: '2026-12-23' }
  expect([refused(tomorrow), refused(tomorrow)]).toEqual(['操作成功', '转账金额不能超过账户可用余额'])
  w.clock.set('2026-12-23')
  expect(held()[0]).toBe(0)
})

test('the calendar shows for each day the total of the balances at the bank', () => {
  const { ask, answer, id } = service
  const fkCompanyId = id('company.second')
  // The bank holds 3 less than the books on the first account and the same on the other, which
  // gives the differences 0 and 3 below.
  const lines = accounts().map(({ fkAccountId, surplusAble }, index) => ({
    fkAccountId,
    picPaths: 'upload/bill/voucher.svg',
    surplusBank: String(index ? surplusAble : minus(surplusAble, 3)),
  }))
  const form = { reconcileDate: '2026-12-22 17:30:00', fkCompanyId, accountFormList: lines }
  expect(answer(leaseBaseApi.addDayAccount, { ...form, accountFormList: [] }).code).not.toBe(200)
  expect(answer(leaseBaseApi.addDayAccount, form).code).toBe(200)

  const ofDay = ask(leaseBaseApi.getPageStaticRentReconcileList, { staticType: 90, staticParam: '2026-12-22' })
  const off = ofDay.map((row: Record<string, number>) => minus(row.surplusAble, row.surplusBank))
  expect(off.toSorted()).toEqual([0, 3])
  const month = ask(leaseBaseApi.getPageStaticRentReconcile, { staticType: 12, staticParam: '2026-12', fkCompanyId })
  // The calendar adds up what the bank holds, not the books, so the total is 3 below the sum of
  // the balances.
  expect(month).toContainEqual({ showDateStr: '2026-12-22', total: minus(sum(held()), 3) })

  // A second comparison on the same day replaces the first: the day's list then holds one row per
  // account, now with the bank equal to the books.
  const again = lines.map((line, index) => ({ ...line, surplusBank: accounts()[index]!.surplusAble }))
  ask(leaseBaseApi.addDayAccount, { ...form, reconcileDate: '2026-12-22 18:00:00', accountFormList: again })
  const corrected = ask(leaseBaseApi.getPageStaticRentReconcileList, { staticType: 90, staticParam: '2026-12-22' })
  expect(corrected.map((row: Record<string, number>) => row.surplusBank).toSorted()).toEqual(held().toSorted())

  service.w.clock.set('2026-12-23') // a form that was opened before midnight
  // The form still carries the 22nd, but the service files it under its own day, so the 22nd keeps
  // its corrected rows and the 23rd gets new ones.
  ask(leaseBaseApi.addDayAccount, form)
  const on = (day: string) => ask(leaseBaseApi.getPageStaticRentReconcileList, { staticType: 90, staticParam: day })
  expect([on('2026-12-22'), on('2026-12-23').length]).toEqual([corrected, lines.length])
})

test('an account’s balance starts from its first comparison with the bank, and later money corrects the rest', () => {
  const { ask, answer, w, does, id } = service
  const [fkCompanyId, picPaths] = [id('company.second'), 'upload/bill/voucher.svg']
  const account = ask(leaseApi.addFundAccount, { fkCompanyId, name: '新开户' })
  const lines = (): (Account & { begins: boolean })[] => ask(leaseBaseApi.getSelListFormAccount, { fkCompanyId })
  const now = () => lines().find(({ fkAccountId }) => fkAccountId === account.id)!
  // Books income straight through the model: a bill already at status 3, a payment put at the
  // stage book without an audit, then the booking on the new account with the given cash date.
  const receive = (amount: number, cashDate = w.today) =>
    does(() => {
      const about = { type: 1, fkCompanyId, status: 3, billDate: cashDate, applyAmount: amount, otherAmount: 0 }
      const { id } = registerPayment(w, w.add('RentOtherBill', about).id, { planAmount: amount })
      w.put('Payment', id, { stage: 'book' })
      decidePayments(w, 'book', [id], { agree: true, cashDate, fkAccountId: account.id })
    })
  // Returns a function that reads the book balance of this comparison afresh, so a test can see
  // whether later money changed it.
  const compare = (surplusBank: number, day = w.today) => {
    const accountFormList = [{ fkAccountId: account.id, surplusBank, picPaths }]
    ask(leaseBaseApi.addDayAccount, { reconcileDate: `${day} 17:30:00`, fkCompanyId, accountFormList })
    const { id: reqId } = w.all('RentReconcile').at(-1)!
    return () => ask(leaseBaseApi.detailDayAccount, { reqId }).surplusAble
  }

  // Booked before any comparison, this 300 is absorbed by the balance that the first comparison
  // sets. Until there is one, a transfer out of the account is refused with a hint at 每日对账.
  receive(300)
  const toFkAccountId = accounts().find(({ fkAccountId }) => fkAccountId !== account.id)!.fkAccountId
  const way = { fkCompanyId, fromFkAccountId: account.id, toFkAccountId, financeTime: w.today, status: 2 }
  const transfer = () => answer(leaseApi.addTransfer, { ...way, transferAmount: 2000, commit: 0 }).msg
  expect(transfer()).toContain('每日对账')

  // of several comparisons on the first day, the last one counts
  compare(1)
  expect(now()).toMatchObject({ surplusAble: 1, begins: true })
  // Still the first day, so this replaces the starting balance of 1 instead of adding to it, and
  // the log keeps the old figure.
  const first = compare(10000)
  expect([now().surplusAble, first()]).toEqual([10000, 10000])
  const [entry] = ask(workOvertimeApi.delOhterFlowLog, {})
  expect(entry.notes).toBe('修改每日对账（原为2026-12-22，新开户，银行余额1.00元，填写人林晓）')
  // Money dated before the starting day is taken as part of the starting balance, so the 10000
  // stays.
  receive(700, '2026-10-01')
  expect(now().surplusAble).toBe(10000)
  receive(50)
  // Money of the starting day that is booked after the comparison counts as new in the current
  // balance, while the comparison itself keeps 10000.
  expect([now().surplusAble, first()]).toEqual([10050, 10000])
  expect(transfer()).toBe('操作成功')

  w.clock.set('2026-12-23')
  const second = compare(8250)
  // The books say 10000 + 50 - 2000 = 8050, while the bank was entered as 8250. From the second
  // day on, a comparison no longer sets the balance.
  expect([now().begins, second()]).toEqual([false, 8050])
  w.clock.set('2026-12-24')
  // Entered a day late but dated the 23rd, the 200 raises the book balance of that day's
  // comparison too, which now agrees with the bank.
  receive(200, '2026-12-23')
  expect([now().surplusAble, second()]).toEqual([8250, 8250])
})

test('money of the first comparison’s day that is refused or deleted and booked again isn’t new', () => {
  const { ask, w, does, id } = service
  const fkCompanyId = id('company.second')
  const account = ask(leaseApi.addFundAccount, { fkCompanyId, name: '新开户' })
  const held = () => accounts().find(({ fkAccountId }) => fkAccountId === account.id)!.surplusAble
  const about = { type: 1, fkCompanyId, status: 3, billDate: w.today, applyAmount: 2000, otherAmount: 0 }
  const bill = does(() => w.add('RentOtherBill', about))
  const book = (id: string) =>
    void does(() => decidePayments(w, 'book', [id], { agree: true, cashDate: w.today, fkAccountId: account.id }))
  // All payments here belong to one bill, and each is put at the stage book before it is booked.
  // The cash date is the clock's day, so moving the clock decides which side of the comparison's
  // day a payment falls on.
  const receive = (planAmount: number, sheetId?: string) => {
    const { id } = does(() =>
      w.put('Payment', registerPayment(w, bill.id, { planAmount, sheetId }).id, { stage: 'book' }),
    )
    book(id)
    return id
  }
  const remove = (reqId: string) => ask(workOvertimeApi.delOhterFlow, { reqId, note: '重复' })

  // These two payments are a day older than the comparison. One stays booked and the other is
  // refused at once, so the starting balance doesn't contain it.
  w.clock.set('2026-12-21')
  const before = receive(40)
  const missing = receive(9)
  const refuse = (id: string) => void does(() => decidePayments(w, 'review', [id], { agree: false }))
  refuse(missing)
  w.clock.set('2026-12-22')
  const refused = receive(300)
  const mistyped = receive(20)
  receive(5)
  const onSheet = receive(60, does(() => w.add('RentCollect', { status: 3 })).id)
  // Booked and deleted before the comparison, so the 80 isn't part of the 10000 either; it matters
  // in the last step.
  remove(receive(80))
  const accountFormList = [{ fkAccountId: account.id, surplusBank: 10000, picPaths: 'upload/bill/voucher.svg' }]
  ask(leaseBaseApi.addDayAccount, { reconcileDate: w.now, fkCompanyId, accountFormList })
  // Booking the same payment again after a refusal must not add 300 to a balance that already
  // contained it.
  refuse(refused)
  book(refused)
  expect(held()).toBe(10000)
  // The 200 counts as the corrected entry of the deleted 20, so the balance stays although the
  // amounts differ.
  remove(mistyped)
  receive(200)
  expect(held()).toBe(10000)
  // more money than was booked before the comparison
  remove(before)
  receive(7)
  expect(held()).toBe(10007)
  // the other parts of the bill were paid between
  remove(refused)
  receive(300)
  expect(held()).toBe(10007)
  // money that had been refused before, since it came only now
  book(missing)
  expect(held()).toBe(10016)
  // the deleted line of a sheet stays, for its submitter
  remove(onSheet)
  receive(60)
  expect(held()).toBe(10016)
  // money that had been deleted before, since only now the right one came
  receive(80)
  // Across the whole test just three amounts count as new: 10000 + 7 + 9 + 80 = 10096.
  expect(held()).toBe(10096)
})

test('a transfer of the first comparison’s day that is deleted and entered again isn’t new money', () => {
  const { ask, w, id } = service
  const fkCompanyId = id('company.second')
  const [from, other] = accounts()
  const fkAccountId = ask(leaseApi.addFundAccount, { fkCompanyId, name: '新开户' }).id
  const held = () => accounts().find((one) => one.fkAccountId === fkAccountId)!.surplusAble
  const send = (transferAmount: number, toFkAccountId = fkAccountId, financeTime = w.today): string => {
    const between = { fkCompanyId, fromFkAccountId: from!.fkAccountId, toFkAccountId }
    return ask(leaseApi.addTransfer, { ...between, transferAmount, commit: 0, financeTime, status: 2 }).id
  }
  const remove = (reqId: string) => ask(workOvertimeApi.delOhterFlow, { reqId, note: '重复' })

  // Deleted before the comparison, this transfer must not make a later one look like its
  // replacement: the 50 sent after the comparison still counts.
  remove(send(70))
  const known = send(1000)
  // Three entries to be corrected later, each wrong in one respect: sent to the other account,
  // 7000 for 700, and dated two days early.
  const mistaken = [send(300, other!.fkAccountId), send(7000), send(20, fkAccountId, '2026-12-20')]
  const accountFormList = [{ fkAccountId, surplusBank: 1000, picPaths: 'a.png' }]
  ask(leaseBaseApi.addDayAccount, { reconcileDate: w.now, fkCompanyId, accountFormList })
  send(50)
  // The 1000 is deleted and entered again twice, and still stands for the one that the bank
  // balance contained, so just the 50 is added.
  remove(known)
  remove(send(1000))
  send(1000)
  expect(held()).toBe(1050)
  // Equal in amount to the earlier 50, but that one still stands, so this is new money: 1000 + 50
  // + 50 = 1100.
  send(50)
  expect(held()).toBe(1100)
  // with another account, amount or day than the deleted one
  mistaken.forEach(remove)
  // Each of these replaces one of the deleted entries, despite its different account, amount or
  // day, so none of them is added.
  for (const amount of [300, 700, 20]) send(amount)
  expect(held()).toBe(1100)
})

test('a comparison with the bank can be corrected until it is reviewed, and keeps the balance of its day', () => {
  const { ask, answer, id, does, w } = service
  const reqId = id('reconcile.reopened')
  const record = ask(leaseBaseApi.detailDayAccount, { reqId })
  const [line] = record.accountFormList
  // later money doesn't belong to that day
  const since = { status: 2, financeTime: w.today, toFkAccountId: line.fkAccountId, amount: 5 }
  // Dated after the compared day, this transfer must leave the record's surplusAble as it was,
  // which the check against the original record confirms.
  does(() => w.add('RentTransfer', since))
  const corrected = { ...record, accountFormList: [{ ...line, surplusBank: '12.5' }] }
  const colleague = service.signIn('member')
  expect(colleague.answer(leaseBaseApi.detailDayAccount, { reqId }).code).toBe(200)
  expect(colleague.answer(leaseBaseApi.updateDayAccount, corrected).msg).toBe('您没有操作权限')
  const other = accounts().find(({ fkAccountId }) => fkAccountId !== line.fkAccountId)
  // Keeps the line but swaps in the id and balance of another account: a correction may change the
  // figures, not which account was compared.
  const another = { ...record, accountFormList: [{ ...line, ...other }] }
  expect(answer(leaseBaseApi.updateDayAccount, another).msg).toBe('该记录不能修改')
  expect(answer(leaseBaseApi.updateDayAccount, corrected).code).toBe(200)
  // The log keeps the bank balance from before the correction.
  const [{ notes }] = ask(workOvertimeApi.delOhterFlowLog, {})
  expect(notes).toContain(`银行余额${showAmount(line.surplusBank)}元`)
  const { surplusAble, reconcileDate } = record
  expect(ask(leaseBaseApi.detailDayAccount, { reqId })).toMatchObject({ surplusAble, reconcileDate, surplusBank: 12.5, status: 2 }) // prettier-ignore
  does(() => w.put('RentReconcile', reqId!, { status: 3 }))
  // Status 3 closes the record even to the user whose correction was accepted just before.
  expect(answer(leaseBaseApi.updateDayAccount, corrected).msg).toBe('该记录不能修改')
})

test('each payment of other bills is in one of three lists, with totals over all pages', () => {
  const { w, answer } = service
  const lists = [41, 42, 43].map((queryType) =>
    answer(leaseBaseApi.getPageListRentOtherFlow, { queryType, pageSize: 2 }),
  )
  // Returned payments are left out, since none of the three lists shows them.
  const payments = w
    .all('RentOtherBill')
    .flatMap(({ id }) => w.by('Payment', 'billId', id))
    .filter(({ stage }) => stage !== 'returned')
  // Full pages of two show that the lists were cut, so the sums of counts and amounts below can
  // match just if they cover all pages.
  expect(lists.every(({ data }) => data.length === 2)).toBe(true)
  expect(sum(lists.map(({ recordCount }) => recordCount))).toBe(payments.length)
  expect(sum(lists.map(({ recordAmount }) => recordAmount))).toBe(sum(payments.map(({ payAmount }) => payAmount)))
})

test('a member’s own income records are hidden from others, and cannot be changed once archived', () => {
  const { ask, answer, signIn } = service
  // Needs the signed-in user to have at least one record at status 1.
  const [{ id }] = ask(mobileApi.listIncome, { status: 1 })
  const other = signIn('member')
  expect(other.ask(mobileApi.listIncome, { status: 1 })).toEqual([])
  expect(other.answer(mobileApi.setIncomeStatus, { id, status: 0 }).code).not.toBe(200)
  // At status 1 the record can't be deleted, not even by its owner, but it can move on to status
  // 2. From there the way back to 1 is refused.
  expect(answer(mobileApi.deleteFinance, { reqId: id }).code).not.toBe(200)
  expect(answer(mobileApi.setIncomeStatus, { id, status: 2 }).code).toBe(200)
  expect(answer(mobileApi.setIncomeStatus, { id, status: 1 }).code).not.toBe(200)
})
