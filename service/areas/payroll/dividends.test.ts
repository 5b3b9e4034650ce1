// @vitest-environment node
import { expect, test } from 'vitest'
import { appApi } from '../../../src/api/appApi'
import { leaseApi } from '../../../src/api/leaseApi'
import { leaseBaseApi } from '../../../src/api/leaseBaseApi'
import { workOvertimeApi } from '../../../src/api/workOvertimeApi'
import type { RentInvest } from '../../../src/records/dividend'
import { sum } from '../../../src/utils/money'
import { openService, type TestService } from '../../../tests/service'
import type { FunctionId } from '../../model/menu'

type Row = Record<string, any>

// Follows one dividend from its request to the last payment, with a refusal, a change of the total
// and a partial approval on the way. Each step builds on the state left by the one before.
test('a dividend requests a payment for each shareholder, and cannot change once one of them is paid', async () => {
  const { answer, ask, id, w } = await openService()
  const company = { companyId: id('company.second') }
  const [one, two] = ask(appApi.shareholderList)
  ask(appApi.shareholderEdit, { ...two, account: '444' })
  // Splits the company 60 to 40. Only the first share has an account of its own; the second leaves
  // it to the shareholder's card, which was just set to 444.
  const hold = (account: string) =>
    ask(appApi.addHolder, [
      { ...company, peopleId: one.id, ratio: '60', account },
      { ...company, peopleId: two.id, ratio: '40' },
    ])
  hold('111')
  const money = { financeTime: '2026-12-22', fkAccountId: id('account.second'), fkCompanyId: company.companyId }
  const form = { ...money, totalAmount: '1000', investRollFormList: ask(appApi.getHolderList, company) }
  // With a total of 0 no share comes to an amount, so the dividend is refused before any request
  // exists.
  expect(answer(leaseApi.addInvest, { ...form, totalAmount: '0' }).msg).toContain('没有股东可以分到金额')
  const { id: reqId } = ask(leaseApi.addInvest, form)
  // Read anew at each call, since saving the dividend may replace its requests.
  const parts = () => w.by('RentOtherBill', 'dividendId', reqId)
  const told = () =>
    parts()
      .map((part): Row => ask(leaseBaseApi.getDetailRentOtherBill, { reqId: part.id }))
      .map((part) => [part.objPersonName, part.applyAmount, part.objPersonAccountNo])
  // 60% and 40% of 1000; the first goes to the account typed with the share, the second to the one
  // on the card.
  expect(told()).toEqual([
    [one.name, 600, '111'],
    [two.name, 400, '444'],
  ])

  // One request refused and the other approved, but neither paid: the total may still change.
  ask(leaseBaseApi.auditRentOtherBill, { status: 4, ids: [parts()[0]!.id], memo: '比例不对' })
  ask(leaseBaseApi.auditRentOtherBill, { status: 3, ids: [parts()[1]!.id] })
  hold('222')
  const dividend = (): RentInvest => ask(leaseApi.detailInvest, { reqId })
  const save = (totalAmount: string) => answer(leaseApi.updateInvest, { ...dividend(), totalAmount })
  // Halving the total to 500 recalculates both shares as 300 and 200 and takes up the new account
  // 222.
  save('500')
  expect(told()).toEqual([
    [one.name, 300, '222'],
    [two.name, 200, '444'],
  ])
  // No payment may be left pointing to a request that the change removed.
  expect(w.all('Payment').filter(({ billId }) => !w.find(billId))).toEqual([])
  // The reason for the refusal must outlive the change of the total.
  const { auditList } = ask(leaseBaseApi.getDetailRentOtherBill, { reqId: parts()[0]!.id })
  expect(auditList.map(({ curAuditMemo }: Row) => curAuditMemo)).toContain('比例不对')

  // Taken after the last change that succeeds; the later attempt with 400 is refused, so these ids
  // stay valid to the end.
  const [first, second] = parts().map((part) => part.id)
  const book = { status: 3, cashDate: '2026-12-22', fkAccountId: id('account.second') }
  ask(leaseBaseApi.auditRentOtherBill, { status: 3, ids: [first] })
  ask(leaseBaseApi.payRentOtherFlow, { ...book, ids: [first] })
  ask(leaseBaseApi.auditRentOtherBill, { status: 4, ids: [second] })
  // The first 300 are paid by now, which fixes the total even though the second request was
  // refused.
  expect(save('400').msg).toContain('已有股东收到分红')
  expect(answer(leaseBaseApi.deleteRentOtherBill, { reqId: second }).msg).toContain('不能单独删除')
  const edit = (fields: object) => answer(leaseBaseApi.editRentOtherBill, { id: second, status: 2, ...fields })
  // A single amount can't differ from the shareholder's ratio, but the account to pay to may be
  // corrected.
  expect(edit({ applyAmount: 1 }).msg).toContain('不能单独更改')
  expect(edit({ objPersonAccountNo: '333' }).code).toBe(200)
  // The corrected request waits for approval again, so the dividend as a whole isn't agreed.
  expect(dividend()).toMatchObject({ agreed: false, financeTime: money.financeTime })
  // Approves 150 of the 200 requested.
  const less = { itemList: [{ billId: second, auditAmount: 150 }] }
  ask(leaseBaseApi.auditRentOtherBill, { status: 3, ids: [second], ...less })
  expect(dividend().agreed).toBe(true)
  // Spread after `book`, so the second payment is made a day earlier and from another account than
  // the first.
  const account = { cashDate: '2026-12-21', fkAccountId: id('account.main') }
  ask(leaseBaseApi.payRentOtherFlow, { ...book, ...account, ids: [second] })
  // Both payments are booked, but 50 of the second request are not, so the dividend remains a
  // draft until the next step refuses the rest.
  expect(dividend()).toMatchObject({ status: 1, statusDesc: '草稿' })
  ask(leaseBaseApi.auditRentOtherBill, { status: 4, ids: [second] })
  const accounts = ['account.second', 'account.main'].map((mark) => w.need('RentAccount', id(mark)).name)
  // The amount is what was really paid, 300 + 150 = 450, not the 500 requested. The date is the
  // later of the two payment days, and both accounts are named.
  expect(dividend()).toMatchObject({
    status: 2,
    statusDesc: '已分红',
    amount: 450,
    financeTime: '2026-12-22',
    fkAccountName: accounts.join('、'),
    investRollFormList: [{ amount: 300 }, { amount: 150 }],
  })
  // The list asked for drafts still includes this dividend with its status 2.
  expect(ask(leaseApi.listInvest, { status: 1 })).toContainEqual(expect.objectContaining({ id: reqId, status: 2 }))
  expect(edit({ objPersonAccountNo: '444' }).code).toBe(200)
  // Picks the payment that was booked, which has a cashDate. It keeps the account 333 it was paid
  // to, although the request now says 444.
  const paid = w.by('Payment', 'billId', second).find(({ cashDate }) => cashDate)!
  expect(ask(leaseBaseApi.getDetailRentOtherFlow, { reqId: paid.id }).objPersonAccountNo).toBe('333')
})

