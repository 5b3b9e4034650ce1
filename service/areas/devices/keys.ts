import { createHash, randomBytes } from 'node:crypto'
import dayjs from 'dayjs'
import { accessApplyApi } from '../../../src/api/accessApplyApi'
import { deviceApi } from '../../../src/api/deviceApi'
import { isSwitchedOff, platformFault } from '../../../src/records/device'
import { isFound, isGiven } from '../../kernel/kind'
import { reply, serve, serveTo } from '../../kernel/serve'
import type { Doc } from '../../kernel/store'
import { refuse, type Records, type World } from '../../kernel/world'
import {
  acceptedKeyCause,
  accessCause,
  accessStart,
  cardsAt,
  hasBegun,
  simulatesDevices,
  staysIn,
  tenantBehind,
  tenantDaysAt,
  validAccess,
  type Stay,
} from '../../model/access'
import { canBeTaken, findBySerial, holderName } from '../../model/doors'
import { awaitsAccess } from '../../model/membership'
import { deleteMessages, tellOthers } from '../../model/messages'
import { adminsOf, colleaguePhone, hasFunction, serviceWorld } from '../../model/people'
import {
  answerChange,
  answerWith,
  asDeviceKeeper,
  cardNumber,
  checkTimes,
  deleteAccess,
  deviceOf,
  deviceRows,
  keepsDevices,
  onlineDevice,
  openDoor,
  reachableDevice,
} from './platform'

type Body = Record<string, any>

/** the `status` of a key: requested or granted */
const [requested, granted] = [0, 1]

const digest = (secret: unknown) => createHash('sha256').update(String(secret)).digest('hex')
const secret = () => randomBytes(18).toString('hex')

/** Checks the form of a key and returns its stored fields. */
const keyFields = (w: World, { starttime, endtime, isShare, isManager, shareNum, openNum, isAudit, notes }: Body) => {
  checkTimes(w, starttime, endtime)
  // 0 means no limit, and a value that is no number would have the same effect
  if (![shareNum, openNum].every((limit) => Number(limit ?? 0) >= 0)) refuse('可分享数或可开次数不正确')
  return { starttime, endtime, isShare, isManager, shareNum, openNum, isAudit, notes }
}

const cardByNumber = (w: World, device: Doc, cardsn: unknown) =>
  cardsAt(w, device).find((card) => card.cardsn === cardNumber(cardsn))

/**
 * Saves a card of a controller, found by its number, since the rows of applications have ids of their own. Only forms
 * that were opened for a card may give it to somebody else.
 */
function saveCard(
  w: World,
  device: Doc,
  {
    id,
    cardsn,
    cardholder,
    name,
    owner = name,
    phone: sent = '',
    starttime,
    startTime = starttime,
    endtime,
    notes,
  }: Body,
) {
  checkTimes(w, '', endtime)
  const known = cardByNumber(w, device, cardsn)
  const holder = String(cardholder || owner || '').trim()
  const shown = known && holderName(w, known.cardholder, known.phone)
  const isOwnForm = known?.id === String(id)
  // whoever registered without a name may have had another one when they got the card
  const key = w.get('DoorKey', id)
  const isSameNumber = key && holderName(w, key.name, key.phone) !== key.name && sent === known?.phone
  const isPassedOn = known && shown !== holder && !isSameNumber
  const opens = known && (!known.endtime || known.endtime > w.now)
  if (isPassedOn && opens && shown && !isOwnForm) refuse(`该门卡的持有人是${shown}，如需更换请在门卡列表中发卡`)
  // forms send the former holder's number without showing it, or none; if they live there, only a name was corrected, or
  // a flatmate has the card
  const former = known?.phone ?? ''
  const isNew = sent && sent !== former
  const livesThere = ({ tenants, until }: Stay) => until > w.now && tenants.includes(known?.givenTo)
  const stays =
    !isPassedOn || (sent && tenantBehind(w, device, sent)) || staysIn(w, device.fkHousingId).some(livesThere)
  const phone = (isNew ? sent : stays ? former : colleaguePhone(w, holder)) || undefined
  const cause = accessCause(w, device, { phone, until: endtime }, known)
  // the first day of a future tenant is preset, also for somebody whose card ends before
  const isLate = !startTime || (isGiven(endtime) && startTime > endtime)
  const times = { startTime: isLate ? w.now : startTime, endtime }
  const stored = known && shown === holder ? known.cardholder : holder
  const fields = { cardsn: cardNumber(cardsn), ...times, notes, cardholder: stored, phone, ...cause }
  if (known) w.put('DoorCard', known.id, fields)
  else w.add('DoorCard', { ...fields, fkDeviceId: device.id })
  return answerChange(w, '门卡已保存')
}

