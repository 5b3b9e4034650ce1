import { appApi } from '../../../src/api/appApi'
import { groupBy } from '../../../src/utils/groupBy'
import { sum } from '../../../src/utils/money'
import { isGiven } from '../../kernel/kind'
import { serveTo } from '../../kernel/serve'
import type { World } from '../../kernel/world'
import { amounts, billRules, bills, hidesPerson, livePayments, type Bill } from '../../model/bills'
import { companyName } from '../../model/companies'
import { approvalDocument, approvalStates } from '../../model/documents'
import { asCreated } from '../../model/history'
import type { Stage } from '../../model/payments'
import { seesMoney } from '../../model/people'
import { roomNames } from '../../model/rooms'
import { subjectOf } from '../../model/subjects'
import { pageByDay } from './lists'

const stageNames: Partial<Record<Stage, string>> = {
  held: '待汇总审核',
  audit: '待审核',
  book: '待收支',
  review: '待复核',
}

/** Whether a bill has payments that count, and the stage of the first one that isn't done. */
const progressOf = (w: World, { doc }: Bill) => {
  const live = livePayments(w, doc.id)
  return { begun: live.length > 0, waits: live.find(({ stage }) => stage !== 'done')?.stage as Stage | undefined }
}

const isPending = ({ doc }: Bill) => doc.status === approvalStates.pending
const isBegun = (w: World, bill: Bill) => isPending(bill) || Boolean(bill.settled) || progressOf(w, bill).begun

/** Undefined once everything is done. */
function nextStepName(w: World, bill: Bill) {
  const { settled } = bill
  // waits for its own approval, or that of the settlement that pays it
  if (isPending(bill) || settled?.agreed === false) return '待审核'
  const { waits } = progressOf(w, bill)
  if (waits) return stageNames[waits]
  if (settled && settled.paid < settled.amount) return stageNames.book
  return amounts(w, bill).open > 0 ? '待发起' : undefined
}

/**
 * The id of the document with which a bill was approved: wages are shown as their whole sheet, and so is a dividend to
 * users who may not see its shareholders.
 */
const documentId = (w: World, bill: Bill) =>
  hidesPerson(bill) ? bill.masterId : (approvalDocument(w, bill)?.doc.id ?? bill.doc.id)

function documentRow(w: World, found: Bill[]) {
  const { kind, doc, direction, rooms, person, feeItemId, companyId } = found[0]!
  /** the contract or loan, whose author is shown for planned bills */
  const source = w.find(found[0]!.masterId)?.doc
  const { page, codes } = billRules(kind)
  const id = documentId(w, found[0]!)
  const step = found.map((bill) => nextStepName(w, bill)).find(Boolean)
  return {
    id,
    fromBillTable: codes?.bill,
    // a dividend has only the pages of its shareholders' bills
    linkUrl: hidesPerson(found[0]!) && doc.dividendId ? '' : page(doc),
    type: direction,
    houseName: roomNames(w, rooms),
    name: id === doc.id ? person.name : `${found.length}名${hidesPerson(found[0]!) ? person.name : '员工'}`,
    ietmName: subjectOf(w, feeItemId)?.name ?? '结算',
    amount: sum(found.map(({ real }) => real)),
    fkProcessName: step ?? '已完成',
    notes: doc.billMemo ?? doc.memo ?? '',
    createBy: doc.createName ?? source?.createName ?? (source && asCreated(source).fkDefEmpName) ?? '',
    createTime: doc.createTime,
    fkCompanyName: companyName(w, companyId),
    finalAuditFlag: Number(!step),
  }
}

serveTo(seesMoney, appApi, {
  /** Bills with a payment or a pending approval, by planned day. Merely planned ones are shown with their contract. */
  detailAllBill({ personId, itemId, houseId, finalAuditFlag, ...query }, w) {
    const wanted = { ...query, objPersonId: personId, fkFeeItemId: itemId, fkHousingId: houseId }
    const done = (group: Bill[]) => group.every((bill) => !nextStepName(w, bill))
    const found = bills(w, wanted).filter((bill) => isBegun(w, bill))
    const rows = groupBy(found, (bill) => documentId(w, bill))
      .filter((group) => !isGiven(finalAuditFlag) || Number(finalAuditFlag) === Number(done(group)))
      .sort(([a], [b]) => b!.due.localeCompare(a!.due) || b!.doc.id.localeCompare(a!.doc.id))
    return pageByDay(
      rows,
      query,
      ([first]) => first!.due,
      (time, groups) => ({ time, billRespones: groups.map((group) => documentRow(w, group)) }),
    )
  },
})
