/*
 * Keeps follow-ups with clients and owners, payment reminders and tenants' reports about rooms in
 * one kind of record. `isReport` tells the reports apart, and on that depend the rights, checks
 * and states that apply. Form data passes through `editedFields` before it is stored, and the
 * declared view adds current names and the state of the bills when a record is shown. A new report
 * waits until `decideReport` accepts or rejects it, and its creator hears of a rejection.
 */
import { leaseApi } from '../../../src/api/leaseApi'
import { newfunctionApi } from '../../../src/api/newfunctionApi'
import {
  followStyles,
  followWays,
  type DunnedBill,
  type FollowDay,
  type FollowedRoom,
  type RentFollow,
} from '../../../src/records/follow'
import { registrationStates } from '../../../src/records/registration'
import { groupBy } from '../../../src/utils/groupBy'
import {
  add,
  detail,
  edit,
  isGiven,
  declareKind,
  page,
  maskedRecord,
  rowsOnPage,
  select,
  show,
} from '../../kernel/kind'
import { reply, serveTo, when } from '../../kernel/serve'
import type { Doc } from '../../kernel/store'
import { refuse, type World } from '../../kernel/world'
import { hasSameTenantNow } from '../../model/access'
import { amounts, billOf } from '../../model/bills'
import { billWithContract } from '../../model/billRow'
import { dues } from '../../model/dues'
import { follows, isReport, styleGroups, withCurrentNames } from '../../model/follows'
import { deleteMessages, notify, tellHolders } from '../../model/messages'
import { followsClients, may, membersOrSuccessors, mends, seesDeals } from '../../model/people'
import { weekday } from '../../model/period'
import { lastBegunContract } from '../../model/rooms'

const followKind = 'RentFollow'
const personTypeNames: Record<string, string> = { 5: '业主', 6: '租客' }
const styleNames: Record<string, string> = {
  ...Object.fromEntries(followWays.map((manner) => [manner.id, manner.name])),
  [followStyles.dunning]: '催款',
  [followStyles.oneBill]: '催款账单',
}

// The creator is set by `addFollow`, not taken from the form.
declareKind(followKind, {
  search: ['content', 'objPersonName', 'houseNames'],
  own: ['createId', 'createName'],
  // A report needs neither a person nor a time. For other follow-ups the first failing test gives
  // the message, so a missing person is named before a missing time; false means that nothing is
  // wrong.
  check: (follow) =>
    !isReport(follow) &&
    ((!isGiven(follow.objPersonId) && '请选择跟进对象') || (!isGiven(follow.followTime) && '请选择跟进时间')),
  view: (follow, w) => ({
    weekName: weekday(follow.followTime),
    ...(!isReport(follow) && followDetails(follow, w)),
  }),
})

/**
 * Names are looked up again for each view, so a renamed person or room shows its current name.
 * Only the reminder styles get the fields about bills.
 */
function followDetails(follow: Doc, w: World) {
  const { objPersonName, housingIdList } = withCurrentNames(w, follow)
  return {
    objPersonName,
    followStyleDesc: styleNames[follow.followStyle],
    objPersonTypeDesc: personTypeNames[follow.objPersonType],
    housingIdList,
    followHousingName: housingIdList.map(({ housingName }: FollowedRoom) => housingName).join(),
    ...((styleGroups.dunning as readonly number[]).includes(follow.followStyle) &&
      dunnedBillState(follow as Doc & RentFollow, w)),
  }
}

