import { workApi } from '../../../src/api/workApi'
import { given, isFound, page, searchText } from '../../kernel/kind'
import { serve } from '../../kernel/serve'
import type { Doc } from '../../kernel/store'
import type { World } from '../../kernel/world'
import { aboutOf, pageOf, type About } from '../../model/approvals'
import { billRules, payeeNow } from '../../model/bills'
import { roomNames } from '../../model/rooms'
import type { Payment } from '../../model/stored'
import { subjectOf } from '../../model/subjects'

/** The link to the decided payment, or to its document if the payment is gone. */
const linkOf = (w: World, docId: string, payment?: Payment) =>
  payment ? billRules(w.find(docId)!.kind).flow.page(payment) : pageOf(w, docId)

/** The data of the decided document. For a payment to a former owner, it names that owner. */
function aboutThat(w: World, { docId, paymentId }: Doc): About {
  const about = aboutOf(w, docId)
  return { ...about, person: payeeNow(w, w.get('Payment', paymentId), about) }
}

/** The user's decisions at one kind of desk, newest first. */
function decided(w: World, desk: 'audit' | 'book' | 'review', query: Record<string, any>) {
  const text = searchText(query)
  const found = w
    .by('Decision', 'empId', w.member?.id)
    .filter((entry) => entry.status !== 1 && (entry.desk ?? 'audit') === desk && w.find(entry.docId))
    .filter((entry) => !text || isFound(Object.values(called(w, aboutThat(w, entry))), text))
    .sort((a, b) => b.createTime.localeCompare(a.createTime) || b.id.localeCompare(a.id))
  return page(found, query, (entry) => row(w, entry))
}

/** The texts that a search for decisions looks in. */
const called = (w: World, { name, person, feeItemId, rooms }: About) => ({
  // some kinds have no person, and put the room's name there
  fkObjpersonName: person.id ? person.name : '',
  huoseName: roomNames(w, rooms),
  dataFlagDesc: subjectOf(w, feeItemId)?.name ?? name,
})

function row(w: World, entry: Doc) {
  const { id, docId, paymentId, status, amount, createTime, empName } = entry
  const about = aboutThat(w, entry)
  const names = called(w, about)
  return {
    id,
    linkUrl: linkOf(w, docId, w.get('Payment', paymentId)),
    name: [about.person.name, names.dataFlagDesc].filter(Boolean).join('-'),
    ...names,
    fkCompanyName: w.get('RentCompany', about.companyId)?.name ?? '',
    type: about.direction,
    auditName: empName,
    curAuditTime: createTime,
    curAuditAmount: given(amount) ? amount : about.amount,
    curAuditStatus: status,
    curAuditStatusDesc: status === 3 ? '同意' : '驳回',
  }
}

serve(workApi, {
  getPageListStaticAuditBill: (query, w) => decided(w, 'audit', query),
  getPageListStaticAuditFlowDept: (query, w) => decided(w, 'book', query),
  // this page searches its loaded rows by itself
  getPageListStaticAuditFlowLeader: (query, w) => decided(w, 'review', { ...query, name: '' }),
})
