import { workApi } from '../../../src/api/workApi'
import { isFound, isGiven, page, searchText } from '../../kernel/kind'
import { serve } from '../../kernel/serve'
import type { Doc } from '../../kernel/store'
import type { World } from '../../kernel/world'
import { billRules, payeeNow } from '../../model/bills'
import { companyName } from '../../model/companies'
import { documentLink, summaryOf, type DocumentSummary } from '../../model/documents'
import { roomNames } from '../../model/rooms'
import type { Payment } from '../../model/stored'
import { subjectOf } from '../../model/subjects'

/** The link to the decided payment, or to its document if the payment is gone. */
const linkOf = (w: World, docId: string, payment?: Payment) =>
  payment ? billRules(w.find(docId)!.kind).flow.page(payment) : documentLink(w, docId)

/** For a payment to a former owner, names that owner. */
function decidedDocument(w: World, { docId, paymentId }: Doc): DocumentSummary {
  const about = summaryOf(w, docId)
  return { ...about, person: payeeNow(w, w.get('Payment', paymentId), about) }
}

/** Those at one kind of desk, newest first. */
function ownDecisions(w: World, desk: 'audit' | 'book' | 'review', query: Record<string, any>) {
  const text = searchText(query)
  const found = w
    .by('Decision', 'empId', w.member?.id)
    .filter((entry) => entry.status !== 1 && (entry.desk ?? 'audit') === desk && w.find(entry.docId))
    .filter((entry) => !text || isFound(Object.values(documentTexts(w, decidedDocument(w, entry))), text))
    .sort((a, b) => b.createTime.localeCompare(a.createTime) || b.id.localeCompare(a.id))
  return page(found, query, (entry) => decisionRow(w, entry))
}

/** A search for decisions looks in these. */
const documentTexts = (w: World, { name, person, feeItemId, rooms }: DocumentSummary) => ({
  // some kinds have no person, and put the room's name there
  fkObjpersonName: person.id ? person.name : '',
  huoseName: roomNames(w, rooms),
  dataFlagDesc: subjectOf(w, feeItemId)?.name ?? name,
})

function decisionRow(w: World, entry: Doc) {
  const { id, docId, paymentId, status, amount, createTime, empName } = entry
  const about = decidedDocument(w, entry)
  const names = documentTexts(w, about)
  return {
    id,
    linkUrl: linkOf(w, docId, w.get('Payment', paymentId)),
    name: [about.person.name, names.dataFlagDesc].filter(Boolean).join('-'),
    ...names,
    fkCompanyName: companyName(w, about.companyId),
    type: about.direction,
    auditName: empName,
    curAuditTime: createTime,
    curAuditAmount: isGiven(amount) ? amount : about.amount,
    curAuditStatus: status,
    curAuditStatusDesc: status === 3 ? '同意' : '驳回',
  }
}

serve(workApi, {
  getPageListStaticAuditBill: (query, w) => ownDecisions(w, 'audit', query),
  getPageListStaticAuditFlowDept: (query, w) => ownDecisions(w, 'book', query),
  // this page searches its loaded rows by itself
  getPageListStaticAuditFlowLeader: (query, w) => ownDecisions(w, 'review', { ...query, name: '' }),
})
