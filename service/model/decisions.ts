import { given, page, searchText } from '../kernel/kind'
import type { Doc } from '../kernel/store'
import type { World } from '../kernel/world'
import { aboutOf } from './approvals'
import { shortName } from './rooms'
import { subjectOf } from './subjects'

/** The page on which a document, or a payment on it, is read. */
type Page = (doc: Doc, payment?: Doc) => string
const pages = new Map<string, Page>()

/** Lets records of decisions lead to what was decided on: `shownAt('RentCollect', ({ id }) => …)`. */
export const shownAt = (kind: string, link: Page) => void pages.set(kind, link)

/** Where a document is read, if it has a page. */
export function pageOf(w: World, id: unknown): string {
  const { kind = '', doc } = w.find(id) ?? {}
  return (doc && pages.get(kind)?.(doc)) ?? ''
}

/** What the user has decided at one kind of desk, the newest first. */
export function decided(w: World, desk: 'audit' | 'book' | 'review', query: Record<string, any>) {
  const text = searchText(query)
  const rows = w
    .by('Decision', 'empId', w.member?.id)
    .filter((entry) => entry.status !== 1 && (entry.desk ?? 'audit') === desk && w.find(entry.docId))
    .sort((a, b) => b.createTime.localeCompare(a.createTime) || b.id.localeCompare(a.id))
    .map((entry) => row(w, entry))
    .filter(({ fkObjpersonName, huoseName, dataFlagDesc }) =>
      [fkObjpersonName, huoseName, dataFlagDesc].some((field) => field.includes(text)),
    )
  return page(rows, query)
}

function row(w: World, { id, docId, paymentId, status, amount, createTime, empName }: Doc) {
  const { kind, doc } = w.find(docId)!
  const { name, person, direction, companyId, feeItemId, rooms, ...about } = aboutOf(w, docId)
  const what = subjectOf(w, feeItemId)?.name ?? name
  return {
    id,
    linkUrl: pages.get(kind)?.(doc, w.get('Payment', paymentId)) ?? '',
    name: [person.name, what].filter(Boolean).join('-'),
    // where nobody is concerned, some kinds name the room here
    fkObjpersonName: person.id ? person.name : '',
    huoseName: rooms
      .flatMap((room) => w.get('RentHousing', room) ?? [])
      .map(shortName)
      .join(','),
    dataFlagDesc: what,
    fkCompanyName: w.get('RentCompany', companyId)?.name ?? '',
    type: direction,
    auditName: empName,
    curAuditTime: createTime,
    curAuditAmount: given(amount) ? amount : about.amount,
    curAuditStatus: status,
    curAuditStatusDesc: status === 3 ? '同意' : '驳回',
  }
}
