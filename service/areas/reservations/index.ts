/*
 * Keeps reservations of rooms from entry to their end by cancellation or default. Entering one
 * checks the form, finds or creates the client's tenant record and marks the rooms as reserved,
 * remembering the status each had. Changing or ending it first works out anew what status the
 * rooms should have. Only an open reservation can be changed or ended, and both endings leave it
 * cancelled; a default also records the refund and submits the rest of the earnest money as income
 * for approval.
 */
import { appApi } from '../../../src/api/appApi'
import { newfunctionApi } from '../../../src/api/newfunctionApi'
import { reservationStates, type PredetermineHome } from '../../../src/records/reservation'
import { roomStates } from '../../../src/records/room'
import { decimal, minus, showAmount } from '../../../src/utils/money'
import { detail, fieldsOf, inUse, isGiven, declareKind, page, select, show } from '../../kernel/kind'
import { serveTo } from '../../kernel/serve'
import type { Doc } from '../../kernel/store'
import { refuse, type World } from '../../kernel/world'
import { approvalStates } from '../../model/documents'
import { moveTenantKeys } from '../../model/doors'
import { amountForRooms } from '../../model/flows'
import { defaultKeeper } from '../../model/keepers'
import { letsRooms, seesDeals, seesPapers } from '../../model/people'
import { addRequests } from '../../model/requests'
import {
  becomesFree,
  existingRoom,
  hasContract,
  lettingStatus,
  restoreRoomStatus,
  roomNames,
  setRoomStatus,
  shortName,
} from '../../model/rooms'
import { builtInSubject } from '../../model/subjects'

const { open, cancelled } = reservationStates
const { let: rented, reserved } = roomStates

/**
 * `before` maps the id of each room to the letting status it had when it was reserved.
 */
type Reservation = Doc & PredetermineHome & { housingIds: string[]; before: Record<string, number> }

declareKind('PredetermineHome', {
  search: ['homeName', 'predetermineName', 'phone'],
  closed: [['ccCode'], seesPapers],
  // The last day for moving in still counts: cancelTag becomes 1 only on the day after.
  // canCheckInTag is 1 as soon as one room has a lease and isn't becoming free, judged by a status
  // for which this reservation's id is passed along. Rooms that no longer exist drop out of
  // dataList, though homeId still has their ids.
  view(doc, w) {
    const { id, housingIds, lastSettleInTime } = doc as Reservation
    const rooms = housingIds.flatMap((id) => w.get('RentHousing', id) ?? [])
    const isLet = (room: Doc) =>
      hasContract(w, 'RentAgreement', room.id) &&
      !becomesFree(w, { ...room, agreementStatus: lettingStatus(w, room.id, id) })
    return {
      homeId: housingIds.join(),
      homeName: roomNames(w, housingIds),
      cancelTag: String(lastSettleInTime) < w.today ? 1 : 0,
      canCheckInTag: rooms.some(isLet) ? 1 : 0,
      company: w.get('RentCompany', rooms[0]?.fkCompanyId) ?? null,
      dataList: rooms.map((room) => ({ houseId: room.id, houseName: shortName(w, room), houseSize: room.houseSize })),
    }
  },
})

const requiredFields = {
  predetermineName: '请输入客户姓名',
  phone: '请输入客户电话',
  ccName: '请选择证件类型',
  ccCode: '请输入证件号码',
  collectionCycle: '请选择付款方式',
  moonRent: '请输入月租金',
  deposit: '请输入定金',
  collectionMoney: '请输入收款金额',
  collectionTime: '请选择收款日期',
  lastSettleInTime: '请选择最晚入驻日期',
}
/** The fields that the form edits. Rooms and client are checked separately. */
const reservationFormFields = fieldsOf<keyof PredetermineHome>({
  predetermineName: true,
  phone: true,
  ccName: true,
  ccCode: true,
  collectionCycle: true,
  moonRent: true,
  deposit: true,
  collectionMoney: true,
  collectionTime: true,
  lastSettleInTime: true,
  revision: false,
  memo: true,
  id: false,
  homeId: false,
  housingIds: false,
  homeName: false,
  showHouseName: false,
  houseSize: false,
  showHouseSize: false,
  refund: false,
  refundDate: false,
  status: false,
  cancelTag: false,
  canCheckInTag: false,
  createName: false,
  createTime: false,
  company: false,
  fkTenantId: false,
  fkTenantName: false,
  dataList: false,
})
const amountNames = { moonRent: '租金', deposit: '定金', collectionMoney: '收款金额' }

/**
 * The client of a reservation, in the fields of a tenant. The form has no other papers than 身份证 and 营业执照, so a number
 * that is neither's, such as that of a passport, leaves the kind of paper open.
 */
