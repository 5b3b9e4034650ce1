/*
 * Takes a reported fault from raised through assigned to done, and keeps the repairs that staff
 * enter apart from those by `origin`. A tenant's report starts in `addRepair`, gets its repairer
 * in `updateRentRepairReportToMai` and is closed in `updateRentRepairReportTozero`. The last two
 * fetch it through `reportInState`, so a step can't be skipped or repeated. The messages about a
 * report follow its state: they are sent when it comes in, and cleared at both later steps.
 * Entered repairs are written through `repairFields` and stay out of the queue and its counts.
 */
import { appApi } from '../../../src/api/appApi'
import { repairStates, repairTabs } from '../../../src/records/repair'
import { sum } from '../../../src/utils/money'
import { detail, inUse, isGiven, declareKind, page, select, show } from '../../kernel/kind'
import { reply, serve, serveTo } from '../../kernel/serve'
import type { Doc } from '../../kernel/store'
import { refuse, type World } from '../../kernel/world'
import { deleteMessages, notify, tellHolders } from '../../model/messages'
import { colleaguePhone, mends } from '../../model/people'
import { repairNews } from '../../model/repairs'
import { roomName } from '../../model/rooms'

const { raised, assigned, done } = repairStates

/** Reported faults, and repairs that members have entered, are records of one kind. */
const origins = { report: 'report', record: 'record' } as const

// `fkHousingName` and `warrantyCategoryName` are never written by the handlers below; they come
// from `view`.
declareKind('RentRepairReport', {
  search: ['fkHousingName', 'name', 'phone', 'faultDescription', 'warrantyCategoryName', 'maintenancePeople'],
  showAll: true, // 0 means done
  // The category list defaults to empty because `addRepair` stores none, and `map` would otherwise
  // fail on such a report.
  view({ fkHousingId, rentWarrantyCategoryList = [], name, phone, reporterId }, w) {
    const room = w.get('RentHousing', fkHousingId)
    // if no contact is named, it is the reporter
    const reporter = !isGiven(name) && !isGiven(phone) && w.get('EnterpriseEmp', reporterId)
    // Spreading false or undefined adds nothing, so without a reporter or room the fields are
    // simply left out.
    return {
      ...(reporter && { name: reporter.name, phone: reporter.mobile }),
      ...(room && { fkHousingName: roomName(w, room) }),
      warrantyCategoryName: rentWarrantyCategoryList.map(({ name }: { name: string }) => name).join('、'),
    }
  },
})
// A missing name counts as blank, and so does one made of spaces.
declareKind('RentWarrantyCategory', { check: ({ name }) => !String(name ?? '').trim() && '请输入类型名' })

const reports = (w: World) => w.by('RentRepairReport', 'origin', origins.report)
const showReport = (doc: Doc, w: World) => show('RentRepairReport', doc, w)

/**
 * Guards against stale pages: if two colleagues assign the same report, the second finds it no
 * longer raised and is refused.
 */
function reportInState(w: World, id: unknown, status: number) {
  const report = w.need('RentRepairReport', id, '报修不存在或已删除')
  return report.status === status ? report : refuse('该报修已被处理，请刷新查看')
}
/**
 * The company is read from the room and not from the form, so the two can't disagree.
 */
function roomOf(w: World, { fkHousingId }: Record<string, any>) {
  const { id, fkCompanyId } = w.need('RentHousing', fkHousingId, '请选择房源')
  return { fkHousingId: id, fkCompanyId }
}
/**
 * Blank input counts as 0. Text such as "abc" becomes NaN, which fails `>= 0` just as -5 does, so
 * one comparison refuses both.
 */
function parseAmount(value: unknown) {
  const number = Number(value || 0)
  return number >= 0 ? number : refuse('请输入正确的金额')
}

/**
 * Picks the fields by name, so a `status`, `origin` or total sent with the form is ignored. The
 * total is worked out anew from the lines on each save: 80 and 100.5 give 180.5.
 */
function repairFields(w: World, form: Record<string, any>) {
  const { faultDescription, faultDescriptionUrl, maintenancePeople, maintenanceTime } = form
  const lines: { id: string; name: string; money?: unknown }[] = form.rentWarrantyCategoryList ?? []
  // A line without an amount keeps '' instead of 0, so it can still be told from work that cost
  // nothing.
  const rentWarrantyCategoryList = lines.map(({ id, name, money }) => ({
    id,
    name,
    money: isGiven(money) ? parseAmount(money) : '',
  }))
  return {
    ...roomOf(w, form),
    faultDescription,
    faultDescriptionUrl,
    maintenancePeople,
    maintenanceTime,
    rentWarrantyCategoryList,
    moneyTotal: sum(rentWarrantyCategoryList.map(({ money }) => money)),
  }
}