/** Sent keys that can still be accepted. They are listed with the others, so that they can be withdrawn. */
const sentKeys = (w: World, device: Doc) =>
  validAccess(w, device, 'SharedKey')
    .filter(canBeTaken)
    .map((key): Doc => {
      const owner = key.takers.length ? `已领取${key.takers.length}次` : '未领取'
      const status = key.isAudit ? granted : requested
      const shown = { name: `分享的钥匙（${owner}）`, owner, status, isSent: true }
      return { ...key, ...shown, digest: undefined, takers: undefined }
    })

/** A person's key, or one that was sent without naming anybody. */
function keyById(w: World, id: unknown) {
  const found = w.find(id)
  return found?.kind === 'DoorKey' || found?.kind === 'SharedKey'
    ? ({ kind: found.kind, doc: found.doc } as const)
    : refuse('记录不存在或已删除')
}

function saveKey(w: World, device: Doc, body: Body) {
  const { kind, doc: key } = keyById(w, body.id)
  if (key.fkDeviceId !== device.id) refuse('记录不存在或已删除')
  const person = kind === 'DoorKey' && { phone: body.phone, status: body.isAudit ? granted : requested }
  const before = key.status === requested ? undefined : validAccess(w, device, kind).find(({ id }) => id === key.id)
  const cause = accessCause(w, device, { phone: body.phone, start: body.starttime, until: body.endtime }, before)
  w.put(kind, key.id, { ...keyFields(w, body), ...person, ...cause })
  if (body.isAudit) deleteMessages(w, key.id)
  return answerWith(body.isAudit ? '钥匙已通过审核' : '钥匙已保存')
}

serveTo(asDeviceKeeper, deviceApi, {
  applyList({ status, username, ...query }, w) {
    const device = deviceOf(w, query)
    const keys = validAccess(w, device, 'DoorKey').map((key): Doc => {
      const name = holderName(w, key.name, key.phone)
      return { ...key, name, owner: name }
    })
    const found = [...keys, ...sentKeys(w, device)].filter(
      (key) => key.status === Number(status || requested) && isFound([key.name, key.phone], username),
    )
    return deviceRows(device, found, query)
  },
  wmjDeleteUser({ id }, w) {
    const { kind, doc } = keyById(w, id)
    w.remove(kind, doc.id)
    deleteMessages(w, doc.id)
  },
  /** Serves three forms of a controller, told apart by their fields: settings, cards and keys. */
  addcard(body, w) {
    if (body.distance === undefined)
      // the service alone keeps phone keys, so the device may be offline
      return body.cardsn ? saveCard(w, onlineDevice(w, body), body) : saveKey(w, deviceOf(w, body), body)
    const device = reachableDevice(w, body)
    const { distance, lockName, isShare, isManager, isManager1, isManage2 } = body
    w.put('Device', device.id, { settings: { distance, lockName, isShare, isManager, isManager1, isManage2 } })
    return answerWith('参数设置成功')
  },
  delcard({ cardsn, ...body }, w) {
    const device = onlineDevice(w, body)
    const card = cardByNumber(w, device, cardsn) ?? refuse('门卡不存在或已删除')
    deleteAccess(w, 'DoorCard', card, 'cardsn')
    return answerChange(w)
  },
  /** Creates a key for whoever gets the secret, of which only the digest is stored. */
  keycreate(body, w) {
    if (!simulatesDevices(w)) refuse(platformFault)
    const device = deviceOf(w, body)
    const key = secret()
    const terms = keyFields(w, { ...body, starttime: accessStart(w, body.starttime) })
    const cause = { ...accessCause(w, device, { start: terms.starttime, until: terms.endtime }), sentBy: w.member!.id }
    w.add('SharedKey', { ...terms, ...cause, fkDeviceId: device.id, digest: digest(key), takers: [] })
    return answerWith('钥匙已生成', key)
  },
})