// Sets apart a share whose account equals the card's, and so follows the card, from one with a
// different account, which stays as typed.
test('dividends go to the current account on a shareholder’s card, unless their share has another', async () => {
  const { ask, does, id, signIn, w } = await openService()
  const companyId = id('company.main')
  const colleagues = ['staff.finance', 'staff.leasing'].map((mark) => id(mark))
  // Gives both colleagues the same number, so that a difference between them can only come from
  // their shares.
  const keepCard = (accountNo: string) =>
    colleagues.map((one) =>
      does(() => w.put('EnterpriseEmp', one, { accountName: '招商银行', accountMemo: '浦东支行', accountNo })),
    )
  const accounts = () => ask(appApi.getHolderList, { companyId }).map(({ account }: Row) => account)
  const hold = (...typed: string[]) =>
    ask(appApi.addHolder, typed.map((account, at) => ({ companyId, peopleId: colleagues[at], ratio: 50, account }))) // prettier-ignore
  const { name } = keepCard('555')[0]!
  // 555 is what the card says, 666 is not.
  hold('555', '666')
  expect(accounts()).toEqual(['555', '666'])

  // Holds the 555 of the moment, to be saved again below once the card says 777.
  const opened = ask(appApi.getHolderList, { companyId })
  keepCard('777')
  // Only the share that matched its card moves on to 777.
  expect(accounts()).toEqual(['777', '666'])
  // a form that was opened before the card changed
  ask(appApi.addHolder, opened.map((row: Row) => ({ ...row, companyId, peopleId: row.fkRentPeopleId }))) // prettier-ignore
  expect(accounts()).toEqual(['777', '666'])
  // This function lets a member request dividends, but not read colleagues' cards.
  const role = does(() => w.add('Role', { name: '助理', status: 1, functionIds: ['投资分红'] }).id)
  does(() => w.put('EnterpriseEmp', signIn('member').w.member!.id, { roleIds: [role] }))
  const payer = signIn('member')
  const investRollFormList = payer.ask(appApi.getHolderList, { companyId })
  // The account from the card is withheld, while the one typed with the share is shown.
  expect(investRollFormList.map(({ account }: Row) => account)).toEqual([undefined, '666'])

  const money = { financeTime: w.today, fkAccountId: id('account.main'), fkCompanyId: companyId, totalAmount: 1000 }
  // Sends the form with the withheld account still undefined; the service has to find 777 by
  // itself.
  payer.ask(leaseApi.addInvest, { ...money, investRollFormList })
  // Takes each colleague's latest request, as there may be earlier ones.
  const ids = colleagues.map((one) => w.by('RentOtherBill', 'objPersonId', one).at(-1)!.id)
  const read = (by: Pick<TestService, 'ask'>) =>
    ids.map((reqId): Row => by.ask(leaseBaseApi.getDetailRentOtherBill, { reqId }))
  const paidTo = () => read({ ask }).map(({ objPersonAccountNo }) => objPersonAccountNo)
  expect(paidTo()).toEqual(['777', '666'])
  expect(read({ ask })[0]).toMatchObject({ objPersonAccountName: name, objPersonAccountMemo: '招商银行 浦东支行' })
  keepCard('999')
  // A request that isn't paid yet follows the card, too.
  expect(paidTo()).toEqual(['999', '666'])

  // its submitter may correct a refused request, but not read the account on a colleague's card
  does(() => w.all('RentProcess').forEach(({ id }) => w.put('RentProcess', id, { levels: [] })))
  ask(leaseBaseApi.auditRentOtherBill, { ids, status: 4 })
  // The submitter must learn of the refusal by a message that links to the request.
  const [{ messagesList }] = payer.ask(appApi.getMessage)
  expect(messagesList.map(({ sourceUrl }: Row) => sourceUrl)).toContain(
    `/pagesC/noHouseBill/pay/detail?id=${ids[0]}&auditStatus=2`,
  )
  const [form] = read(payer) as [Row]
  // The withheld account reads null here, so the page can't show it and the submitter can't tell
  // what it is.
  expect(form.objPersonAccountNo).toBeNull()
  // Saves the same form each time with its revision left out, and returns the account that an
  // administrator then sees.
  const correct = (objPersonAccountNo: string) => {
    payer.ask(leaseBaseApi.editRentOtherBill, { ...form, revision: undefined, objPersonAccountNo, status: 1 })
    return paidTo()[0]
  }
  // An empty account falls back to the card's 999, whereas a typed 888 replaces it.
  expect([correct(''), correct('888')]).toEqual(['999', '888'])
  expect(read(payer)[0]!.status).toBe(4) // there is no list of drafts in which its submitter could find it
})

