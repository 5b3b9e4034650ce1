// @vitest-environment node
import { expect, test } from 'vitest'
import { accessApplyApi } from '../src/api/accessApplyApi'
import { appApi } from '../src/api/appApi'
import { leaseApi } from '../src/api/leaseApi'
import { leaseBaseApi } from '../src/api/leaseBaseApi'
import { mobileApi } from '../src/api/mobileApi'
import { newfunctionApi } from '../src/api/newfunctionApi'
import { workOvertimeApi } from '../src/api/workOvertimeApi'
import { addDays } from '../src/records/term'
import { openService, type TestService } from '../tests/service'
import { settlementEndpoints } from './areas/billing/sampleSettlements'
import type { Doc } from './kernel/store'
import { settlementOf } from './model/contractBills'
import { endMembership } from './model/membership'

/**
 * Runs events against a service opened for each test and compares the messages stored afterwards
 * with the expected recipients. The table of cases feeds one test, which remembers the newest
 * message id, triggers the event and reads only what came later. The remaining tests follow
 * submissions past the departure of their submitter, by refusing, handing over and removing
 * members in different orders. They share `openSettlement`, whose `told` moves a mark forward with
 * each call, so the order of the steps and of the readings matters.
 */
interface Team extends TestService {
  /** 周敏, who reports and applies; all else is done by 林晓 */
  member: ReturnType<TestService['signIn']>
}
/**
 * The place and the fault reappear in the message as `东城1201：漏水`, which the successor test
 * compares literally.
 */
const report = { houseNames: '东城1201', content: '漏水', followStyle: 1 }
const invoice = { type: 2, status: 2, companyName: '朗月', rentPrice: 100, rentNum: 1 }
/**
 * Copies an existing lease and gives it other dates and a vacant room. The bills are worked out
 * from that same draft before it is submitted, because the submission carries them along.
 */
const signs = ({ member, ask, id }: Team) => {
  const lease = {
    ...ask(leaseApi.detailRentAgreement, { reqId: id('lease.main') }),
    id: '',
    fkPredId: '',
    begDate: '2026-12-22',
    endDate: '2027-12-21',
    housingFormList: [{ fkHousingId: id('room.vacant') }],
  }
  member.ask(leaseApi.addRentAgreement, { ...lease, billFormList: ask(leaseApi.createAgreenPrevBill, lease) })
}

/** 周敏 settles an ended contract. The settlement is agreed to and paid, and its payment refused by the review. */
const settles =
  (side: keyof typeof settlementEndpoints) =>
  ({ member, ask, id, w }: Team) => {
    // The endpoints differ by side, but the three steps of 林晓 are the same for both: agree, pay,
    // refuse the payment. The cases expect 周敏 three times, as many messages as there are steps.
    const { settle, audit, cash } = settlementEndpoints[side]
    const contract = id(side === 'lease' ? 'lease.ended' : 'contract.ended')
    const inFeeItemList = [{ id: '7', name: '水费', amount: 90000 }]
    member.ask(settle, { id: contract, abortDate: w.today, inFeeItemList })
    // Looked up through the contract, since the id of the new settlement is needed for both the
    // approval and the payment.
    const ids = [settlementOf(w, side, contract)!.id]
    ask(audit, { ids, status: 3 })
    ask(cash, { ids, status: 3, cashDate: w.today, fkAccountId: id('account.main') })
    // Works on the newest payment, so it has to follow the booking directly; another payment made
    // in between would be refused instead.
    ask(newfunctionApi.updateRentFlowStatusByTypeFour, { ids: [w.all('Payment').at(-1)!.id], status: 4 })
  }

/**
 * Events, and who gets a message: colleagues by name, or all holders of a function except the one who did it. A new
 * message needs a line here.
 */
