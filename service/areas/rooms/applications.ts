/*
 * Handles applications to mark a let room as to be sublet or as not renewing, from submission to
 * decision. An application is stored as a draft, checked against the room and then submitted to
 * the approval process, whose consent changes the room through `agreeWithTenant`. Time passes
 * between these steps, so the same test, `roomAllows`, runs at submission and again at approval.
 * It compares the room with what the application recorded, above all its newest lease at that
 * time.
 */
import { leaseBaseApi } from '../../../src/api/leaseBaseApi'
import { roomStates } from '../../../src/records/room'
import { fewNames } from '../../../src/utils/common'
import { declareKind, list, show } from '../../kernel/kind'
import { serveTo, when } from '../../kernel/serve'
import type { Doc } from '../../kernel/store'
import { refuse, type World } from '../../kernel/world'
import { isOfOthers, processes, refuseOthers, submit, timeline } from '../../model/approvals'
import { chosenIds, decisionOf, documentDesk } from '../../model/desks'
import { approvalStates, canBeCorrected, declareDocuments } from '../../model/documents'
import { rowOf } from '../../model/menu'
import { mayRecall } from '../../model/payments'
import { declareQueue } from '../../model/pending'
import { decides, letsRooms, seesDeals } from '../../model/people'
import { agreeWithTenant, residentFault, unendedContracts } from '../../model/rooms'
import { menu } from './menu'

type Query = Record<string, any>

/** A request to offer a let room to others, since its tenant wants to sublet it or will leave. */
const applicationKind = 'RentHousingBill'
/**
 * Keyed by the status the room is to get, with the statuses it may have before. A let room can be
 * sublet or marked as not renewing; a sublet one can only be marked as not renewing.
 */
const applicationTypes: Record<number, { word: string; from: readonly number[] }> = {
  [roomStates.sublet]: { word: '转租', from: [roomStates.let] },
  [roomStates.ending]: { word: '不续租', from: [roomStates.let, roomStates.sublet] },
}

const applicationStateNames: Record<number, string> = {
  [approvalStates.draft]: '草稿',
  [approvalStates.pending]: '待审核',
  [approvalStates.agreed]: '同意',
  [approvalStates.rejected]: '驳回',
}

declareKind(applicationKind, {
  search: ['fkHousingName', 'fkCompanyName', 'createName'],
  // Computed whenever an application is shown and not stored, so the words follow the tables
  // above. An unknown type gives no word instead of an error.
  view: (doc, w) => ({
    applyAgreementStatusDesc: applicationTypes[doc.applyAgreementStatus]?.word,
    statusDesc: applicationStateNames[doc.status],
    ofOthers: isOfOthers(w, doc),
  }),
})

declareDocuments(applicationKind, {
  process: () => processes.roomState,
  // An application moves no money, hence no bills here and an amount of 0 below; the other fields
  // let it appear among documents of other kinds.
  bills: () => [],
  page: ({ id }) => `/pagesC/rentHouse/turnRent/detail?id=${id}&checkStatus=true`,
  about: (doc) => ({
    direction: 1,
    companyId: doc.fkCompanyId,
    person: { type: 0, id: '', name: doc.fkHousingName },
    rooms: [doc.fkHousingId],
    name: `房源${applicationTypes[doc.applyAgreementStatus]?.word}申请`,
    amount: 0,
    date: doc.createTime.slice(0, 10),
  }),
  // Runs on final consent and is what changes the room; until then the application leaves the
  // room's status as it is.
  agreed: ({ fkHousingId, applyAgreementStatus }, w) =>
    agreeWithTenant(w, fkHousingId, applyAgreementStatus, `${applicationTypes[applyAgreementStatus]!.word}申请通过`),
})

/**
 * The highest id among the room's unended leases, or an empty string without one. Ids are compared
 * as text, so this relies on newer leases having ids that sort later. `roomAllows` uses the same
 * order: a lease signed after the application has a higher id than the recorded `leaseId` and
 * makes the notice void.
 */
const newestLeaseId = (w: World, room: string) =>
  unendedContracts(w, 'RentAgreement', room)
    .map(({ id }) => id)
    .sort()
    .at(-1) ?? ''

/**
 * Whether the room's status still allows an application, and the tenant who gave notice still lives there. Nor does a
 * notice count after a renewal.
 */
const roomAllows = (w: World, { fkHousingId: room, applyAgreementStatus, leaseId }: Doc) =>
  applicationTypes[applyAgreementStatus]!.from.some((state) => state === w.get('RentHousing', room)?.agreementStatus) &&
  !residentFault(w, room) &&
  (leaseId === undefined || newestLeaseId(w, room) <= leaseId)