/** The current state of the bills of which a tenant was reminded. Some may have been deleted. */
function dunnedBillState({ billList, fkAgreementBillId, fkAgreementBillName }: RentFollow, w: World) {
  // A reminder holds either a list of bills or a single bill in its own fields, depending on its
  // style.
  const ids = billList ? billList.map((bill) => bill.fkAgreementBillId) : [fkAgreementBillId]
  // Deleted bills are dropped before `billOf` is called, so it is asked only for those that exist.
  const bills = ids.filter((id) => w.get('RentAgreementBill', id)).map((id) => billOf(w, id))
  // The sign of a status doesn't matter for the result below: 2 and -2 give 2, 2 and 0 give 1, 0
  // and 0 give 0. With no bill left there is no status, because `every` would be true for an empty
  // list.
  const paid = bills.filter(({ real }) => real).map((bill) => amounts(w, bill).payStatus)
  // Set only for a reminder of a single bill that still exists. Otherwise it is undefined, and the
  // fields of the contract are left out.
  const [only] = billList ? [] : bills.map((bill) => billWithContract(w, 'lease', bill))
  return {
    // deleted bills, and those of which nothing is due any more, don't count as paid; nor does what the form sent
    payStatus: !paid.length ? undefined : paid.every((status) => Math.abs(status) > 1) ? 2 : paid.some(Boolean) ? 1 : 0,
    fkAgreementBillName: billList?.map((bill) => bill.fkAgreementBillName).join('、') ?? fkAgreementBillName,
    ...(only && {
      houseNamesAgreement: only.houseNamesAgreement,
      fkTenantNameAgreement: only.fkTenantNameAgreement,
      totalAmountAble: only.totalAmountAble,
      payDateCreate: only.payDateCreate,
    }),
  }
}

/** The fields that a form edits, without those that it only shows. */
function editedFields({ billList, followStyle, objPersonType, ...form }: Record<string, any>) {
  // Of a bill only its id and name are kept. Its amounts and state are worked out anew by
  // `dunnedBillState`, so stored copies would only grow old.
  const bills = billList?.map(({ fkAgreementBillId, fkAgreementBillName }: DunnedBill) => ({
    fkAgreementBillId,
    fkAgreementBillName,
  }))
  // Forms may send codes as text, but the styles are compared as numbers elsewhere. The person's
  // type is converted only if given, since a missing one would become NaN, and a missing bill list
  // adds no key at all.
  return {
    ...form,
    followStyle: Number(followStyle),
    ...(isGiven(objPersonType) && { objPersonType: Number(objPersonType) }),
    ...(bills && { billList: bills }),
  }
}

const stylesByTab = {
  50: styleGroups.viewings,
  51: styleGroups.dunning,
  52: styleGroups.talks,
  53: styleGroups.contacts,
}

/**
 * Reports pass without the right, because the handlers below already admit the members who deal
 * with them. Callers ignore the result, so the refusal itself has to end the request.
 */
const refuseUnless = (allowed: (w: World) => boolean) => (w: World, follow: Doc) =>
  isReport(follow) || allowed(w) || refuse('您没有操作权限')
const [checkReader, checkWriter] = [refuseUnless(seesDeals), refuseUnless(followsClients)]

/** The `status` with which the first tab of tenants' reports requests all of them. */
const allStates = 1
const { waiting, agreed, rejected } = registrationStates

/** Accepts or rejects a tenant's report. Only members who handle repairs may do so. */
function decideReport(w: World, report: Doc, status: number) {
  if (!mends(w)) refuse('您没有操作权限')
  // A decision is final: once a report has left the waiting state, a second one is refused, even
  // if it repeats the first. So is a change to a state other than these two.
  if (report.status !== waiting || ![agreed, rejected].some((state) => state === status))
    refuse('该登记已被处理，请返回列表查看')
  // This must come before the new notice is sent, which carries the same id and would otherwise be
  // deleted along with the old messages.
  deleteMessages(w, report.id)
  // Acceptance tells nobody. If the creator has left, a successor may be told instead, and below
  // the member who decides is skipped.
  const told = status === rejected ? membersOrSuccessors(w, [report.createId]) : []
  for (const id of told) if (id !== w.member?.id) notify(w, id, { source: 1, ...reportNews('报修登记未通过', report) })
  return w.put(followKind, report.id, { status })
}
/**
 * `fkBillId` holds the id of the report here; the inbox uses that field to mark messages as read.
 */
const reportNews = (header: string, { id, houseNames, content }: Doc) => ({
  header,
  message: `${houseNames}：${content}`,
  fkBillId: id,
  sourceUrl: `/pagesC/allRepaire/detail?id=${id}`,
})

