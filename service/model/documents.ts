import { fewRooms, fewNames } from '../../src/utils/common'
import { show } from '../kernel/kind'
import type { Doc } from '../kernel/store'
import { refuse, type World } from '../kernel/world'
import type { Process } from './approvals'
import { amounts, billOf, billRules, isBill, type BillTraits } from './bills'
import { roomNames } from './rooms'
import { subjectOf } from './subjects'

/** 1 draft → 2 pending → 3 agreed or 4 rejected → 2 again */
export const approvalStates = { draft: 1, pending: 2, agreed: 3, rejected: 4 } as const

/** Whether a document isn't submitted, or was withdrawn or rejected, so that it can be changed. */
export const canBeCorrected = ({ status }: Doc | { status?: unknown }) =>
  status === approvalStates.draft || status === approvalStates.rejected

/** The fields of a document whose approval begins anew, for the whole open amount. */
export const newApproval = { status: approvalStates.pending, curAuditLevel: 1, agreedAmount: undefined }

/** The data of a waiting document that users see and search by. */
export interface DocumentSummary extends BillTraits {
  /** its name if it has no subject */
  name: string
  /** one of `taskTypes` */
  task?: string
  /** the open amount, or the amount that earlier levels have agreed to */
  amount: number
  date: string
}

/** Rules of documents that aren't bills. */
interface DisplayRules {
  about(doc: Doc, w: World): DocumentSummary
  /** the link to its page */
  page(doc: Doc): string
}
interface ApprovalRules {
  process(doc: Doc): Process
  /** the bills that are paid after approval: the document itself, unless it is a sheet of several bills, or of none */
  bills?(doc: Doc, w: World): Doc[]
  /** runs after the last agreement; `amount` may be less than was requested */
  agreed?(doc: Doc, w: World, amount?: number): void
  rejected?(doc: Doc, w: World): void
  /** runs after it was withdrawn and is a draft again */
  withdrawn?(doc: Doc, w: World): void
}
type Rules = ApprovalRules & (DisplayRules | { [rule in keyof DisplayRules]?: undefined })
export const documentRules = new Map<string, Rules>()

/** Declares that records of a kind need an approval. */
export const declareDocuments = (kind: string, rules: Rules) => void documentRules.set(kind, rules)

export const approvalEffect = (kind: string) => documentRules.get(kind)?.agreed
export const finishWithdrawal = (w: World, kind: string, doc: Doc) => documentRules.get(kind)?.withdrawn?.(doc, w)

const rulesOf = (w: World, id: unknown) => documentRules.get(w.find(id)?.kind ?? '')

export const billsOfDocument = (w: World, doc: Doc): Doc[] => rulesOf(w, doc.id)?.bills?.(doc, w) ?? [doc]

/** The document whose approval allowed a bill's payment: the bill itself, or the sheet with its line. */
export const approvalDocument = (w: World, { doc, masterId }: { doc: Doc; masterId: string }) =>
  [doc.id, masterId].map((id) => w.find(id)).find((found) => found && documentRules.has(found.kind) && found.doc.levels)

export function documentLink(w: World, id: unknown): string {
  const { kind = '', doc } = w.find(id) ?? {}
  const page = documentRules.get(kind)?.page ?? (isBill(kind) && billRules(kind).page)
  return doc && page ? page(doc) : ''
}

export function summaryOf(w: World, id: unknown): DocumentSummary {
  const { kind, doc } = w.find(id) ?? refuse('单据不存在或已删除')
  const own = documentRules.get(kind)?.about?.(doc, w)
  if (own) return own
  const bill = billOf(w, id)
  const { direction, companyId, person, feeItemId, rooms, due, task } = bill
  return {
    direction,
    companyId,
    person,
    feeItemId,
    rooms,
    name: doc.billName ?? '',
    task,
    amount: Math.min(amounts(w, bill).open, doc.agreedAmount ?? Infinity),
    date: due,
  }
}

/** The data of a document; undefined if it is no bill and has no `about`. */
export function findSummary(w: World, id: unknown) {
  const { kind = '' } = w.find(id) ?? {}
  return documentRules.get(kind)?.about || isBill(kind) ? summaryOf(w, id) : undefined
}

/** The name of a submitted document, the person concerned, and its rooms. */
function nameParts(w: World, id: unknown) {
  const { kind = '', doc } = w.find(id) ?? {}
  const { name = doc && show(kind, doc, w).name, person, rooms = [], feeItemId } = findSummary(w, id) ?? {}
  const what: string = name || subjectOf(w, feeItemId)?.name || '单据'
  return { what, person, rooms: roomNames(w, rooms) }
}

/** 租金账单（罗秀英） */
export function titleOf(w: World, id: unknown) {
  const { what, person } = nameParts(w, id)
  return person?.name ? `${what}（${person.name}）` : what
}

/** 梧桐101-罗秀英的租金账单 */
export function documentName(w: World, id: unknown) {
  const { what, person, rooms } = nameParts(w, id)
  // a room application has its room in place of a person
  const whose = [fewRooms(rooms), (person?.id || !rooms) && person?.name].filter(Boolean).join('-')
  return whose ? `${whose}的${what}` : what
}

export const firstDocumentNames = (w: World, ids: readonly unknown[]) =>
  fewNames(ids, (id) => documentName(w, w.get('Payment', id)?.billId ?? id), '项', 3)

/** Refuses a decision on several records, naming those that others have decided meanwhile. */
export function refuseHandled(w: World, ids: readonly unknown[]): never {
  refuse(`${firstDocumentNames(w, ids)}已被处理，请核对后重试`)
}
