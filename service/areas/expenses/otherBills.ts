import { leaseBaseApi } from '../../../src/api/leaseBaseApi'
import { detail, kind } from '../../kernel/kind'
import { serve, when } from '../../kernel/serve'
import type { Doc } from '../../kernel/store'
import type { World } from '../../kernel/world'
import { document, processes, states, submit } from '../../model/approvals'
import { amounts, billKind, billOf } from '../../model/bills'
import { documentDesk, paymentDesk } from '../../model/desks'
import { rowOf } from '../../model/menu'
import { payAgreed } from '../../model/payments'
import { queue } from '../../model/pending'
import { menu } from './menu'

const name = 'RentOtherBill'

billKind(name, (bill) => ({
  direction: bill.type,
  real: bill.applyAmount,
  due: bill.billDate,
  masterId: '',
  companyId: bill.fkCompanyId,
  person: { type: bill.objPersonType, id: bill.objPersonId, name: bill.objPersonName },
  rooms: bill.fkHousingId ? [bill.fkHousingId] : [],
  feeItemId: bill.fkFeeItemId,
  counts: bill.status !== states.draft,
}))
document(name, { process: ({ type }) => (type === 1 ? processes.otherIncome : processes.payment), agreed: payAgreed })

kind(name, {
  view(bill, w) {
    const { raised, open } = amounts(w, billOf(w, bill.id))
    return { sendAmountOk: raised, sendAmountEnable: open }
  },
})

/** Each line of the form becomes a bill of its own. */
function addBills({ feeFormList, status, type, ...head }: Record<string, any>, w: World) {
  for (const line of feeFormList as Doc[]) {
    const { id } = w.add(name, {
      ...head,
      ...line,
      type: Number(type),
      applyAmount: Number(line.applyAmount),
      status: states.draft,
      createName: w.member?.name,
    })
    if (Number(status) === states.pending) submit(w, name, id)
  }
}

const audits = documentDesk(name)
const pays = paymentDesk(name, 'book', { fits: ({ direction }) => direction === 2 })
const receipts = paymentDesk(name, 'book', { fits: ({ direction }) => direction === 1 })
const reviews = paymentDesk(name, 'review')

queue({ step: 'audit', at: rowOf(menu, '其他账单审核'), rows: audits.rows })
queue({ step: 'book', at: rowOf(menu, '其他流水付款'), rows: pays.rows })
queue({ step: 'book', at: rowOf(menu, '其他流水收款'), rows: receipts.rows })
queue({ step: 'review', at: rowOf(menu, '其他流水复核'), rows: reviews.rows })

serve(leaseBaseApi, {
  addRentOtherBillNew: addBills,
  getDetailRentOtherBill: detail(name),
  getPageListRentOtherBill: when({ queryType: 20 }, audits.list),
  auditRentOtherBill: audits.decide,
  getPageListRentOtherFlow: when({ queryType: 20 }, pays.list),
  payRentOtherFlow: pays.decide,
  receiveRentOtherFlow: receipts.decide,
  reviewRentOtherFlow: reviews.decide,
})
serve(leaseBaseApi, { getPageListRentOtherFlow: when({ queryType: 30 }, receipts.list) })
serve(leaseBaseApi, { getPageListRentOtherFlow: when({ queryType: 21 }, reviews.list) })