const tenantFields = ({ predetermineName: name, phone: tel, ccName, ccCode: idno }: Record<string, any>) => ({
  name,
  tel,
  idname: ccName === '身份证' && String(idno).replace(/\s/g, '').length !== 18 ? '' : ccName,
  idno,
  properties: ccName === '营业执照' ? 2 : 1,
})

/** The client's record among the tenants, which the lease will need. Corrections in the reservation change it, too. */
function saveClient(w: World, form: Record<string, any>, before?: Reservation): Doc {
  const fields = tenantFields(form)
  const { name, tel } = fields
  const own = before && w.get('RentTenant', before.fkTenantId)
  const known = w.by('RentTenant', 'tel', tel).find((tenant) => tenant.name === name && inUse(tenant))
  // Counts the leases and reservations that point to the tenant record. This reservation is among
  // them, so a length of 1 means that nothing else uses it.
  const uses = (['RentAgreement', 'PredetermineHome'] as const).flatMap((kind) => w.by(kind, 'fkTenantId', own?.id))
  // another name is a correction only if nothing else uses the record: a couple or two firms may share a number
  const isOwn = [own?.name, before?.predetermineName].includes(name) || (tel === before?.phone && uses.length === 1)
  // A tenant in use with the same phone and name comes first, then the reservation's own record,
  // and otherwise a new one is added. A new name under the old phone renames the own record if
  // this reservation is its sole use; with a lease on it too, there are two uses and the client
  // becomes a new tenant.
  const client = known ?? (isOwn ? own : undefined)
  if (!client) return w.add('RentTenant', { ...fields, ...defaultKeeper(w), status: 1 })
  // Values that the known tenant already has are kept. The kind of paper also stays empty if the
  // tenant has a different number, since the form's kind describes the form's number.
  if (client.id !== own?.id) {
    // fills gaps in the record of a known tenant, such as missing identity data
    const missing = Object.entries(fields).filter(
      ([key]) => !isGiven(client[key]) && !(key === 'idname' && isGiven(client.idno) && client.idno !== fields.idno),
    )
    return w.put('RentTenant', client.id, Object.fromEntries(missing))
  }
  const were: Record<string, unknown> = tenantFields(before!)
  // Compares with what the reservation held before, not with the tenant record. If only the phone
  // was corrected, only the phone is written, and details changed in the tenant record meanwhile
  // survive.
  const corrected = Object.entries(fields).filter(([key, value]) => value !== were[key])
  const tenant = w.put('RentTenant', client.id, Object.fromEntries(corrected))
  moveTenantKeys(w, client, tenant)
  return tenant
}

function reservationFields(form: Record<string, any>) {
  for (const [key, text] of Object.entries(requiredFields)) if (!isGiven(form[key])) refuse(text)
  // The negated comparison also catches text that isn't a number, because NaN fails every
  // comparison. Zero is accepted.
  for (const [key, name] of Object.entries(amountNames)) if (!(Number(form[key]) >= 0)) refuse(`请输入正确的${name}`)
  // Only the form's own fields are copied, so a status or refund sent along with them doesn't
  // reach the record.
  return Object.fromEntries(reservationFormFields.map((key) => [key, form[key]]))
}

/** Returns the rooms with their former letting status. */
function reserveRooms(w: World, housingIds: string[] = []) {
  if (!housingIds.length) refuse('请选择预定房源')
  const rooms = housingIds.map((id) => existingRoom(w, id))
  // the lease that follows has one lessor
  if (new Set(rooms.map(({ fkCompanyId }) => fkCompanyId)).size > 1) refuse('请选择同一公司的房源')
  // Marking begins only after all rooms were looked up and their companies compared. Each pair
  // holds the status from before the marking, which the release needs later.
  const before = rooms.map((room) => {
    if (room.agreementStatus === rented) refuse(`房源${shortName(w, room)}已出租，请选择其他房源`)
    if (room.agreementStatus === reserved) refuse(`房源${shortName(w, room)}已被预定，请选择其他房源`)
    setRoomStatus(w, room.id, reserved, '预定')
    return [room.id, room.agreementStatus] as const
  })
  return { housingIds: before.map(([id]) => id), before: Object.fromEntries(before) }
}

/** Rooms that were vacant before keep their days of vacancy. */
function unreserveRooms(w: World, { id, housingIds, before }: Reservation, reason: string) {
  for (const room of housingIds) {
    // The status is worked out anew because a room's leases may have changed since it was
    // reserved. If the result equals the remembered status, the room is restored; otherwise it
    // gets the new status like any other change.
    const status = lettingStatus(w, room, id)
    ;(before[room] === status ? restoreRoomStatus : setRoomStatus)(w, room, status, reason)
  }
}

function usableReservation(w: World, id: unknown) {
  const reservation = w.need('PredetermineHome', id, '预定不存在或已删除') as Reservation
  return reservation.status === open ? reservation : refuse('该预定已失效，请返回列表查看')
}