/**
 * The device with the code on its door, and its team's records. The user may be from another team. Refuses if no
 * platform reaches the device, since nobody could open the door.
 */
function scannedDoor(w: World, sn: unknown) {
  const team = findBySerial(w.root, 'DeviceSerial', sn)?.team
  const device = team && findBySerial(w.root.of(team), 'Device', sn)
  if (!device) refuse('门禁不存在或已移除')
  const there = w.root.of(team)
  return simulatesDevices(there) ? { device, there } : refuse(platformFault)
}

const keysOfUser = (w: World, there: Records, device: Doc) =>
  validAccess(
    there,
    device,
    'DoorKey',
    there
      .by('DoorKey', 'phone', w.user.phone)
      .filter(
        ({ fkDeviceId, givenTo }) => fkDeviceId === device.id && !awaitsAccess(there.get('EnterpriseEmp', givenTo)),
      ),
  )

const grantedKeys = (w: World, there: Records, device: Doc) =>
  keysOfUser(w, there, device).filter(
    ({ status, openNum, opened = 0 }) => status === granted && (!Number(openNum) || opened < Number(openNum)),
  )
/** The key with which the user can open the door now. */
const validKey = (w: World, there: Records, device: Doc) =>
  grantedKeys(w, there, device).find((key) => hasBegun(key, w.now))

/** The time from which users who can't open the door yet have a valid key. */
const opensFrom = (w: World, there: Records, device: Doc): string | undefined =>
  grantedKeys(w, there, device)
    .map(({ starttime }) => starttime)
    .sort()[0]
const mayOpen = (w: World, there: Records, device: Doc) =>
  Boolean(validKey(w, there, device) || (w.team === there.team && keepsDevices(w)))

/** The proposed term of a requested key: that of the tenant, or else a year. */
function proposedTerm(w: World, there: Records, device: Doc) {
  const year = dayjs(w.now).add(1, 'year').format('YYYY-MM-DD HH:mm:ss')
  const [days] = tenantDaysAt(there, device, w.user.phone)
  return { starttime: days?.start || w.now, endtime: days?.end || year }
}

/** Accepts a key that was sent to the user. */
function takeKey(w: World, there: Records, device: Doc, key: unknown) {
  const shared = there.by('SharedKey', 'digest', digest(key)).find(({ fkDeviceId }) => fkDeviceId === device.id)
  if (!shared) refuse('钥匙不存在或已删除')
  const { id, takers, starttime, endtime, isManager, openNum, notes, isAudit } = shared
  if (takers.includes(w.user.id)) return // even if the accepted key was deleted
  if (!canBeTaken(shared)) refuse('钥匙已被领取')
  if (!validAccess(there, device, 'SharedKey').some((good) => good.id === id)) refuse('钥匙已过期')
  const { name, phone } = w.user
  const tenant = tenantBehind(there, device, phone)
  const sharedWith: string[] = tenant ? [...(shared.sharedWith ?? []), tenant] : shared.sharedWith
  there.put('SharedKey', id, { takers: [...takers, w.user.id], sharedWith })
  if (tenant) for (const taken of there.by('DoorKey', 'takenFrom', id)) there.put('DoorKey', taken.id, { sharedWith })
  const status = isAudit ? granted : requested
  const cause = acceptedKeyCause(there, device, phone, shared)
  const terms = { starttime, endtime, isManager, openNum, notes, isAudit, takenFrom: id, sharedWith, ...cause }
  const taken = there.add('DoorKey', { ...terms, name, owner: name, phone, status, fkDeviceId: device.id })
  if (!isAudit) tellOfRequest(w, there, device, taken)
}

