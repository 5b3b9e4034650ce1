import { billNames } from '../../../src/records/billPlan'
import { leaseApi } from '../../../src/api/leaseApi'
import { leaseBaseApi } from '../../../src/api/leaseBaseApi'
import { agrees } from '../../../src/records/decision'
import { given } from '../../kernel/kind'
import { serveTo } from '../../kernel/serve'
import { refuse, type World } from '../../kernel/world'
import { refuseHandled, timeline } from '../../model/approvals'
import { billPaid, paymentOn } from '../../model/bills'
import { byCode, deskList, paymentDesk, paymentRow } from '../../model/desks'
import { share } from '../../model/flows'
import { move, waiting } from '../../model/payments'
import { shownAccount } from '../../model/payee'
import { paymentsOf, paymentWork, sheetsOf, type Rows } from '../../model/pending'
import { decides, seesDeals } from '../../model/people'
import { roomNames } from '../../model/rooms'
import { subjectOf } from '../../model/subjects'
import { named } from './duesRows'
import { periodic } from './periodic'
import { arriving } from './receipts'

const owners = 'RentContractBill'
/** Payments to owners that can be booked, including the single lines of sheets. */
const payable: Rows = (w) => [
  ...paymentsOf(owners, 'book', periodic)(w),
  ...sheetsOf('book')(w)
    .flatMap(({ payments }) => payments.map((payment) => paymentWork(w, payment)))
    .filter((work) => work.kind === owners && periodic(work)),
]
const pays = { ...paymentDesk(owners, 'book', { fits: periodic }), list: deskList(payable, named) }
const receipts = { ...paymentDesk('RentAgreementBill', 'book', { fits: periodic }), list: deskList(arriving, named) }
const reviews = paymentDesk(owners, 'review', { fits: periodic, more: named })

/** A payment on a contract's bill, divided over the rooms of the contract. */
function flow(w: World, id: unknown) {
  const payment = paymentOn(w, ['RentAgreementBill', owners], id)
  const bill = billPaid(w, payment)
  const { doc, direction, rooms, feeItemId } = bill
  const { accountName, bankName, bankNo } = shownAccount(w, bill, payment)
  const item = { payDate: payment.payDate, payAmount: payment.planAmount, commission: payment.commission }
  return {
    ...paymentRow(w, id),
    typeDesc: billNames[doc.type as keyof typeof billNames],
    objPersonAccountName: accountName,
    objPersonBankName: bankName,
    objPersonBankNo: bankNo,
    flowHousingList: rooms.map((room) => {
      const amount = share(payment.payAmount, rooms, (one) => one === room)
      const fkFeeItemName = subjectOf(w, feeItemId)?.name ?? '结算'
      return {
        fkHousingName: roomNames(w, [room]),
        amount,
        flowHousingItemFormList: [{ fkFeeItemId: feeItemId, fkFeeItemName, amount }],
      }
    }),
    billType: 1,
    agreementBillAuditList: timeline(w, 'paymentId', payment.id),
    fromType: direction,
    [direction === 1 ? 'agreementBillPayItem' : 'contractBillPayItem']: {
      ...item,
      img: payment.picPaths,
      memo: payment.memo,
    },
  }
}

/** Refuses an account of another company, since users who choose the company last would overlook it. */
function checkAccount(w: World, { fkCompanyId, fkAccountId }: Record<string, unknown>) {
  const account = w.get('RentAccount', fkAccountId)
  if (account && given(fkCompanyId) && account.fkCompanyId !== String(fkCompanyId)) refuse('请选择所属公司的账户')
}

serveTo(decides, leaseBaseApi, {
  getPageListFlow: byCode('code', { 913: pays.list, 914: receipts.list, 920: reviews.list, '': receipts.list }),
  payRentFlow: pays.decide,
  receiveRentFlow(body, w) {
    const agreed = agrees({ status: body.status })
    if (agreed) checkAccount(w, body)
    receipts.decide(body, w)
    if (agreed && given(body.fkProjectId))
      for (const id of body.ids) w.put('Payment', id, { fkProjectId: body.fkProjectId })
  },
  updateRentFlowStatus: reviews.decide,
  /** Stores the chosen account as a draft, or books the payment. */
  updateRentFlowAccount({ id, fkCompanyId, fkAccountId, picPaths, status }, w) {
    checkAccount(w, { fkCompanyId, fkAccountId })
    if (!waiting(w, 'book', id).length) refuseHandled(w, [id])
    if (Number(status) === 1) w.put('Payment', id, { fkAccountId, picPaths })
    else
      for (const payment of move(w, 'book', [id], { agree: true, cashDate: w.today, fkAccountId }))
        // the form begins with the stored pictures, and may have removed some
        w.put('Payment', payment.id, { picPaths })
  },
})
serveTo(seesDeals, leaseApi, { detailFlow: ({ reqId }, w) => flow(w, reqId) })