// The number on the card equals that of the share, but only the share knows the bank. Following
// the card must not lose it.
test('a bank typed with a share stays if the shareholder’s card has only the number, until that changes', async () => {
  const { ask, does, id, w } = await openService()
  const companyId = id('company.second')
  const person = does(() => w.add('RentPeople', { type: 1, status: 1, name: '顾明', account: '111' }))
  // cardAccount equals account, which marks the share's number as the one on the card.
  const share = { companyId, peopleId: person.id, ratio: 100, account: '111', cardAccount: '111' }
  ask(appApi.addHolder, [{ ...share, accountMemo: '工商银行' }])
  const held = () => ask(appApi.getHolderList, { companyId })
  // Saving the listed shares unchanged must keep the bank.
  ask(appApi.addHolder, held().map((row: Row) => ({ ...row, companyId, peopleId: person.id }))) // prettier-ignore
  expect(held()).toMatchObject([{ account: '111', accountMemo: '工商银行' }])

  const money = { financeTime: w.today, fkAccountId: id('account.second'), fkCompanyId: companyId, totalAmount: 10 }
  ask(leaseApi.addInvest, { ...money, investRollFormList: held() })
  const paidTo = { objPersonAccountNo: '111', objPersonAccountMemo: '工商银行' }
  // The request takes the number and the bank that was typed with the share.
  expect(w.by('RentOtherBill', 'objPersonId', person.id)).toMatchObject([paidTo])
  does(() => w.put('RentPeople', person.id, { account: '222' }))
  // The bank belonged to 111, so it is dropped along with that number instead of being shown
  // beside 222.
  expect(held().map(({ account, accountMemo }: Row) => [account, accountMemo])).toEqual([['222', undefined]])
})