serve(appApi, {
  /** The queue sends its tab as a number, the list of entered repairs the text "1". */
  getRentRepairReport({ status, homeId, keyWord, ...query }, w) {
    const queue = typeof status === 'number'
    // In the queue `status` is a position in `repairTabs`, not a state. An unknown position yields
    // undefined, which matches no report made by `addRepair`.
    const found = select('RentRepairReport', { keyWord, fkHousingId: homeId }, w).filter((doc) =>
      queue ? doc.origin === origins.report && doc.status === repairTabs[status]?.id : doc.origin === origins.record,
    )
    return page(found, query, (doc) => showReport(doc, w))
  },
  getRentRepairReportDetails: detail('RentRepairReport'),
  getRentRepairReportNum(_, w) {
    const count = (status: number) => reports(w).filter((report) => report.status === status).length
    return {
      untreated: count(raised),
      processing: count(assigned),
      processed: count(done),
      money: sum(reports(w).map(({ moneyTotal }) => moneyTotal)),
    }
  },
  // The reporter is taken from the session, so members see their own reports whatever the query
  // says. `toReversed` copies the list before turning it round, and `Number` lets the state arrive
  // as text.
  getRepairListByTenantId: ({ status, ...query }, w) =>
    page(
      w
        .by('RentRepairReport', 'reporterId', w.member?.id)
        .filter((report) => report.status === Number(status))
        .toReversed(),
      query,
      (doc) => showReport(doc, w),
    ),
  addRepair(form, w) {
    const { name, phone, faultDescription, faultDescriptionUrl } = form
    if (!isGiven(faultDescription)) refuse('请填写故障描述')
    // The reporter is the signed-in member, even if the form names someone else as contact; `view`
    // falls back on this id when no contact was given.
    const said = { name, phone, faultDescription, faultDescriptionUrl, reporterId: w.member?.id }
    const room = roomOf(w, form)
    const { id } = w.add('RentRepairReport', { ...room, ...said, origin: origins.report, status: raised })
    // Must come after `add`, since the message needs the new id.
    tellHolders(w, '报事报修', repairNews(w, '新的报修', id))
    return reply({ id }, { msg: '报修成功' })
  },
  /** Also for the member who was sent, without further rights. */
  updateRentRepairReportTozero({ reqId, money, fixDetail }, w) {
    const { id, maintenancePhone } = reportInState(w, reqId, assigned)
    // Without the general right, the member's mobile must equal the phone stored at assignment.
    // The `isGiven` test matters: with no phone on either side, undefined would equal undefined
    // and let the member through.
    if (!mends(w) && (!isGiven(maintenancePhone) || maintenancePhone !== w.member?.mobile)) refuse('您没有操作权限')
    const moneyTotal = isGiven(money) ? parseAmount(money) : undefined
    w.put('RentRepairReport', id, { moneyTotal, maintenanceDetail: fixDetail, status: done })
    deleteMessages(w, id)
  },
})
serveTo(mends, appApi, {
  updateRentRepairReportToMai({ reqId, miName, miPhone, miTime }, w) {
    const { id } = reportInState(w, reqId, raised)
    // This phone is also what later lets the repairer close the report, so it is looked up by name
    // when the form has none.
    const maintenancePhone = isGiven(miPhone) ? miPhone : colleaguePhone(w, String(miName ?? '').trim())
    w.put('RentRepairReport', id, {
      maintenancePeople: miName,
      maintenancePhone,
      maintenanceTime: miTime,
      status: assigned,
    })
    // Clears the old messages before the new one is sent, so that it can't be swept away with
    // them.
    deleteMessages(w, id)
    // A repairer from outside has no staff record with this phone and gets no message; nor does a
    // member who takes on the job personally.
    const colleague = isGiven(maintenancePhone) && w.by('EnterpriseEmp', 'mobile', maintenancePhone).find(inUse)
    if (colleague && colleague.id !== w.member?.id)
      notify(w, colleague.id, { source: 1, ...repairNews(w, '维修安排', id) })
  },
  addRentRepairReport: (form, w) =>
    w.add('RentRepairReport', { ...repairFields(w, form), origin: origins.record, status: raised }),
  // Leaves `status` and `origin` out of the update, so editing a repair doesn't move it to another
  // list.
  updateRentRepairReport(form, w) {
    const { id } = w.need('RentRepairReport', form.id)
    w.put('RentRepairReport', id, repairFields(w, form))
  },
  deleteRentRepairReport({ id }, w) {
    w.remove('RentRepairReport', w.need('RentRepairReport', id).id)
  },
})
