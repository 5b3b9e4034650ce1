import { given, isFound, page, searchText } from '../kernel/kind'
import type { Doc } from '../kernel/store'
import type { World } from '../kernel/world'
import { aboutOf, pageOf, type About } from './approvals'
import { billRules, payeeNow } from './bills'
import { roomNames } from './rooms'
import type { Payment } from './stored'
import { subjectOf } from './subjects'

/** The decisions on a document or payment, without its submission. */
export const decisionsOn = (w: World, field: 'docId' | 'paymentId', id: unknown) =>
  w.by('Decision', field, id).filter(({ status }) => status !== 1)

/**
 * Whether the same amount was registered or submitted again on the bill since a collection was returned. A corrected
 * collection keeps its id, so its submissions tell this.
 */
export function enteredAnew(w: World, { id, billId, planAmount }: Payment) {
  const refusal = decisionsOn(w, 'paymentId', id).at(-1)
  return w
    .by('Decision', 'docId', billId)
    .filter((entry) => entry.status === 1 && entry.amount === planAmount && entry.id > (refusal?.id ?? id))
    .some(({ paymentId }) => (w.get('Payment', paymentId)?.stage ?? 'returned') !== 'returned')
}

/** The fields of a decision that pages show beside its payment, unless a later opinion stands there. */
export const auditFields = (level: 'dept' | 'leader', payment: Payment, decision?: Doc) =>
  decision &&
  decision.createTime >= (payment[`${level}AuditTime`] ?? '') && {
    [`${level}AuditName`]: decision.empName,
    [`${level}AuditTime`]: decision.createTime,
    [`${level}AuditAmount`]: decision.status === 3 ? payment.planAmount : 0,
    [`${level}AuditMemo`]: decision.memo,
  }

/** The link to the decided payment, or to its document if the payment is gone. */
const linkOf = (w: World, docId: string, payment?: Payment) =>
  payment ? billRules(w.find(docId)!.kind).flow.page(payment) : pageOf(w, docId)

/** The data of the decided document. For a payment to a former owner, it names that owner. */
function aboutThat(w: World, { docId, paymentId }: Doc): About {
  const about = aboutOf(w, docId)
  return { ...about, person: payeeNow(w, w.get('Payment', paymentId), about) }
}

/** The user's decisions at one kind of desk, newest first. */
export function decided(w: World, desk: 'audit' | 'book' | 'review', query: Record<string, any>) {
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