const hasAsked = (w: World, there: Records, device: Doc) =>
  keysOfUser(w, there, device).some(({ status }) => status === requested)
/** Tells everybody who can decide on a requested key. The user may be from another team. */
function tellOfRequest({ root, user }: World, there: Records, device: Doc, { id: fkBillId, owner, phone }: Doc) {
  const name = holderName(there, owner, phone)
  const message = `${name}申请“${device.name || device.sn}”的钥匙`
  const news = { header: '钥匙申请', message, fkBillId, sourceUrl: `/pagesA/mindDevice/wmj/keyManage?sn=${device.sn}` }
  const admins = adminsOf(there).map(({ id }) => id)
  const decides = (member: Doc) => admins.includes(member.id) || hasFunction(there, member, '智能设备', '门禁设备')
  tellOthers(serviceWorld({ root, user, team: there.team }), news, decides)
}

/** Returns the device of a pass, which is valid for one person at one door. */
function doorOfPass(w: World, token: unknown) {
  const pass = w.root.by('DoorPass', 'digest', digest(token))[0]
  if (!pass || pass.fkUserId !== w.user.id) refuse('授权已失效，请重新授权')
  return scannedDoor(w, pass.sn)
}

serve(accessApplyApi, {
  /** Issues a pass for a door. The phone number is that of the login. */
  lcdopenpre({ sn, key }, w) {
    const { device, there } = scannedDoor(w, sn)
    if (key) takeKey(w, there, device, key)
    for (const pass of w.root.by('DoorPass', 'fkUserId', w.user.id))
      if (pass.sn === device.sn) w.root.remove('DoorPass', pass.id)
    const token = `${device.sn}.${secret()}`
    w.root.add('DoorPass', { digest: digest(token), fkUserId: w.user.id, sn: device.sn })
    return { token, phone: w.user.phone, isOpen: Number(mayOpen(w, there, device)) }
  },
  /** 1: may open, 2: must ask for a key, 3: has asked, 4: may open from a day on */
  isApplyRight({ token }, w) {
    const { device, there } = doorOfPass(w, token)
    if (mayOpen(w, there, device)) return reply(null, { msg: '1' })
    const from = opensFrom(w, there, device)
    return from ? reply({ from }, { msg: '4' }) : reply(null, { msg: hasAsked(w, there, device) ? '3' : '2' })
  },
  lcdopen({ token }, w) {
    const { device, there } = doorOfPass(w, token)
    const from = opensFrom(w, there, device)
    if (!mayOpen(w, there, device))
      refuse(from ? `您的钥匙从${from.slice(0, 16)}起可以开门` : '您没有该门的有效钥匙，请先申请')
    if (device.status !== 1) refuse('设备已离线，请联系管理人员')
    if (isSwitchedOff(device)) refuse('门禁已停用，请联系管理人员')
    const key = validKey(w, there, device)
    if (key) there.put('DoorKey', key.id, { opened: (key.opened ?? 0) + 1 })
    return openDoor(there, device, holderName(there, key?.name ?? w.user.name, w.user.phone), '扫码开门')
  },
  applyAdd({ name, memo, sn }, w) {
    const { device, there } = scannedDoor(w, sn || refuse('请扫描门上的二维码后申请'))
    if (hasAsked(w, there, device)) refuse('您已提交过申请，请等待审核')
    const owner = String(name || w.user.name)
    const { phone } = w.user
    const days = proposedTerm(w, there, device)
    const cause = accessCause(there, device, { phone, start: days.starttime, until: days.endtime })
    const terms = { ...days, ...cause, isShare: false, isManager: false, isAudit: false, shareNum: 0, openNum: 0 }
    const key = { ...terms, name: owner, owner, phone, notes: memo, status: requested, fkDeviceId: device.id }
    tellOfRequest(w, there, device, there.add('DoorKey', key))
    return answerWith('申请已提交，请等待审核')
  },
})
