import { accessTypes, deviceTypes, isSwitchedOff, platformFault } from '../../../src/records/device'
import { isGiven, rowsOnPage } from '../../kernel/kind'
import { Reply, reply } from '../../kernel/serve'
import type { Doc } from '../../kernel/store'
import { refuse, type Records, type World } from '../../kernel/world'
import { simulatesDevices, type Access } from '../../model/access'
import { findBySerial } from '../../model/doors'
import { may } from '../../model/people'

export const keepsDevices = (w: World) => may(w, '智能设备', '门禁设备')

/** Returns the world for members who manage devices, and refuses others. */
export const asDeviceKeeper = (w: World): World => (keepsDevices(w) ? w : refuse('您没有管理智能设备的权限'))

type Body = Record<string, any>

/** The team's device with the serial number of a request, whose field name depends on the device's maker. */
export const deviceOf = (w: World, { device_sn, sn = device_sn, device = sn }: Body): Doc =>
  findBySerial(w, 'Device', device) ?? refuse('设备不存在或已删除')

/** Like `deviceOf`, but refuses if the device is offline and can't get a command. */
export function onlineDevice(w: World, body: Body): Doc {
  const device = deviceOf(w, body)
  return device.status === 1 ? device : refuse('设备已离线，请检查设备的电源和网络')
}

/** Like `onlineDevice`, for all that the device itself does or reports. Refuses unless devices are simulated. */
export const reachableDevice = (w: World, body: Body): Doc =>
  simulatesDevices(w) ? onlineDevice(w, body) : refuse(platformFault)

/** An answer with a message that the user reads. */
export const answerWith = (msg: string, data: unknown = null) => reply(data, { msg })

/**
 * The answer after a change of codes, cards, fingerprints or faces. Without a platform the change doesn't reach the
 * device, so users have to make it there, too.
 */
export const answerChange = (w: World, msg = '操作成功') =>
  answerWith(simulatesDevices(w) ? msg : `${msg}，请在设备上同样操作`)

/**
 * The answer to a command that was carried out. If the request is repeated, so is the command, since the device may
 * have changed since.
 */
export const answerCommand = (msg: string) => new Reply(answerWith(msg).body, true)

/** A page of a device's rows, newest first. Pages expect their number as `total`. */
export const deviceRows = (device: Doc, rows: readonly Doc[], query: Body) =>
  reply(
    rowsOnPage(rows.toReversed(), query).map((row) => ({ ...row, sn: device.sn })),
    { total: rows.length },
  )

export function writeDoorRecord(team: Records, device: Doc, person: string, notes: string) {
  team.add('DoorRecord', { fkDeviceId: device.id, fkWmjUsername: person, openTimeFormat: team.now, notes })
}

/** Opens the door, and records by whom. */
export function openDoor(team: Records, device: Doc, person: string, how: string) {
  if (!simulatesDevices(team)) refuse(platformFault)
  if (isSwitchedOff(device)) refuse('门禁已停用，请在参数设置中启用')
  if (device.typeId !== deviceTypes.access) refuse('该设备不能开门')
  if (device.type === accessTypes.speaker) refuse('云喇叭不能开门')
  writeDoorRecord(team, device, person, how)
  team.put('Device', device.id, { openLog: `${team.now.slice(0, 16)} ${person} ${how}` })
  return answerCommand('开门成功')
}

/** Refuses a term that is already over, since the access would only look valid. */
export function checkTimes(w: World, from: unknown, until: unknown) {
  if (!isGiven(until)) return
  if (isGiven(from) && String(until) < String(from)) refuse('过期时间不能早于开始时间')
  if (String(until) < w.now) refuse('过期时间已过，请重新选择')
}

/** A card's number as the controllers read it, however it was typed. */
export const cardNumber = (typed: unknown) =>
  String(typed ?? '')
    .trim()
    .toUpperCase()

/** Deletes access from a device, with older records of the same card or code, which would be listed again. */
export function deleteAccess(w: World, kind: Access, row: Doc, unique?: string) {
  const alike = unique ? w.by(kind, 'fkDeviceId', row.fkDeviceId).filter((one) => one[unique] === row[unique]) : [row]
  for (const { id } of alike) w.remove(kind, id)
}
