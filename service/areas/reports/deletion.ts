import { workOvertimeApi } from '../../../src/api/workOvertimeApi'
import { hasMoved } from '../../../src/records/transfer'
import { listIn } from '../../../src/utils/groupBy'
import { inUse, page } from '../../kernel/kind'
import { serveTo } from '../../kernel/serve'
import type { Doc } from '../../kernel/store'
import { refuse, type World } from '../../kernel/world'
import { approvedFor, note, states } from '../../model/approvals'
import { balance } from '../../model/balance'
import { billOf, billPaid } from '../../model/bills'
import { flows, type Flow } from '../../model/flows'
import { logOf, writeLog } from '../../model/log'
import { erase } from '../../model/payments'
import { byItself, may } from '../../model/people'
import { discreet, flowRow, total } from './ledger'

/** The id of the document or sheet with which a payment was approved; empty if there is none. */
const approvedOn = (w: World, payment: string) => {
  const { billId, sheetId } = w.need('Payment', payment)
  return sheetId || approvedFor(w, billOf(w, billId))?.doc.id || ''
}

/** Restores a deleted account that holds money again, so that a corrected flow can be booked there. */
function restore(w: World, accountId: unknown) {
  const account = w.get('RentAccount', accountId)
  if (account && !inUse(account) && balance(w, account)) w.put('RentAccount', account.id, { status: 1 })
}

/** Deletes a transfer and its fee, which restores the balances of both accounts. */
function takeBack(w: World, transfer: Doc, reason: string) {
  const { id, financeTime, fromFkAccountId, toFkAccountId, transferAmount } = transfer
  if (!hasMoved(transfer)) refuse('该流水未入账')
  w.remove('RentTransfer', id)
  for (const account of [fromFkAccountId, toFkAccountId]) restore(w, account)
  const [from, to] = [fromFkAccountId, toFkAccountId].map((account) => w.get('RentAccount', account)?.name)
  writeLog(w, 'flow', `${reason}（${financeTime}，${from}转至${to}，${transferAmount}元）`, '', { transfer })
}

/** Names the deletion in the history of a contract's bill, and to the submitter of its payment. */
function tell(w: World, paymentId: string, memo: string) {
  const { kind, doc } = billOf(w, w.need('Payment', paymentId).billId)
  // a loan's bill may go with its payment
  if (kind !== 'RentLendBill') note(w, { docId: doc.id, paymentId, status: 4, desk: 'void', did: '删除流水', memo })
}

serveTo((w) => may(w, '删除流水'), workOvertimeApi, {
  /** Deletes a flow. The log describes it, since it can't be opened any more. */
  delOhterFlow({ note: reason, reqId, type }, w) {
    if (!reason) refuse('请输入删除原因')
    if (Number(type) === 6) refuse('汇总的流水请逐条删除')
    const transfer = w.get('RentTransfer', reqId)
    if (transfer) return takeBack(w, transfer, reason)
    const payment = w.need('Payment', reqId, '流水不存在或已删除')
    const flow = discreet(flows(w, { startTime: payment.cashDate, endTime: payment.cashDate })).find(
      ({ id }) => id === payment.id,
    )
    if (!flow) refuse('该流水未入账')
    const { cashDate, typeDesc, amount, objPersonName } = flowRow(w, flow)
    // the log is also read by members who may not see wages and dividends
    const name = flow.parts ? objPersonName : billPaid(byItself(w), payment).person.name
    const parts = flow.parts ?? [flow]
    const documents = new Map<string, Flow[]>()
    for (const part of parts) listIn(documents, approvedOn(w, part.id)).push(part)
    // rents and deposits outside of sheets have no document
    documents.get('')?.forEach(({ id }) => tell(w, id, reason))
    for (const { id } of parts) erase(w, id)
    restore(w, payment.fkAccountId)
    // the submitter finds the request refused, with the reason; one with other payments waits for approval again
    for (const [docId, own] of documents) {
      const { kind, doc } = w.find(docId) ?? {}
      const status = doc?.status
      // a sheet with other lines stays as it is
      if (kind === 'RentCollect' && status === states.agreed) own.forEach(({ id }) => tell(w, id, reason))
      if (status !== states.rejected && status !== states.pending) continue
      const desk = status === states.pending ? 'book' : 'audit'
      note(w, { docId, status: 4, amount: total(own), memo: `删除流水：${reason}`, desk })
    }
    writeLog(w, 'flow', `${reason}（${[cashDate, name, `${typeDesc}${amount}元`].filter(Boolean).join('，')}）`, '', {
      payments: parts.map(({ id }) => id),
      cashDate,
    })
  },
  delOhterFlowLog: (query, w) => page(logOf(w, 'flow', query.homeId), query),
})
