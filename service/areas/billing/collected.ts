/*
 * Serves the queues in which money from tenants is first audited and then booked, either payment
 * by payment or as groups registered over several bills. A desk pairs a list with a decision, and
 * the audit and booking desks of each sort are joined into a two-step desk that answers the
 * endpoints. The `rows` of the four desks also feed the queues declared at the end, so a list and
 * its menu entry draw on the same work.
 */
import { leaseBaseApi } from '../../../src/api/leaseBaseApi'
import { newfunctionApi } from '../../../src/api/newfunctionApi'
import { maskedRecord } from '../../kernel/kind'
import { serveTo, when } from '../../kernel/serve'
import type { World } from '../../kernel/world'
import { billWithContract } from '../../model/billRow'
import { billOf } from '../../model/bills'
import { chosenIds, decisionOf, deskList, paymentDesk, twoStepDesk, type Desk } from '../../model/desks'
import { rowOf } from '../../model/menu'
import { decidePayments } from '../../model/payments'
import { pendingGroups, declareQueue } from '../../model/pending'
import { decides } from '../../model/people'
import { nameWithPeriod } from './duesRows'
import { menu } from './menu'
import { isPeriodic } from './periodic'

/** The queues of tenants' payments: single collections, and those that were registered for several bills. */
const singleDesk = (stage: 'audit' | 'book') =>
  paymentDesk('RentAgreementBill', stage, { fits: isPeriodic, more: nameWithPeriod })

/**
 * Builds the desk of one stage for groups. A row takes its creator from the first payment, so
 * `pendingGroups` must not give a group without payments.
 */
function groupDesk(stage: 'audit' | 'book'): Desk {
  const rows = pendingGroups(stage)
  return {
    rows,
    list: deskList(rows, ({ payments, amount }) => ({
      createName: payments[0]!.createName,
      billNum: payments.length,
      payAmount: amount,
      realAmount: amount,
    })),
    decide(body, w) {
      // The groups are all looked up before the decision, so an unknown id stops the request
      // before anything is booked.
      const ids = chosenIds(body).map((id) => w.need('RentCollectGroup', id).id)
      decidePayments(w, stage, ids, decisionOf(body))
    },
  }
}

const singleDesks = { audit: singleDesk('audit'), book: singleDesk('book') }
const groupDesks = { audit: groupDesk('audit'), book: groupDesk('book') }

const singleCollections = twoStepDesk(singleDesks.audit, singleDesks.book)
const groupCollections = twoStepDesk(groupDesks.audit, groupDesks.book)

serveTo(decides, leaseBaseApi, {
  getPageListRentAgreementBillPay: when({ submitFlag: [0, 1] }, singleCollections.list), // 账单收款审核, 账单收款
  payBillAgreementNew: singleCollections.decide,
})
serveTo(decides, newfunctionApi, {
  getcollectList: groupCollections.list,
  payBillAgreementNew: groupCollections.decide,
  // A returned payment keeps its `groupId`, so it has to be filtered out here by its stage.
  getcollectDetailList: ({ id }, w: World) =>
    w
      .by('Payment', 'groupId', w.need('RentCollectGroup', id).id)
      .filter(({ stage }) => stage !== 'returned')
      .map((payment) => ({
        bill: billWithContract(w, 'lease', billOf(w, payment.billId)),
        billPay: maskedRecord(w, payment),
      })),
})

// `rowOf` finds the menu row by these names, so a page renamed in the menu must be renamed here
// too.
for (const [name, step, { rows }] of [
  ['账单收款审核', 'audit', singleDesks.audit],
  ['账单收款', 'book', singleDesks.book],
  ['批量收款审核', 'audit', groupDesks.audit],
  ['批量账单收款', 'book', groupDesks.book],
] as const)
  declareQueue({ step, at: rowOf(menu, name), rows })