serveTo(seesDeals, appApi, {
  getPredetermineList({ status, keyWord, homeId, ...query }, w) {
    const found = select('PredetermineHome', { status, keyWord }, w) as Reservation[]
    // Here homeId is the id of a single room, whereas the homeId that is shown joins all rooms of
    // a reservation. It is therefore matched against the list of rooms here.
    return page(
      found.filter(({ housingIds }) => !isGiven(homeId) || housingIds.includes(String(homeId))),
      query,
      (one) => show('PredetermineHome', one, w),
    )
  },
  selectPredetermineDetails: detail('PredetermineHome'),
})
serveTo(letsRooms, appApi, {
  // The properties are evaluated in order: an incomplete form is refused before a tenant is saved,
  // and saveClient can rely on name and phone being present.
  addPredetermineHome: (form, w) =>
    w.add('PredetermineHome', {
      ...reservationFields(form),
      fkTenantId: saveClient(w, form).id,
      ...reserveRooms(w, form.housingIds),
      status: open,
      createName: w.member?.name,
    }),
  updatePredetermine(form, w) {
    const reservation = usableReservation(w, form.id)
    const rooms: string[] = (form.housingIds ?? []).map(String)
    const same = rooms.join() === reservation.housingIds.join()
    // The release must come before the new reserving. When rooms A and B change to B and C, B
    // would otherwise be refused as already reserved, by this very reservation. With unchanged
    // rooms both steps are skipped and `before` keeps its values; the same rooms in another order
    // count as a change.
    if (!same) unreserveRooms(w, reservation, '修改预定')
    w.put('PredetermineHome', reservation.id, {
      ...reservationFields(form),
      fkTenantId: saveClient(w, form, reservation).id,
      ...(!same && reserveRooms(w, rooms)),
    })
  },
  cancelPredetermine({ id }, w) {
    const reservation = usableReservation(w, id)
    // Cancelling is possible up to and including the last day for moving in. From the next day on,
    // the reservation has to end as a default, which settles the refund.
    if (show('PredetermineHome', reservation, w).cancelTag) refuse('已过最晚签约日期，请登记客户违约')
    unreserveRooms(w, reservation, '取消预定')
    w.put('PredetermineHome', reservation.id, { status: cancelled })
  },
})

/** Submits the earnest money that a client loses as other income, divided equally over the rooms like all money. */
function submitForfeit(
  w: World,
  { housingIds, fkTenantId, collectionTime }: Reservation,
  amount: number,
  billDate: string,
) {
  const subject = builtInSubject(w, '违约金收入')
  const line = {
    objPersonType: 6,
    objPersonId: fkTenantId,
    objPersonName: w.get('RentTenant', fkTenantId)?.name,
    fkFeeItemId: subject.id,
    fkFeeItemName: subject.name,
    // the bank's list has the money under that day
    billMemo: `客户违约，未退还的定金，收款日期${collectionTime}`,
  }
  // Each room gets a line with its share: 1000 over two rooms gives two lines of 500. Lines
  // without an amount are dropped, so after a full refund the list is empty and no request is
  // made.
  const feeFormList = housingIds
    .map((id) => w.need('RentHousing', id))
    .map((room) => ({
      ...line,
      fkCompanyId: room.fkCompanyId,
      fkHousingId: room.id,
      fkHousingName: shortName(w, room),
      applyAmount: amountForRooms(amount, housingIds, (id) => id === room.id),
    }))
    .filter(({ applyAmount }) => applyAmount)
  if (feeFormList.length)
    addRequests(w, 'RentOtherBill', { type: 1, status: approvalStates.pending, billDate, feeFormList })
}

serveTo(letsRooms, newfunctionApi, {
  /** Ends a reservation whose client doesn't come. The refund can't exceed the earnest money that was paid. */
  defaultPredetermineHome({ id, cashDate, amount }, w) {
    const reservation = usableReservation(w, id)
    const refund = decimal(amount)
    const paid = decimal(reservation.collectionMoney)
    // The refund is checked before anything changes. Of 2000 paid, a refund of 500 leaves 1500 to
    // submit as income, while 2000 leaves nothing.
    if (refund.lt(0) || refund.gt(paid)) refuse(`退还定金不能超过已收的${showAmount(paid.toNumber())}元`)
    unreserveRooms(w, reservation, '客户违约')
    // An absent or empty date means today. The same day is used for the refund and for the bill of
    // the forfeited money.
    const refundDate: string = cashDate || w.today
    w.put('PredetermineHome', reservation.id, { status: cancelled, refund: refund.toNumber(), refundDate })
    submitForfeit(w, reservation, minus(paid.toNumber(), refund.toNumber()), refundDate)
  },
})
