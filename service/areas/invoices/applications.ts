/*
 * Takes invoice applications from draft through approval to voiding, and answers the calls of the
 * pages that do so. Saving computes the amounts and writes a draft, which is submitted if the form
 * asks for it. The decision goes through the common approval process, and agreement sets the
 * invoice date. That date, together with the state, decides what counts as invoiced in a quarter.
 * Editing, withdrawing and voiding first pass applicationInState, so a stale page can't change an
 * application that has moved on.
 */
import { leaseBaseApi } from '../../../src/api/leaseBaseApi'
import { newfunctionApi } from '../../../src/api/newfunctionApi'
import { workOvertimeApi } from '../../../src/api/workOvertimeApi'
import { invoiceStates, invoiceTypes, type RentInvoiceApply } from '../../../src/records/invoice'
import { taskTypes } from '../../../src/records/work'
import { groupBy } from '../../../src/utils/groupBy'
import { decimal, minus, round, sum } from '../../../src/utils/money'
import {
  fieldsOf,
  isFound,
  declareKind,
  list,
  page,
  pick,
  rowsOnPage,
  searchText,
  select,
  show,
} from '../../kernel/kind'
import { reply, serveTo } from '../../kernel/serve'
import type { Doc } from '../../kernel/store'
import { refuse, type World } from '../../kernel/world'
import { decideDocument, documentHistory, isOfOthers, processes, refuseOthers, submit } from '../../model/approvals'
import { noteDecision } from '../../model/decisionNews'
import { byCode, decisionOf, workFilter } from '../../model/desks'
import { declareDocuments } from '../../model/documents'
import { earlierNames } from '../../model/earlierNames'
import { rowOf } from '../../model/menu'
import { pendingDocuments, declareQueue } from '../../model/pending'
import { decides, isAdmin, isNotified, may, membersOrSuccessors, worksIn } from '../../model/people'
import { isWithin, period } from '../../model/period'
import { seenOf } from '../../model/seen'
import { menu } from './menu'

type Body = Record<string, any>

export const invoiceKind = 'RentInvoiceApply'
const invoiceStateNames: Record<number, string> = {
  [invoiceStates.draft]: '草稿',
  [invoiceStates.pending]: '待审核',
  [invoiceStates.agreed]: '同意',
  [invoiceStates.rejected]: '驳回',
  [invoiceStates.void]: '已作废',
}

declareKind(invoiceKind, {
  search: ['companyName', 'fkHousingName', 'certificateNo', 'createName'],
  filters: ['type', 'companyCode'],
  // cancelTag is 1 where invoiceApplyCancel would refuse because of the owner or the level. At
  // level 2, applicants see 1 on their own application, but 0 if they are administrators.
  // finalAuditFlag stays 1 after voiding, since a void invoice was agreed to before.
  view(doc, w) {
    const { type, status, curAuditLevel } = doc
    const ofOthers = isOfOthers(w, doc)
    return {
      typeDesc: invoiceTypes.find(({ id }) => id === type)?.name,
      statusDesc: invoiceStateNames[status],
      ofOthers,
      cancelTag: ofOthers || (curAuditLevel > 1 && !isAdmin(w)) ? 1 : 0,
      finalAuditFlag: status === invoiceStates.agreed || status === invoiceStates.void ? 1 : 0,
    }
  },
})

declareDocuments(invoiceKind, {
  process: () => processes.invoice,
  bills: () => [],
  page: ({ id }) => `/pagesC/ticket/detail?id=${id}`,
  about: (doc) => ({
    direction: 1,
    companyId: doc.fkCompanyId,
    person: { type: 0, id: '', name: doc.companyName },
    rooms: [],
    name: '开票申请',
    task: taskTypes.invoice,
    amount: doc.totalAmount,
    date: doc.createTime.slice(0, 10),
  }),
  // The day of agreement, not of the request, is the invoice date. The quarter's sum below and the
  // statistics both count by it.
  agreed: ({ id }, w) => void w.put(invoiceKind, id, { invoiceDate: w.today }),
})

/**
 * Sums the company's agreed invoices dated in the current quarter. Voiding keeps invoiceDate, so
 * it is the check of the status that takes a void invoice out of the sum.
 */
function invoicedThisQuarter(w: World, fkCompanyId: string) {
  const quarter = period(w.today, { dateRangeType: 2 })
  return sum(
    w
      .by(invoiceKind, 'fkCompanyId', fkCompanyId)
      .filter(({ status, invoiceDate }) => status === invoiceStates.agreed && isWithin(invoiceDate, quarter))
      .map(({ totalAmount }) => totalAmount),
  )
}

