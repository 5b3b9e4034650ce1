/*
 * Answers commands to doors, locks, horns, terminals and meters. Most endpoints come from one
 * factory, which looks up the device, stores the settings taken from the form and answers with a
 * fixed message. Those that need a generated code, a picture or a reading are written out. They
 * share the device row as their state: what a command stores there, a later query reads.
 */
import { randomInt } from 'node:crypto'
import { appApi } from '../../../src/api/appApi'
import { deviceApi } from '../../../src/api/deviceApi'
import { platformFault, switchStateNames } from '../../../src/records/device'
import { doorLink } from '../../../src/records/doorLink'
import { isFound, isGiven } from '../../kernel/kind'
import { appAddress, qrPicture } from '../../kernel/qrPicture'
import { Reply, serveTo } from '../../kernel/serve'
import { refuse, type World } from '../../kernel/world'
import { simulatesDevices } from '../../model/access'
import {
  answerCommand,
  answerWith,
  asDeviceKeeper,
  deviceOf,
  deviceRows,
  onlineDevice,
  openDoor,
  reachableDevice,
  writeDoorRecord,
} from './platform'

type Body = Record<string, any>

/** The endpoint for a command to a device. `change` returns the settings to store. */
const command =
  (msg: string, change: (body: Body) => object = () => ({})) =>
  (body: Body, w: World) => {
    // The lookup is evaluated before anything is stored, so a device that it refuses keeps its
    // settings.
    w.put('Device', reachableDevice(w, body).id, change(body))
    return answerCommand(msg)
  }

/**
 * The member's name goes into the call, so that the door's records can be searched by who opened
 * it.
 */
const openRemotely = (body: Body, w: World) => openDoor(w, onlineDevice(w, body), w.member!.name, '远程开门')

serveTo(asDeviceKeeper, appApi, {
  entranceguardOpen: openRemotely,
  lcdconfig: command('二维码已设置到显示屏'),
  /** answers the path alone */
  getCodeSharePicPath(body, w) {
    const device = deviceOf(w, body)
    const link = doorLink(appAddress(), device.sn)
    // A stored picture is reused while its link is unchanged. A new app address or serial number
    // makes another link, and so another picture.
    if (device.qr?.link === link) return new Reply(device.qr.path)
    const path = w.files.save(qrPicture(link), 'door.png')
    w.put('Device', device.id, { qr: { link, path } })
    return new Reply(path)
  },
})

serveTo(asDeviceKeeper, deviceApi, {
  oplock: openRemotely,
  lockoplock: openRemotely,
  // Times are compared as text. The row's time is cut to the length of the given end, so an end of
  // "2026-12-22" still includes "2026-12-22 18:30:00", which uncut would sort after it.
  lockRecord({ startTime, endTime, username, ...query }, w) {
    const device = deviceOf(w, query)
    const found = w
      .by('DoorRecord', 'fkDeviceId', device.id)
      .filter(
        ({ openTimeFormat: time, fkWmjUsername }) =>
          (!isGiven(startTime) || time >= startTime) &&
          (!isGiven(endTime) || time.slice(0, endTime.length) <= endTime) &&
          isFound([fkWmjUsername], username),
      )
    const { body } = deviceRows(device, found, query)
    // Counts the matches before deviceRows gets them, so the number holds even if the answer has
    // fewer rows.
    return new Reply({ ...(body as object), recordCount: found.length })
  },
  devaddcard: (body, w) =>
    command(Number(body.addcardmode) === 1 ? '已进入发卡模式，请在门禁上刷卡' : '已退出发卡模式')(body, w),
  audioconfig: command('语音配置成功', ({ openttscontent, volume }) => ({ greeting: openttscontent, volume })),
  setnoncVtwo: command('设置成功', ({ type }) => ({ nonc: Number(type) })),
  /** A code for this lock alone, good for one activation. */
  Activation(body, w) {
    const device = reachableDevice(w, body)
    // The upper bound is exclusive, so the code has five digits, 10000 to 99999.
    const pwd = String(randomInt(10_000, 100_000))
    w.put('Device', device.id, { activation: pwd })
    writeDoorRecord(w, device, w.member!.name, '获取激活密码')
    return answerWith('操作成功', { data: { pwd } })
  },
  lockActivation(body, w) {
    const device = reachableDevice(w, body)
    // The first check matters after an activation: the stored code is empty then, and an empty
    // entry would equal it.
    if (!device.activation || device.activation !== String(body.admin_pwd)) refuse('激活码不正确，请重新获取')
    w.put('Device', device.id, { activation: '', activated: true })
  },
  /** A password for a lock that is offline, which checks it by its clock. It isn't stored here. */
  onlinePwd(body, w) {
    if (!simulatesDevices(w)) refuse(platformFault)
    writeDoorRecord(w, deviceOf(w, body), w.member!.name, '获取离线密码')
    return { data: { pwd: String(randomInt(10_000_000, 100_000_000)) } }
  },
  hornGetDevinfo(body, w) {
    // The defaults replace undefined settings, as on a horn that was not configured yet.
    const { id, rssi, volume = 3, speed = 3, tone = 3 } = reachableDevice(w, body)
    const number = id.slice(-8)
    const ids = { iccid: `898604${number}`, imei: `8642${number}`, project: 'marbeck-horn', version: 'V2.1.6' }
    return { data: { info: { ...ids, rssi, volume, speed, tone } } }
  },
  hornRestart: command('云喇叭正在重启'),
  hornWifiConfig: command('已进入配网模式'),
  hornSeting: command('配置成功', ({ launch_tts, volume, speed, tone }) => ({ launch_tts, volume, speed, tone })),
  playvoice: command('语音已播放'),
  getDevice(body, w) {
    // These defaults are answered until editDevice has stored an info object, which then replaces
    // them as a whole.
    const { sn, info = { similarity_threshold: 85, volume: 60, title: '欢迎光临' } } = reachableDevice(w, body)
    return { info, device_sn: sn }
  },
  editDevice: command('保存成功', ({ device_sn: _, ...info }) => ({ info })),
  setDeviceQr: command('设置成功', ({ qrcode_data = '' }) => ({ qrcode_data })),
  /** Resets a terminal: deletes its faces and settings. */
  deviceLogOut(body, w) {
    const device = reachableDevice(w, body)
    for (const { id } of w.by('Face', 'fkDeviceId', device.id)) w.remove('Face', id)
    w.put('Device', device.id, { info: undefined, qrcode_data: undefined })
  },
  queryAmm(body, w) {
    const { status, battery, switchState, typeId } = deviceOf(w, body)
    if (!simulatesDevices(w)) return { data: {} }
    // A reading needs all three conditions. If one fails, voltage, current and power are all 0.
    const on = status === 1 && switchState === 1 && typeId === 1
    const measured = on ? { voltage: 221.4, currents: 3.2, power: 708.5 } : { voltage: 0, currents: 0, power: 0 }
    return { data: { factory: '恒测仪表', battery, networkState: status, switchState, ...measured } }
  },
  ammeterSwitch(body, w) {
    // Any value but the exact text "ON" switches off.
    const switchState = body.aswitch === 'ON' ? 1 : 0
    // The command is built per request, since its message depends on the device and the new state,
    // which is the index into the names.
    return command(switchStateNames(deviceOf(w, body))[switchState], () => ({ switchState }))(body, w)
  },
})