// Answers requests that name one of the tabs, 50 to 53. Other requests for `listFollow` get the
// list of reports below.
serveTo(seesDeals, leaseApi, {
  listFollow: when({ queryType: Object.keys(stylesByTab) }, (query, w) => {
    const wanted: readonly number[] = stylesByTab[query.queryType as keyof typeof stylesByTab]
    const viewings = Number(query.followStyle) === followStyles.viewing
    // A query for viewings overrides the tab, so tab 53 with that style lists viewings alone.
    const found = follows(w, query, viewings ? styleGroups.viewings : wanted)
    // Rows are cut into pages before they are grouped by day. If a page ends after three of a
    // day's five follow-ups, the other two open the next page under the same date.
    const rows = rowsOnPage(found, query).map((follow) => show(followKind, follow, w))
    const days = groupBy(rows, ({ followTime }) => followTime.slice(0, 10)).map((list) => ({
      followTimeString: `${list[0]!.followTime.slice(0, 10)} ${list[0]!.weekName}`,
      list: list as unknown as RentFollow[],
    }))
    // The count is of follow-ups, not of days, to match the paging.
    return reply(days satisfies FollowDay[], { recordCount: found.length })
  }),
})

/** Tenants' reports about rooms, and for users with further rights all other follow-ups, which are stored with them. */
serveTo((w) => seesDeals(w) || mends(w) || may(w, '报修登记'), leaseApi, {
  detailFollow(body, w) {
    // Whether the record is a report is known only once it is loaded, so the right is checked
    // after that and before anything is returned.
    const follow = detail(followKind)(body, w)
    checkReader(w, follow)
    return follow
  },
  listFollow({ status, ...query }, w) {
    // Only the status narrows the reports here; the rest of the query goes to `page`.
    const found = select(followKind, { status: Number(status) === allStates ? '' : status }, w).filter(isReport)
    return page(found, query, (doc) => show(followKind, doc, w))
  },
})
serveTo((w) => followsClients(w) || mends(w) || may(w, '报修登记'), leaseApi, {
  addFollow(form, w) {
    checkWriter(w, form as Doc)
    // The waiting state comes last, so a report starts there whatever status the form sent.
    const { id } = add(followKind)({ ...editedFields(form), ...(isReport(form as Doc) && { status: waiting }) }, w)
    // `decideReport` later relies on this id to find whom to tell about a rejection.
    const follow = w.put(followKind, id, { createId: w.member?.id, createName: w.member?.name })
    if (isReport(follow)) tellHolders(w, '报事报修', reportNews('新的报修登记', follow))
    return follow
  },
  updateFollow({ status, ...form }, w) {
    // The stored record, not the form, decides whether the rules for reports apply.
    const follow = w.need(followKind, form.id)
    checkWriter(w, follow)
    if (!isReport(follow)) return edit(followKind)(editedFields({ ...form, ...(isGiven(status) && { status }) }), w)
    // A changed status is a decision, and the other fields of the form are then ignored. If the
    // status is missing or the same, the text may be edited and the status stays out of the
    // update.
    return isGiven(status) && Number(status) !== follow.status
      ? decideReport(w, follow, Number(status))
      : edit(followKind)(editedFields(form), w)
  },
})

const lastLease = (w: World, homeId: unknown) => lastBegunContract(w, 'RentAgreement', homeId)

/** The tenant of a room and their open bills, for reminders. Open bills of former tenants are left out. */
serveTo(seesDeals, newfunctionApi, {
  // Without a lease that has begun, the answer is undefined rather than an empty tenant.
  getPageListTenantByHouse({ homeId }, w) {
    const lease = lastLease(w, homeId)
    return lease && { id: lease.fkTenantId, name: show('RentAgreement', lease, w).fkTenantName }
  },
  getPageListAgreementBillByHouse({ homeId }, w) {
    const lease = lastLease(w, homeId)
    if (!lease) return []
    // Bills of an earlier lease stay in the list if its tenant is the same now, for example after
    // a renewal. The room's id is made text first, since `includes` doesn't convert.
    return dues(w, 1, '')
      .filter(({ rooms }) => rooms.includes(String(homeId)))
      .filter(({ masterId }) => hasSameTenantNow(w, lease, w.need('RentAgreement', masterId)))
      .map(({ doc }) => ({ ...maskedRecord(w, doc), billName: `${doc.billName}（${doc.payDateCreate}）` }))
  },
})