const cases: [what: string, happens: (team: Team) => unknown, told: string | { holders: string }][] = [
  ['a fault is registered', ({ member }) => member.ask(leaseApi.addFollow, report), { holders: '报事报修' }],
  [
    'nothing is done about it',
    ({ member, ask, does }) => {
      // The report is stored directly in the name of 周敏. Registering it through `addFollow` would
      // also tell the holders of 报事报修, as the first case shows, and these messages would be
      // counted here.
      const about = { ...report, status: 2, createId: member.w.member!.id }
      ask(leaseApi.updateFollow, { id: does(() => member.w.add('RentFollow', about)).id, status: 4 })
    },
    '周敏',
  ],
  [
    'a room needs a repair',
    ({ member, id }) => member.ask(appApi.addRepair, { fkHousingId: id('room.let'), faultDescription: '漏水' }),
    { holders: '报事报修' },
  ],
  [
    'somebody is sent to repair it',
    ({ ask, w }) => {
      const reqId = w.by('RentRepairReport', 'status', 1)[0]!.id
      ask(appApi.updateRentRepairReportToMai, { reqId, miName: '孙悦', miPhone: '13700137005' })
    },
    '孙悦',
  ],
  [
    'a collection that a colleague has registered is withdrawn',
    ({ member, ask, id, w }) => {
      // 周敏 registers the 500 and 林晓 withdraws it. Only the withdrawal may produce a message, so a
      // single 周敏 is expected.
      const money = { fkAgreementBillId: id('bill.overdue'), payDate: w.today, planAmount: 500 }
      member.ask(leaseApi.saveRentAgreementBillPayNew, money)
      ask(newfunctionApi.agreementBillPayCancel, { reqId: w.all('Payment').at(-1)!.id })
    },
    '周敏',
  ],
  [
    'another one is booked, and its flow deleted',
    ({ member, ask, id, w }) => {
      const money = { fkAgreementBillId: id('bill.overdue'), payDate: w.today, planAmount: 500 }
      member.ask(leaseApi.saveRentAgreementBillPayNew, money)
      // Kept before the booking, because the booking and the deletion of its flow both address
      // this payment. Each of them tells 周敏, hence the name appears twice.
      const reqId = w.all('Payment').at(-1)!.id
      const booking = { status: 3, cashDate: w.today, fkAccountId: id('account.main') }
      ask(leaseBaseApi.receiveRentFlowNew, { ...booking, ids: [reqId] })
      ask(workOvertimeApi.delOhterFlow, { reqId, note: '付款人有误' })
    },
    '周敏 周敏',
  ],
  ['a lease is settled, and its payment refused', settles('lease'), '周敏 周敏 周敏'],
  ['an owner’s contract is settled, and its payment refused', settles('owner'), '周敏 周敏 周敏'],
  ['a lease is entered', signs, { holders: '批量锁定' }],
  [
    'a tenant with keys gets another number from a colleague who may not give any',
    ({ member, w, does }) => {
      // Tenant and key are tied only by the phone number here: the key is stored with the tenant's
      // old number, and the update then changes the last digit from 1 to 2.
      const tenant = does(() => w.add('RentTenant', { name: '夏沫', tel: '13500000001', status: 1 }))
      const fkDeviceId = w.all('Device')[0]!.id
      does(() => w.add('DoorKey', { phone: tenant.tel, status: 1, givenTo: '', fkDeviceId }))
      member.ask(leaseApi.updateRenter, { ...tenant, tel: '13500000002' })
    },
    { holders: '智能设备' },
  ],
  [
    'somebody asks for a key',
    ({ member }) => member.ask(accessApplyApi.applyAdd, { name: '周敏', sn: 'MJ20260301' }),
    '林晓 欧阳若兰 赵启航', // administrators, and who manages devices
  ],
  [
    'an invoice is agreed to',
    ({ member, ask, id }) => {
      // 周敏 applies and 林晓 agrees, so the applicant is told as well as the colleague who gets a
      // copy.
      const applied = member.ask(workOvertimeApi.addRentInvoiceApply, { ...invoice, fkCompanyId: id('company.main') })
      ask(workOvertimeApi.auditRentInvoiceApply, { id: applied.id, status: 3 })
    },
    '周敏 赵启航', // who gets a copy
  ],
  [
    'a statement of wages is sent',
    ({ ask, w }) => {
      // Picks a line of 陈嘉禾 whose `sureTag` isn't set; the sample data must contain one, or the
      // case fails before anything is sent.
      const line = w.all('RentWageBillEmp').find((one) => !one.sureTag && one.objPersonName === '陈嘉禾')!
      ask(workOvertimeApi.sendWageToPer, { ids: [line.id] })
    },
    '陈嘉禾',
  ],
  [
    'contracts are handed over',
    ({ ask, w, id }) =>
      ask(leaseBaseApi.adjustEmper, { objectType: 1, objPersonId: w.member!.id, objPersonId1: id('staff.leasing') }),
    '陈嘉禾',
  ],
  [
    'a colleague who leaves hands over to another one',
    ({ ask, id }) =>
      ask(newfunctionApi.empdataToOtheremp, {
        fkEmpIdsource: id('staff.leasing'),
        fkEmpIdTraget: id('staff.finance'),
      }),
    '赵启航',
  ],
  [
    'somebody takes over from a colleague',
    ({ ask, id, w }) =>
      ask(newfunctionApi.empdataToOtheremp, { fkEmpIdsource: id('staff.leasing'), fkEmpIdTraget: w.member!.id }),
    '',
  ],
  [
    'rents of two owners fall due',
    ({ member, w }) => {
      // The day has to change before the messages are fetched, as fetching them is the only call
      // here and must bring up the reminders for that day.
      w.clock.set('2026-12-23')
      member.ask(appApi.getMessage)
    },
    '林晓 欧阳若兰', // who look after these contracts
  ],
  [
    'somebody leaves the team',
    ({ member, w }) => {
      // Leaving takes two calls: the inner one passes no confirmation and returns a `retId`, which
      // the outer one hands back as `confirmRemove`.
      const leave = (confirmRemove = '') => member.ask(mobileApi.contactCancel, { id: w.team, confirmRemove }).retId
      leave(leave())
    },
    '林晓 赵启航',
  ],
]