// What a member can't see comes back empty in their form, and must not be taken for a deletion.
test('a bank typed with a colleague’s share stays if a member saves the shares who may not read their card', async () => {
  const { ask, does, id, signIn, w } = await openService()
  const companyId = id('company.second')
  const peopleId = id('staff.finance')
  // The card has a number but no bank, so the bank can only come from the share.
  does(() => w.put('EnterpriseEmp', peopleId, { accountName: '', accountMemo: '', accountNo: '555' }))
  ask(appApi.addHolder, [{ companyId, peopleId, ratio: 100, account: '555', accountMemo: '工商银行' }])
  const role = does(() => w.add('Role', { name: '助理', status: 1, functionIds: ['运营公司'] }).id)
  does(() => w.put('EnterpriseEmp', signIn('member').w.member!.id, { roleIds: [role] }))
  const clerk = signIn('member')
  const shown = clerk.ask(appApi.getHolderList, { companyId })
  expect(shown).toMatchObject([{ account: undefined, accountMemo: undefined }])
  // Returns the row just as it was shown, with account and bank undefined.
  clerk.ask(appApi.addHolder, [{ ...shown[0], companyId, peopleId }])
  expect(ask(appApi.getHolderList, { companyId })).toMatchObject([{ account: '555', accountMemo: '工商银行' }])
})

