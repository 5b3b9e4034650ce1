import { given, onPage } from '../../kernel/kind'
import { Reply, reply } from '../../kernel/serve'
import type { Doc } from '../../kernel/store'
import { refuse, type Records, type World } from '../../kernel/world'
import { accessTypes, deviceTypes, isSwitchedOff, notReached, serialOf } from '../../../src/records/device'
import { may } from '../../model/people'

export const isKeeper = (w: World) => may(w, '智能设备', '门禁设备')

/** Doors are opened, and keys given, only by those whose role has the function for it. */
export const asKeeper = (w: World): World => (isKeeper(w) ? w : refuse('您没有管理智能设备的权限'))

type Body = Record<string, any>

/** However the serial was typed; where two differ in nothing but capitals, the one that is meant. */
export function bySerial(w: Records, kind: 'Device' | 'DeviceSerial', sn: unknown): Doc | undefined {
  const alike = w.by(kind, serialOf, serialOf({ sn }))
  return alike.find((one) => one.sn === sn) ?? alike[0]
}

/** The team's device that a request names by its serial, for which each maker's platform has a word of its own. */
export const deviceOf = (w: World, { device_sn, sn = device_sn, device = sn }: Body): Doc =>
  bySerial(w, 'Device', device) ?? refuse('设备不存在或已删除')

/** The same for a command, which only a device that is online can hear. */
export function online(w: World, body: Body): Doc {
  const device = deviceOf(w, body)
  return device.status === 1 ? device : refuse('设备已离线，请检查设备的电源和网络')
}

/** No maker's platform is connected here. Only for the sample's teams devices are played, so that all can be tried. */
export const isPlayed = (w: Records) => w.of('').by('SampleKey', 'value', w.team).length > 0

/** The same for what the device itself has to do or tell. */
export const reached = (w: World, body: Body): Doc => (isPlayed(w) ? online(w, body) : refuse(notReached))

/** What a platform says is read by the user. */
export const answerWith = (msg: string, data: unknown = null) => reply(data, { msg })

/** A device has done what it was told. Nobody knows what became of it since, so it is told again if somebody asks again. */
export const obeyed = (msg: string) => new Reply(answerWith(msg).body, true)

/** The rows of a device, the newest first; its platform calls their number `total`. */
export const rowsOf = (device: Doc, rows: readonly Doc[], query: Body) =>
  reply(
    onPage(rows.toReversed(), query).map((row) => ({ ...row, sn: device.sn })),
    { total: rows.length },
  )

export function writeRecord(team: Records, device: Doc, person: string, notes: string) {
  team.add('DoorRecord', { fkDeviceId: device.id, fkWmjUsername: person, openTimeFormat: team.now, notes })
}

/** Opens the door and writes down who came. */
export function openDoor(team: Records, device: Doc, person: string, how: string) {
  if (!isPlayed(team)) refuse(notReached)
  if (isSwitchedOff(device)) refuse('门禁已停用，请在参数设置中启用')
  if (device.typeId !== deviceTypes.access) refuse('该设备不能开门')
  if (device.type === accessTypes.speaker) refuse('云喇叭不能开门')
  writeRecord(team, device, person, how)
  team.put('Device', device.id, { openLog: `${team.now.slice(0, 16)} ${person} ${how}` })
  return obeyed('开门成功')
}

/** What is given to somebody opens the door now or later: what is over already would only look like it. */
export function checkTimes(w: World, from: unknown, until: unknown) {
  if (!given(until)) return
  if (given(from) && String(until) < String(from)) refuse('过期时间不能早于开始时间')
  if (String(until) < w.now) refuse('过期时间已过，请重新选择')
}

/** A card's number as the controllers read it, however it was typed. */
export const cardNumber = (typed: unknown) =>
  String(typed ?? '')
    .trim()
    .toUpperCase()