/** The fields that the form edits. Totals are computed here. */
const invoiceFormFields = fieldsOf<keyof RentInvoiceApply>({
  fkCompanyId: true,
  type: true,
  companyName: true,
  companyTaxCode: true,
  email: true,
  rentPrice: true,
  rentNum: true,
  propertyPrice: true,
  propertyNum: true,
  begDate: true,
  endDate: true,
  fkHousingName: true,
  certificateNo: true,
  picPaths: true,
  memo: true,
  id: false,
  status: false,
  statusDesc: false,
  fkCompanyName: false,
  typeDesc: false,
  rentAmount: false,
  propertyAmount: false,
  totalAmount: false,
  createName: false,
  createTime: false,
  cancelTag: false,
  ofOthers: false,
  curAuditLevel: false,
  accumulate: false,
  finalAuditFlag: false,
  finalTotalAmount: false,
  finalUsingAmount: false,
  finalRelateAmount: false,
  finalPicPaths: false,
  finalMemo: false,
  auditList: false,
  seen: false,
  accountNews: false,
  paidOn: false,
})

/**
 * Checks the form and returns the fields to store. The pick drops totals and states that the form
 * sends along, so the amounts can only come from the calculation below. The type is stored as the
 * number from invoiceTypes, even if it was sent as text.
 */
function invoiceFields(w: World, form: Body) {
  const fields = pick(form, invoiceFormFields)
  const type = invoiceTypes.find(({ id }) => id === Number(fields.type))?.id ?? refuse('请选择发票类型')
  w.need('RentCompany', fields.fkCompanyId, '请选择所属公司')
  if (!fields.companyName) refuse('请填写开票对象')
  if (fields.begDate > fields.endDate) refuse('租赁截止日期不能早于开始日期')
  // For example, a price of '1234.5' times '3' gives 3703.5, while a propertyNum of '.' counts as
  // 0, so the total is 3703.5.
  const rentAmount = round(decimal(fields.rentPrice).times(decimal(fields.rentNum)).toFixed())
  const propertyAmount = round(decimal(fields.propertyPrice).times(decimal(fields.propertyNum)).toFixed())
  // Each part is checked by itself, because the total could hide a negative one: 3703.5 and -5
  // would still add up to 3698.5.
  if (rentAmount < 0 || propertyAmount < 0) refuse('开票金额不能小于0')
  const amounts = { rentAmount, propertyAmount, totalAmount: sum([rentAmount, propertyAmount]) }
  // buyers are found again by their name, since a tax number may change or be missing
  return { ...fields, ...amounts, type, companyCode: fields.companyName }
}

/**
 * Writes the fields to the given application or adds a new one. The applicant is stored only when
 * adding, so an edit doesn't change whose application it is.
 */
function saveApplication(w: World, form: Body, before?: Doc) {
  const fields = { ...invoiceFields(w, form), status: invoiceStates.draft }
  const applicant = { createId: w.member?.id, createName: w.member?.name }
  const doc = before ? w.put(invoiceKind, before.id, fields) : w.add(invoiceKind, { ...fields, ...applicant })
  // The form's status is only a request. The record is a draft until submit takes it on, also when
  // a rejected application is sent again.
  return Number(form.status) === invoiceStates.pending ? submit(w, invoiceKind, doc.id) : doc
}

/** Refuses applications in other states. */
function applicationInState(w: World, id: unknown, ...states: number[]) {
  const doc = w.need(invoiceKind, id)
  return states.includes(doc.status) ? doc : refuse('单据已被处理，请返回列表查看')
}

/**
 * The same function feeds the audit queue and the audit list under queryType 20, so both show the
 * same waiting applications.
 */
const pendingApplications = pendingDocuments(invoiceKind)
declareQueue({ step: 'audit', at: rowOf(menu, '发票审核'), rows: pendingApplications })

const showInvoice = (w: World) => (doc: Doc) => show(invoiceKind, doc, w)

const handlesInvoices = (w: World) => worksIn(w, '发票') || decides(w)

