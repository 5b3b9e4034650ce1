import { workOvertimeApi } from '../../../src/api/workOvertimeApi'
import { hasMoved } from '../../../src/records/transfer'
import { ensureList } from '../../../src/utils/groupBy'
import { inUse, page } from '../../kernel/kind'
import { serveTo } from '../../kernel/serve'
import type { Doc } from '../../kernel/store'
import { refuse, type World } from '../../kernel/world'
import { balance } from '../../model/balance'
import { billOf, billOfPayment } from '../../model/bills'
import { noteDecision } from '../../model/decisionNews'
import { approvalDocument, approvalStates } from '../../model/documents'
import { flows, type Flow } from '../../model/flows'
import { logOf, writeLog } from '../../model/log'
import { deleteFlow } from '../../model/payments'
import { may, serviceWorld } from '../../model/people'
import { flowRow, joinHiddenFlows, total } from './ledger'

/** The id of the document or sheet with which a payment was approved; empty if there is none. */
const approvedDocumentId = (w: World, payment: string) => {
  const { billId, sheetId } = w.need('Payment', payment)
  return sheetId || approvalDocument(w, billOf(w, billId))?.doc.id || ''
}

/** Restores a deleted account that holds money again, so that a corrected flow can be booked there. */
function restoreAccount(w: World, accountId: unknown) {
  const account = w.get('RentAccount', accountId)
  if (account && !inUse(account) && balance(w, account)) w.put('RentAccount', account.id, { status: 1 })
}

/** Deletes a transfer and its fee, which restores the balances of both accounts. */
function deleteTransfer(w: World, transfer: Doc, reason: string) {
  const { id, financeTime, fromFkAccountId, toFkAccountId, transferAmount } = transfer
  if (!hasMoved(transfer)) refuse('该流水未入账')
  w.remove('RentTransfer', id)
  for (const account of [fromFkAccountId, toFkAccountId]) restoreAccount(w, account)
  const [from, to] = [fromFkAccountId, toFkAccountId].map((account) => w.get('RentAccount', account)?.name)
  writeLog(w, 'flow', `${reason}（${financeTime}，${from}转至${to}，${transferAmount}元）`, '', { transfer })
}

/** Names the deletion in the history of a contract's bill, and to the submitter of its payment. */
function noteDeletion(w: World, paymentId: string, memo: string) {
  const { kind, doc } = billOf(w, w.need('Payment', paymentId).billId)
  // a loan's bill may go with its payment
  if (kind !== 'RentLendBill')
    noteDecision(w, { docId: doc.id, paymentId, status: 4, desk: 'void', did: '删除流水', memo })
}

serveTo((w) => may(w, '删除流水'), workOvertimeApi, {
  /** Deletes a flow. The log describes it, since it can't be opened any more. */
  delOhterFlow({ note: reason, reqId, type }, w) {
    if (!reason) refuse('请输入删除原因')
    if (Number(type) === 6) refuse('汇总的流水请逐条删除')
    const transfer = w.get('RentTransfer', reqId)
    if (transfer) return deleteTransfer(w, transfer, reason)
    const payment = w.need('Payment', reqId, '流水不存在或已删除')
    const flow = joinHiddenFlows(flows(w, { startTime: payment.cashDate, endTime: payment.cashDate })).find(
      ({ id }) => id === payment.id,
    )
    if (!flow) refuse('该流水未入账')
    const { cashDate, typeDesc, amount, objPersonName } = flowRow(w, flow)
    // the log is also read by members who may not see wages and dividends
    const name = flow.parts ? objPersonName : billOfPayment(serviceWorld(w), payment).person.name
    const parts = flow.parts ?? [flow]
    const documents = new Map<string, Flow[]>()
    for (const part of parts) ensureList(documents, approvedDocumentId(w, part.id)).push(part)
    // rents and deposits outside of sheets have no document
    documents.get('')?.forEach(({ id }) => noteDeletion(w, id, reason))
    for (const { id } of parts) deleteFlow(w, id)
    restoreAccount(w, payment.fkAccountId)
    // the submitter finds the request refused, with the reason; one with other payments waits for approval again
    for (const [docId, own] of documents) {
      const { kind, doc } = w.find(docId) ?? {}
      const status = doc?.status
      // a sheet with other lines stays as it is
      if (kind === 'RentCollect' && status === approvalStates.agreed)
        own.forEach(({ id }) => noteDeletion(w, id, reason))
      if (status !== approvalStates.rejected && status !== approvalStates.pending) continue
      const desk = status === approvalStates.pending ? 'book' : 'audit'
      noteDecision(w, { docId, status: 4, amount: total(own), memo: `删除流水：${reason}`, desk })
    }
    writeLog(w, 'flow', `${reason}（${[cashDate, name, `${typeDesc}${amount}元`].filter(Boolean).join('，')}）`, '', {
      payments: parts.map(({ id }) => id),
      cashDate,
    })
  },
  delOhterFlowLog: (query, w) => page(logOf(w, 'flow', query.homeId), query),
})
