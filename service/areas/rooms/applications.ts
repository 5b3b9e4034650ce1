import { leaseBaseApi } from '../../../src/api/leaseBaseApi'
import { roomState } from '../../../src/records/room'
import { firstOf } from '../../../src/utils/common'
import { kind, list, show } from '../../kernel/kind'
import { serveTo, when } from '../../kernel/serve'
import type { Doc } from '../../kernel/store'
import { refuse, type World } from '../../kernel/world'
import { checkOwn, document, isOfOthers, processes, states, submit, timeline } from '../../model/approvals'
import { decisionOf, documentDesk, idsOf } from '../../model/desks'
import { rowOf } from '../../model/menu'
import { mayRecall } from '../../model/payments'
import { queue } from '../../model/pending'
import { decides, letsRooms, seesDeals } from '../../model/people'
import { agreeWithTenant, holders, residentFault } from '../../model/rooms'
import { menu } from './menu'

type Query = Record<string, any>

/** A request to offer a let room to others, since its tenant wants to sublet it or will leave. */
const name = 'RentHousingBill'
const wanted: Record<number, { word: string; from: readonly number[] }> = {
  [roomState.sublet]: { word: '转租', from: [roomState.let] },
  [roomState.ending]: { word: '不续租', from: [roomState.let, roomState.sublet] },
}

const words: Record<number, string> = {
  [states.draft]: '草稿',
  [states.pending]: '待审核',
  [states.agreed]: '同意',
  [states.rejected]: '驳回',
}

kind(name, {
  search: ['fkHousingName', 'fkCompanyName', 'createName'],
  view: (doc, w) => ({
    applyAgreementStatusDesc: wanted[doc.applyAgreementStatus]?.word,
    statusDesc: words[doc.status],
    ofOthers: isOfOthers(w, doc),
  }),
})

document(name, {
  process: () => processes.roomState,
  bills: () => [],
  page: ({ id }) => `/pagesC/rentHouse/turnRent/detail?id=${id}&checkStatus=true`,
  about: (doc) => ({
    direction: 1,
    companyId: doc.fkCompanyId,
    person: { type: 0, id: '', name: doc.fkHousingName },
    rooms: [doc.fkHousingId],
    name: `房源${wanted[doc.applyAgreementStatus]?.word}申请`,
    amount: 0,
    date: doc.createTime.slice(0, 10),
  }),
  agreed: ({ fkHousingId, applyAgreementStatus }, w) =>
    agreeWithTenant(w, fkHousingId, applyAgreementStatus, `${wanted[applyAgreementStatus]!.word}申请通过`),
})

const newestLease = (w: World, room: string) =>
  holders(w, 'RentAgreement', room)
    .map(({ id }) => id)
    .sort()
    .at(-1) ?? ''

/**
 * Whether the room's status still allows an application, and the tenant who gave notice still lives there. Nor does a
 * notice count after a renewal.
 */
const fits = (w: World, { fkHousingId: room, applyAgreementStatus, leaseId }: Doc) =>
  wanted[applyAgreementStatus]!.from.some((state) => state === w.get('RentHousing', room)?.agreementStatus) &&
  !residentFault(w, room) &&
  (leaseId === undefined || newestLease(w, room) <= leaseId)

/** Refuses if the room's status has changed since the page was opened, or another application is pending. */
function checkRoom(w: World, doc: Doc) {
  const { id, fkHousingId, applyAgreementStatus } = doc
  const { word } = wanted[applyAgreementStatus] ?? refuse('请选择操作类型')
  if (!fits(w, doc)) refuse(`该房源当前状态不能申请${word}`)
  const others = w.by(name, 'fkHousingId', fkHousingId).filter((other) => other.id !== id)
  if (others.some(({ status }) => status === states.pending)) refuse('该房源已有待审核的申请，可撤回后修改')
}

function fields(w: World, { fkHousingId, applyAgreementStatus, billMemo, picPaths }: Query) {
  const room = w.need('RentHousing', fkHousingId, '房源不存在或已删除')
  return {
    fkHousingId: room.id,
    fkHousingName: show('RentHousing', room, w).houseName,
    fkCompanyId: room.fkCompanyId,
    leaseId: newestLease(w, room.id),
    applyAgreementStatus: Number(applyAgreementStatus),
    billMemo,
    picPaths,
  }
}

function handIn(w: World, doc: Doc) {
  checkRoom(w, doc)
  submit(w, name, doc.id)
}

const audits = documentDesk(name)
queue({ step: 'audit', at: rowOf(menu, '房态审核'), rows: audits.rows })

/** If a room's status has changed, its application can only be rejected. All such rooms are named. */
function audit(body: Query, w: World) {
  const chosen = idsOf(body).map((id) => w.need(name, id))
  const waiting = chosen.filter(({ status }) => status === states.pending)
  const overtaken = decisionOf(body).agree ? waiting.filter((doc) => !fits(w, doc)) : []
  if (overtaken.length) refuse(`${firstOf(overtaken, (doc) => doc.fkHousingName)}的状态已变化，只能驳回`)
  audits.decide(body, w)
}

serveTo(letsRooms, leaseBaseApi, {
  addRentHousingBill(form, w) {
    handIn(w, w.add(name, { ...fields(w, form), status: states.draft, createName: w.member?.name }))
  },
  editRentHousingBill({ id, status, ...form }, w) {
    const before = w.need(name, id)
    checkOwn(w, before, '修改')
    if (before.status !== states.draft && before.status !== states.rejected) refuse('该申请已提交，请先撤回')
    const doc = w.put(name, before.id, { ...fields(w, form), status: states.draft })
    if (Number(status) === states.pending) handIn(w, doc)
  },
})
serveTo(seesDeals, leaseBaseApi, {
  getDetailRentHousingBill({ reqId }, w) {
    const doc = w.need(name, reqId)
    const steps = timeline(w, 'docId', doc.id)
    return {
      ...show(name, doc, w),
      recallable: mayRecall(w, name, doc),
      finalMemo: doc.status === states.rejected ? steps.at(-1)?.curAuditMemo : '',
      auditList: steps.filter(({ applicantTag }) => !applicantTag),
    }
  },
  getPageListRentHousingBill: when({ queryType: 10 }, list(name)),
})
serveTo(decides, leaseBaseApi, {
  auditRentHousingBill: audit,
})
serveTo(seesDeals, leaseBaseApi, { getPageListRentHousingBill: when({ queryType: 20 }, audits.list) })