serveTo(handlesInvoices, workOvertimeApi, {
  /**
   * The applications of the user and of colleagues whose successor they are, with the total of those that are pending.
   * If somebody has left without a successor, administrators see them.
   */
  getListRentInvoiceApplyByMY(query, w) {
    const found = select(invoiceKind, query, w).filter(({ createId }) => {
      const keepers = membersOrSuccessors(w, [createId])
      return keepers.length ? keepers.includes(w.member!.id) : isAdmin(w)
    })
    // Covers everything that was found, not just the rows on the page. If the query asks for
    // another state, nothing pending is left and the total is that of an empty list.
    const open = found.filter(({ status }) => status === invoiceStates.pending)
    const data = {
      dataList: rowsOnPage(found, query).map(showInvoice(w)),
      total: sum(open.map((doc) => doc.totalAmount)),
    }
    return reply(data, { recordCount: found.length })
  },
  getPageListRentInvoiceApply: byCode('queryType', {
    // 发票作废
    10: list(invoiceKind),
    // 发票审核
    20({ groupType, groupObjId, groupText, ...query }, w) {
      const wanted = workFilter(w, { groupType, groupObjId, groupText })
      const waiting = new Set(
        pendingApplications(w)
          .filter(wanted)
          .map(({ doc }) => doc.id),
      )
      // The queue decides which applications are waiting, and select adds the search and filters
      // of the query. The status stands after the spread to override one in the query: a query
      // with status 1 still gets the pending ones.
      const found = select(invoiceKind, { ...query, status: invoiceStates.pending }, w).filter(({ id }) =>
        waiting.has(id),
      )
      return page(found, query, showInvoice(w))
    },
  }),
  addRentInvoiceApply: (form, w) => saveApplication(w, form),
  editRentInvoiceApply(form, w) {
    // A pending application must be withdrawn before it can be edited, and an agreed one can only
    // be voided. saveApplication checks neither state nor owner, so both checks have to come
    // before it.
    const before = applicationInState(w, form.id, invoiceStates.draft, invoiceStates.rejected)
    refuseOthers(w, before, '修改')
    return saveApplication(w, form, before)
  },
  /** Rooms as they were printed on earlier invoices, with the certificate that belongs to them. */
  getLastHouseCode(query, w) {
    const text = searchText(query)
    const used = select(invoiceKind, {}, w).filter(
      ({ fkHousingName }) => fkHousingName !== undefined && isFound([fkHousingName], text),
    )
    // The key holds both values, so a room whose certificate has changed is offered once with each
    // certificate.
    const rows = groupBy(used, ({ fkHousingName, certificateNo }) => `${fkHousingName} ${certificateNo}`)
    return page(rows, query, ([row]) => ({ fkHousingName: row!.fkHousingName, certificateNo: row!.certificateNo }))
  },
})
// Users who are only notified can open an application, but the lists above stay closed to them.
serveTo((w) => handlesInvoices(w) || isNotified(w), workOvertimeApi, {
  getDetailRentInvoiceApply({ reqId }, w) {
    const doc = w.need(invoiceKind, reqId)
    // other invoices may have been agreed to since the level before
    const confirmed = doc.curAuditLevel > 1 ? Number(doc.finalUsingAmount) : 0
    // accumulate never falls below the figure confirmed at an earlier level: with 3703.5 invoiced
    // and 5000 confirmed, it is 5000. A confirmed figure that isn't a number becomes 0, as
    // Math.max would otherwise return NaN.
    return {
      ...show(invoiceKind, doc, w),
      seen: seenOf(w, doc.id),
      accumulate: Math.max(invoicedThisQuarter(w, doc.fkCompanyId), confirmed || 0),
      auditList: documentHistory(w, doc),
    }
  },
})
serveTo(decides, workOvertimeApi, {
  auditRentInvoiceApply({ id, finalTotalAmount, finalUsingAmount, finalPicPaths, finalMemo, ...body }, w) {
    const decision = decisionOf({ ...body, memo: finalMemo })
    // Comes before the write below, so that an error here leaves the figures untouched.
    decideDocument(w, invoiceKind, id, decision)
    // With a total of 300000 and 1000 used, 299000 remains.
    const finalRelateAmount = minus(finalTotalAmount, finalUsingAmount)
    const figures = { finalTotalAmount, finalUsingAmount, finalRelateAmount, finalPicPaths }
    // The memo is stored with either decision, but the figures only with an agreement. A rejection
    // thus keeps those of an earlier level.
    w.put(invoiceKind, id, { finalMemo, ...(decision.agree && figures) })
  },
})
// companyCode holds the buyer's name, as set in invoiceFields, so a buyer with two tax numbers is
// offered once.
serveTo(handlesInvoices, leaseBaseApi, {
  getChooseListRentInvoiceApply: earlierNames(invoiceKind, 'companyCode', 'companyName'),
})
serveTo(handlesInvoices, newfunctionApi, {
  invoiceApplyCancel({ reqId }, w) {
    const doc = applicationInState(w, reqId, invoiceStates.pending)
    refuseOthers(w, doc, '撤回')
    // an administrator can help if the next auditor is away
    if (doc.curAuditLevel > 1 && !isAdmin(w)) refuse('该申请已在审核中，请联系审核人驳回，或请管理员撤回')
    // As a draft, the application can be edited and submitted again.
    w.put(invoiceKind, doc.id, { status: invoiceStates.draft })
  },
})
serveTo((w) => may(w, '发票作废'), leaseBaseApi, {
  invoiceCancel({ id }, w) {
    const doc = applicationInState(w, id, invoiceStates.agreed)
    w.put(invoiceKind, doc.id, { status: invoiceStates.void })
    // This entry puts the voiding into the history of the application and leads to the message for
    // its applicant.
    noteDecision(w, { docId: doc.id, status: 4, amount: doc.totalAmount, desk: 'void', did: '作废' })
  },
})