// Checks each way by which a single share could be read: lists, totals, details, search, flows,
// pictures and remarks.
test('shares of a dividend are shown as one amount to members who may not see them, and deleted together', async () => {
  const { ask: asked, does, id, signIn, w } = await openService()
  const held = asked(appApi.getHolderList, { companyId: id('company.main') })
  const money = { financeTime: w.today, fkAccountId: id('account.main'), fkCompanyId: id('company.main') }
  // Returns the ids of the requests, one for each of the three shareholders.
  const pay = (totalAmount: number) => {
    const { id: reqId } = asked(leaseApi.addInvest, { ...money, totalAmount, investRollFormList: held })
    return w.by('RentOtherBill', 'dividendId', reqId).map((part) => part.id)
  }
  const dividends = [pay(1000), pay(3000)]
  // Positions 0 to 2 belong to the dividend of 1000, 3 to 5 to that of 3000.
  const ids = dividends.flat()
  asked(leaseBaseApi.auditRentOtherBill, { status: 3, ids })
  // The memo names what two shareholders got, so it must be hidden as carefully as the amounts.
  const voucher = { picPaths: 'upload/voucher.svg', memo: '郭立诚550，何丽娟335' }
  const booking = { status: 3, cashDate: w.today, fkAccountId: money.fkAccountId, ...voucher }
  asked(leaseBaseApi.payRentOtherFlow, { ...booking, ids })

  const role = does(() => w.add('Role', { name: '助理', status: 1 }).id)
  // Gives the member's role exactly these functions and signs in again, so each call replaces the
  // rights of the one before.
  const as = (...functionIds: FunctionId[]) => {
    does(() => w.put('Role', role, { functionIds }))
    does(() => w.put('EnterpriseEmp', signIn('member').w.member!.id, { roleIds: [role] }))
    return signIn('member')
  }
  const { ask, answer } = as('付款申请', '删除流水')
  const listed = { queryType: 10, type: 2 }
  const requests = ask(leaseBaseApi.getPageListRentOtherBill, listed)
  expect(requests.filter(({ dividendId }: Row) => dividendId)).toEqual([])
  const { treatFee, ceaseFee } = ask(leaseBaseApi.getPageListRentOtherFee)
  // The totals must match the visible requests, without drafts (1) and refused ones (4); a surplus
  // would give the dividends away.
  const counted = requests.filter(({ status }: Row) => status !== 1 && status !== 4)
  expect(sum([treatFee, ceaseFee])).toBe(sum(counted.map(({ applyAmount }: Row) => applyAmount)))
  const [payment] = w.by('Payment', 'billId', ids[0])
  // Knowing the id of a share or of its payment must not help either.
  expect(answer(leaseBaseApi.getDetailRentOtherBill, { reqId: ids[0] }).code).not.toBe(200)
  expect(answer(leaseBaseApi.getDetailRentOtherFlow, { reqId: payment!.id }).code).not.toBe(200)

  const flows = (query = {}): Row[] =>
    ask(appApi.getAllFlowStaticByMonth, { startTime: w.today, endTime: w.today, ...query })
      .flatMap(({ dataList }: Row) => dataList)
      .filter(({ fkFeeItemName }: Row) => fkFeeItemName === '股东分红')
  const shown = () => flows().map(({ objPersonName, amount, linkUrl }) => [objPersonName, amount, linkUrl])
  const bills = ask(appApi.detailAllBill, { startTime: w.today, endTime: w.today })
    .flatMap(({ billRespones }: Row) => billRespones)
    .filter(({ ietmName }: Row) => ietmName === '股东分红')
    .map(({ name, amount, linkUrl }: Row) => [name, amount, linkUrl])
  // The six payments appear as two rows without a name or a link.
  const whole = [
    ['3名股东', 3000, ''],
    ['3名股东', 1000, ''],
  ]
  expect([shown(), bills]).toEqual([whole, whole])
  // A hit for a shareholder's name would reveal that they had a part in the dividend.
  expect(flows({ keyWord: held[0].fkPeopleName })).toEqual([])
  // Row 1 is the dividend of 1000. Deleting it must undo its three payments together and leave the
  // other dividend's payment alone.
  ask(workOvertimeApi.delOhterFlow, { note: '重复', reqId: flows()[1]!.flowId })
  expect([shown(), w.by('Payment', 'billId', ids[3]).length]).toEqual([whole.slice(0, 1), 1])
  const refused = w.all('Message').slice(-3)
  // One message for each share: 550 + 335 + 115 = 1000. Sorted, since their order doesn't matter.
  expect(refused.map(({ fkBillId, money }) => [fkBillId, money]).sort()).toEqual([
    [ids[0], 550],
    [ids[1], 335],
    [ids[2], 115],
  ])
  expect(answer(leaseBaseApi.getDetailRentOtherBill, { reqId: ids[0] }).code).not.toBe(200)

  // Those who approve do see single shares: 55% of 3000 is 1650.
  expect(as('付款申请审核').ask(leaseBaseApi.getDetailRentOtherBill, { reqId: ids[3] }).applyAmount).toBe(1650)

  // pictures and remarks may list what all shareholders get
  const own = { objPersonId: signIn('member').w.member!.id, picPaths: voucher.picPaths }
  // Makes the member the payee of this share, so that they may open it.
  does(() => w.put('RentOtherBill', ids[3]!, own))
  const seen = (by: Pick<TestService, 'ask'>) => {
    const { picPaths, auditList } = by.ask(leaseBaseApi.getDetailRentOtherBill, { reqId: ids[3] })
    return [picPaths, auditList.some(({ curAuditMemo }: Row) => curAuditMemo === voucher.memo)]
  }
  // Even without any function the payee can open their own request, but the picture and the remark
  // of the booking are withheld; an administrator gets both.
  expect([seen(as()), seen({ ask: asked })]).toEqual([
    ['', false],
    [own.picPaths, true],
  ])
  const refuse = (some: string[]) => asked(leaseBaseApi.reviewRentOtherFlow, { status: 4, ids: some, memo: '日期有误' })
  // Takes back the payments of the other two shareholders, which leaves the member's as the only
  // one booked. Its picture and memo must stay hidden all the same.
  refuse(ids.slice(4))
  const reqId = w.by('Payment', 'billId', ids[3])[0]!.id
  expect(as('付款申请').ask(leaseBaseApi.getDetailRentOtherFlow, { reqId })).toMatchObject({ picPaths: '', memo: '' })
  refuse([ids[3]!])
  // Withheld even after the member's own payment was refused in review as well.
  expect([seen(as()), seen({ ask: asked })]).toEqual([
    ['', false],
    [own.picPaths, true],
  ])
})
