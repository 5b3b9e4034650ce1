import { leaseBaseApi } from '../../../src/api/leaseBaseApi'
import { newfunctionApi } from '../../../src/api/newfunctionApi'
import { readable } from '../../kernel/kind'
import { serveTo, when } from '../../kernel/serve'
import type { World } from '../../kernel/world'
import { namedBill } from '../../model/billRow'
import { billOf } from '../../model/bills'
import { decisionOf, deskList, idsOf, paymentDesk, steps, type Desk } from '../../model/desks'
import { rowOf } from '../../model/menu'
import { move } from '../../model/payments'
import { groupsOf, queue } from '../../model/pending'
import { decides } from '../../model/people'
import { named } from './duesRows'
import { menu } from './menu'
import { periodic } from './periodic'

/** The queues of tenants' payments: single collections, and those that were registered for several bills. */
const single = (stage: 'audit' | 'book') => paymentDesk('RentAgreementBill', stage, { fits: periodic, more: named })

function grouped(stage: 'audit' | 'book'): Desk {
  const rows = groupsOf(stage)
  return {
    rows,
    list: deskList(rows, ({ payments, amount }) => ({
      createName: payments[0]!.createName,
      billNum: payments.length,
      payAmount: amount,
      realAmount: amount,
    })),
    decide(body, w) {
      const ids = idsOf(body).map((id) => w.need('RentCollectGroup', id).id)
      move(w, stage, ids, decisionOf(body))
    },
  }
}

const singles = { audit: single('audit'), book: single('book') }
const groups = { audit: grouped('audit'), book: grouped('book') }

const one = steps(singles.audit, singles.book)
const several = steps(groups.audit, groups.book)

serveTo(decides, leaseBaseApi, {
  getPageListRentAgreementBillPay: when({ submitFlag: [0, 1] }, one.list),
  payBillAgreementNew: one.decide,
})
serveTo(decides, newfunctionApi, {
  getcollectList: several.list,
  payBillAgreementNew: several.decide,
  getcollectDetailList: ({ id }, w: World) =>
    w
      .by('Payment', 'groupId', w.need('RentCollectGroup', id).id)
      .filter(({ stage }) => stage !== 'returned')
      .map((payment) => ({ bill: namedBill(w, 'lease', billOf(w, payment.billId)), billPay: readable(w, payment) })),
})

for (const [name, step, { rows }] of [
  ['账单收款审核', 'audit', singles.audit],
  ['账单收款', 'book', singles.book],
  ['批量收款审核', 'audit', groups.audit],
  ['批量账单收款', 'book', groups.book],
] as const)
  queue({ step, at: rowOf(menu, name), rows })