// Recipients are compared as sorted lists, not as sets: a missing, an additional and a repeated
// message each make a case fail.
test.each(cases)('%s, and exactly the members concerned are told', async (_, happens, told) => {
  const service = await openService()
  const { w, signIn } = service
  const member = signIn('member')
  // Taken after signing in and before the event, so that messages of the sample data are left out.
  const newest = w.all('Message').at(-1)!.id
  happens({ ...service, member })
  const news = w.all('Message').filter(({ id }) => id > newest)
  // Finds the expected holders from roles: active members with the function or the role 管理员. It
  // always leaves out 周敏, so a case that names a function must let 周敏 cause the event.
  const holds = ({ name, status, roleIds }: Record<string, any>, id: string) =>
    status === 1 &&
    name !== '周敏' &&
    w.all('Role').some((role) => roleIds.includes(role.id) && (role.name === '管理员' || role.functionIds.includes(id)))
  // Names are split at spaces, and empty parts are dropped, so that a case with no names expects
  // no messages at all.
  const expected =
    typeof told === 'string'
      ? told.split(' ').filter(Boolean)
      : w.all('EnterpriseEmp').flatMap((one) => (holds(one, told.holders) ? one.name : []))
  expect(news.map(({ toId }) => w.get('EnterpriseEmp', toId)?.name).sort()).toEqual(expected.sort())
})

test('what a colleague had submitted before leaving comes back to their successor', async () => {
  const { w, does, id, signIn, ...admin } = await openService()
  const [leaving, heir] = [signIn('operator'), signIn('member')]
  const applied = leaving.ask(workOvertimeApi.addRentInvoiceApply, { ...invoice, fkCompanyId: id('company.main') })
  const reported = leaving.ask(leaseApi.addFollow, report)
  const own = (): Doc[] => heir.ask(workOvertimeApi.getListRentInvoiceApplyByMY).dataList
  // Shows that the list of 周敏 has nothing before the hand-over, so what it holds at the end was
  // inherited.
  expect(own()).toEqual([])

  // 赵启航 gets a copy
  for (const one of [leaving.w.member!, w.need('EnterpriseEmp', id('staff.finance'))]) {
    admin.ask(newfunctionApi.empdataToOtheremp, { fkEmpIdsource: one.id, fkEmpIdTraget: heir.w.member!.id })
    // Membership ends only after the hand-over, so both colleagues already have 周敏 as successor
    // when 林晓 refuses the application.
    does(() => endMembership(w.root, w.team, w.need('EnterpriseEmp', one.id)))
  }
  const newest = w.all('Message').at(-1)!.id
  admin.ask(workOvertimeApi.auditRentInvoiceApply, { id: applied.id, status: 4 })
  admin.ask(leaseApi.updateFollow, { id: reported.id, status: 4 })
  const news = w.all('Message').filter((message) => message.id > newest)
  // 周敏 succeeds both the applicant and the colleague who gets a copy, yet is told of the invoice
  // once. The second message is about the reported fault.
  expect(news.map(({ toId, message }) => [toId, message])).toEqual([
    [heir.w.member!.id, '林晓驳回了欧阳若兰提交的开票申请（朗月）'],
    [heir.w.member!.id, '东城1201：漏水'],
  ])
  // `ofOthers` is false: the inherited application counts as the successor's own.
  expect(own()).toMatchObject([{ id: applied.id, ofOthers: false }])
})