/** Refuses if the room's status has changed since the page was opened, or another application is pending. */
function checkRoom(w: World, doc: Doc) {
  const { id, fkHousingId, applyAgreementStatus } = doc
  // Must come first, since `roomAllows` looks up the type without checking that it exists.
  const { word } = applicationTypes[applyAgreementStatus] ?? refuse('请选择操作类型')
  if (!roomAllows(w, doc)) refuse(`该房源当前状态不能申请${word}`)
  // Leaves out the application itself, so that an edited one doesn't count as its own rival.
  const others = w.by(applicationKind, 'fkHousingId', fkHousingId).filter((other) => other.id !== id)
  if (others.some(({ status }) => status === approvalStates.pending)) refuse('该房源已有待审核的申请，可撤回后修改')
}

/**
 * Takes name and company from the room and not from the form, and records the newest lease as of
 * now. Editing runs this again, so a corrected application refers to the lease in force at the
 * time of the correction.
 */
function applicationFields(w: World, { fkHousingId, applyAgreementStatus, billMemo, picPaths }: Query) {
  const room = w.need('RentHousing', fkHousingId, '房源不存在或已删除')
  return {
    fkHousingId: room.id,
    fkHousingName: show('RentHousing', room, w).houseName,
    fkCompanyId: room.fkCompanyId,
    leaseId: newestLeaseId(w, room.id),
    applyAgreementStatus: Number(applyAgreementStatus),
    billMemo,
    picPaths,
  }
}

/**
 * Expects a stored document, since `submit` finds it by id. Both a new application and a corrected
 * one pass through here, so neither can skip the check of the room.
 */
function submitApplication(w: World, doc: Doc) {
  checkRoom(w, doc)
  submit(w, applicationKind, doc.id)
}

const approvalDesk = documentDesk(applicationKind)
declareQueue({ step: 'audit', at: rowOf(menu, '房态审核'), rows: approvalDesk.rows })

/** If a room's status has changed, its application can only be rejected. All such rooms are named. */
function decideApplications(body: Query, w: World) {
  const chosen = chosenIds(body).map((id) => w.need(applicationKind, id))
  // Applications that are no longer pending are left to `approvalDesk.decide`, which has its own
  // message for them.
  const waiting = chosen.filter(({ status }) => status === approvalStates.pending)
  // A rejection skips the check: it changes nothing about the room, and it is the way out for an
  // application that was overtaken.
  const overtaken = decisionOf(body).agree ? waiting.filter((doc) => !roomAllows(w, doc)) : []
  // Refuses before anything is decided, so one overtaken room holds up the whole selection and the
  // approver can choose again.
  if (overtaken.length) refuse(`${fewNames(overtaken, (doc) => doc.fkHousingName)}的状态已变化，只能驳回`)
  approvalDesk.decide(body, w)
}

serveTo(letsRooms, leaseBaseApi, {
  addRentHousingBill(form, w) {
    submitApplication(
      w,
      w.add(applicationKind, {
        ...applicationFields(w, form),
        status: approvalStates.draft,
        createName: w.member?.name,
      }),
    )
  },
  // `status` is taken out of the form because it says what to do, not what to store: the document
  // becomes a draft again in any case, and is submitted only if the pending status was sent.
  editRentHousingBill({ id, status, ...form }, w) {
    const before = w.need(applicationKind, id)
    refuseOthers(w, before, '修改')
    if (!canBeCorrected(before)) refuse('该申请已提交，请先撤回')
    const doc = w.put(applicationKind, before.id, { ...applicationFields(w, form), status: approvalStates.draft })
    if (Number(status) === approvalStates.pending) submitApplication(w, doc)
  },
})
serveTo(seesDeals, leaseBaseApi, {
  // The memo of the last step is given as the final one only after a rejection. Steps by the
  // applicant are left out of `auditList`, which leaves those of the approvers.
  getDetailRentHousingBill({ reqId }, w) {
    const doc = w.need(applicationKind, reqId)
    const steps = timeline(w, 'docId', doc.id)
    return {
      ...show(applicationKind, doc, w),
      recallable: mayRecall(w, applicationKind, doc),
      finalMemo: doc.status === approvalStates.rejected ? steps.at(-1)?.curAuditMemo : '',
      auditList: steps.filter(({ applicantTag }) => !applicantTag),
    }
  },
  getPageListRentHousingBill: when({ queryType: 10 }, list(applicationKind)), // 房源转租
})
serveTo(decides, leaseBaseApi, {
  auditRentHousingBill: decideApplications,
})
// The same endpoint as above, told apart by `queryType`: 10 lists the applications, 20 the
// approver's queue.
serveTo(seesDeals, leaseBaseApi, { getPageListRentHousingBill: when({ queryType: 20 }, approvalDesk.list) })