/** A settlement that 周敏 has submitted, with the messages about it since then. */
async function openSettlement() {
  // Takes a settlement that is already submitted and makes 周敏 its submitter by rewriting the
  // latest decision on it, with id and name together. The mark is set after that.
  const service = await openService()
  const { ask, does, w, signIn } = service
  const member = signIn('member')
  const settlement = w.by('RentAgreementBill', 'type', 4).find(({ status }) => status === 2)!
  const { id: submission } = w.by('Decision', 'docId', settlement.id).at(-1)!
  does(() => w.put('Decision', submission, { empId: member.w.member!.id, empName: '周敏' }))
  let seen = w.all('Message').at(-1)!.id
  return {
    ...service,
    member,
    /** 周敏 leaves the team without a hand-over. */
    leave() {
      const cancel = (confirmRemove = '') => member.ask(mobileApi.contactCancel, { id: w.team, confirmRemove }).retId
      cancel(cancel())
    },
    refuse: () => ask(leaseBaseApi.auditRentAgreementBill, { ids: [settlement.id], status: 4, memo: '请扣清洁费' }),
    hand: (from: string, to: string) =>
      ask(newfunctionApi.empdataToOtheremp, { fkEmpIdsource: from, fkEmpIdTraget: to }),
    /** The members who were told of the refusal since the last call, with the text. */
    told() {
      // Restricted to messages about this settlement, so that news of somebody's departure doesn't
      // show up in the results.
      const news = w.by('Message', 'fkBillId', settlement.id).filter(({ id }) => id > seen)
      // Moves past all messages, not just those returned, so the next call reports only what was
      // stored in between.
      seen = w.all('Message').at(-1)!.id
      return news.map(({ toId, message }) => `${w.need('EnterpriseEmp', toId).name}: ${message}`).sort()
    },
  }
}

test('what was refused of a colleague is told to each successor once, after the colleague has left', async () => {
  const { ask, hand, id, member, refuse, told } = await openSettlement()
  const [leaving, heir, next] = [member.w.member!.id, id('staff.leasing'), id('staff.finance')]
  refuse()
  expect(told()).toEqual(['周敏: 林晓驳回了您提交的结算账单（田甜）：请扣清洁费'])
  // A hand-over alone tells nobody, since 周敏 is still in the team and knows of the refusal. The
  // message to 陈嘉禾 comes with the removal below.
  hand(leaving, heir)
  expect(told()).toEqual([])
  ask(mobileApi.unbindEmp, { id: leaving })
  expect(told()).toEqual(['陈嘉禾: 周敏提交的结算账单（田甜）已被驳回：请扣清洁费'])
  hand(heir, next)
  expect(told()).toEqual([])
  // The second departure passes the refusal on along the chain, still under the name of 周敏, who
  // submitted it.
  ask(mobileApi.unbindEmp, { id: heir })
  expect(told()).toEqual(['赵启航: 周敏提交的结算账单（田甜）已被驳回：请扣清洁费'])
})

test('without a successor administrators are told, of later refusals, too, and then whoever takes over', async () => {
  const { hand, id, leave, member, refuse, told } = await openSettlement()
  leave()
  refuse()
  // 林晓 is an administrator, too, but made the refusal and is therefore not told.
  expect(told()).toEqual(['赵启航: 林晓驳回了周敏提交的结算账单（田甜）：请扣清洁费'])
  // 赵启航 takes over first but already knows from the refusal, so only 陈嘉禾 gets a message.
  for (const to of ['staff.finance', 'staff.leasing']) hand(member.w.member!.id, id(to))
  expect(told()).toEqual(['陈嘉禾: 周敏提交的结算账单（田甜）已被驳回：请扣清洁费'])
})

test('administrators are told of a refused collection when its submitter leaves, but not of withdrawn ones', async () => {
  const { ask, id, leave, member, w } = await openSettlement()
  const bill = id('bill.overdue')
  const [refusedOne, withdrawn] = [500, 600].map((planAmount) => {
    member.ask(leaseApi.saveRentAgreementBillPayNew, { fkAgreementBillId: bill, payDate: w.today, planAmount })
    return w.all('Payment').at(-1)!.id
  })
  ask(leaseBaseApi.receiveRentFlowNew, { ids: [refusedOne], status: 4, memo: '未到账', cashDate: '' })
  // Set after the refusal, so that the message about the refusal itself isn't counted, only those
  // caused by the departure and the withdrawal.
  const newest = w.all('Message').at(-1)!.id
  leave()
  ask(newfunctionApi.agreementBillPayCancel, { reqId: withdrawn })
  const news = w.by('Message', 'fkBillId', bill).filter((message) => message.id > newest)
  const text = expect.stringMatching(/^周敏提交的租金账单（.+）的收款已被驳回：未到账$/)
  // Two administrators get one message each about the refused 500. The 600, withdrawn after the
  // departure, adds none.
  expect(news.map(({ message }) => message)).toEqual([text, text])
})

// The limit is inclusive: a refusal 60 days old is still passed on, one of 61 days no longer.
test.each([
  [60, ['林晓', '赵启航']],
  [61, []],
])('what was refused %d days before its submitter leaves is told to %j', async (days, names) => {
  const { leave, refuse, told, w } = await openSettlement()
  refuse()
  // Discards the message that the refusal has just sent, so the last reading covers only the
  // departure.
  told()
  w.clock.set(addDays(w.today, days))
  leave()
  expect(told()).toEqual(names.map((name) => `${name}: 周敏提交的结算账单（田甜）已被驳回：请扣清洁费`))
})
