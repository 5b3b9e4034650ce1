/*
 * Lists, registers, changes, replaces and deletes a team's devices, which are either access
 * controllers or others such as meters. Lists and details take stored records through the `Device`
 * view, which adds the names that pages use. A serial number is kept twice, in the team's `Device`
 * and in a `DeviceSerial` of the root that reserves it across teams, so adding, replacing and
 * deleting have to change both. Changes are served through `asDeviceKeeper`, while lists and
 * details are not.
 */
import { appApi } from '../../../src/api/appApi'
import { deviceApi } from '../../../src/api/deviceApi'
import { accessTypeNames, accessTypes, deviceTypeNames, deviceTypes, serialOf } from '../../../src/records/device'
import { inUse, isFound, isGiven, declareKind, page, searchText, show } from '../../kernel/kind'
import { serve, serveTo } from '../../kernel/serve'
import type { Doc } from '../../kernel/store'
import { refuse, type World } from '../../kernel/world'
import { simulatesDevices, tenantDaysAt } from '../../model/access'
import {
  credentialCounts,
  credentialKinds,
  endingAccessWarning,
  findBySerial,
  remainingAccessWarning,
} from '../../model/doors'
import { writeLog } from '../../model/log'
import { deleteMessages } from '../../model/messages'
import { roomName } from '../../model/rooms'
import { asDeviceKeeper, deviceOf, keepsDevices, writeDoorRecord } from './platform'

const { access, electricity } = deviceTypes
type Body = Record<string, any>

export const isAccess = ({ typeId }: Doc) => typeId === access

declareKind('Device', {
  view: (device, w) => {
    const room = w.get('RentHousing', device.fkHousingId)
    // These fields are laid over the stored record. The last spread has to stay last, since it
    // blanks readings that no platform could have reported.
    return {
      deviceName: device.name,
      deviceId: device.sn,
      networkState: device.status,
      fkHouseName: room && roomName(w, room),
      typeName: isAccess(device) ? accessTypeNames[device.type] : deviceTypeNames[device.typeId],
      ...(isAccess(device)
        ? { source: device.type === accessTypes.face ? 3 : 1 }
        : { device: device.sn, isEnable: device.status }),
      activation: undefined,
      ...(!simulatesDevices(w) && {
        unreached: true,
        settings: undefined,
        rssi: undefined,
        battery: undefined,
        balance: undefined,
      }),
    }
  },
})

export const showDevice = (w: World) => (device: Doc) => show('Device', device, w)
/** for users who replace or remove a device */
const withWarnings = (w: World) => (device: Doc) => ({
  ...device,
  enrolled: credentialCounts(w, device),
  staysOpen: remainingAccessWarning(w, device),
})

/** in yuan; a meter with less is soon empty */
const leastBalance = 10
/**
 * A missing balance becomes NaN, which is not below the limit, so it doesn't count as low. 9.5
 * does, 10 doesn't, and neither does an access controller.
 */
const hasLowBalance = (device: Doc) => !isAccess(device) && Number(device.balance) < leastBalance

/** The devices that match a query, newest first, with the field names that pages use. */
export function selectDevices(w: World, { status, lowBalance, companyId, buildId, houseId, ...query }: Body): Doc[] {
  const text = searchText(query)
  // Tests stored records, before the view blanks `balance` for teams without simulated devices.
  const wanted = (device: Doc) =>
    (!isGiven(status) || device.status === Number(status)) &&
    (!isGiven(lowBalance) || hasLowBalance(device)) &&
    (!isGiven(buildId) || device.fkBuildingId === String(buildId)) &&
    (!isGiven(houseId) || device.fkHousingId === String(houseId)) &&
    (!isGiven(companyId) || w.get('RentHousing', device.fkHousingId)?.fkCompanyId === String(companyId))
  // The text search has to follow `showDevice`, because `fkHouseName` exists only in the view.
  return w
    .all('Device')
    .filter(wanted)
    .map(showDevice(w))
    .filter(({ name, sn, fkHouseName }) => isFound([name, sn, fkHouseName], text))
    .toReversed()
}

/** Checks the form of a device and returns its stored fields. Forms of meters have other field names. */
function deviceFields({ sn, name, money = '', type, device, deviceName }: Body, meter: boolean) {
  const serial = String((meter ? device : sn) ?? '').trim()
  if (!serial) refuse('请填写设备序列号')
  // The negated comparison also refuses text: "abc" becomes NaN, and NaN >= 0 is false. An empty
  // amount counts as 0 and passes.
  if (!(Number(money) >= 0)) refuse('设备金额不正确')
  if (!meter && !accessTypeNames[type]) refuse('请选择设备类型')
  return { sn: serial, name: (meter ? deviceName : name) || '', money, ...(!meter && { type: Number(type) }) }
}

/**
 * Registers a serial number for the team. No other team can register it, since it could then open the door: tenants may
 * still live behind that of a dissolved team.
 */
function addSerial(w: World, sn: string) {
  const known = findBySerial(w.root, 'DeviceSerial', sn)
  const owner = known && w.root.get('Enterprise', known.team)
  // Comes before the general refusal, which would otherwise hide that the team is dissolved.
  if (owner && !inUse(owner)) refuse('该设备序列号属于已解散的团队，请联系超级管理员删除该团队后再登记')
  if (known) refuse(known.team === w.team ? '该设备序列号已登记' : '该设备序列号已由其他团队登记，须由该团队先删除设备')
  w.root.add('DeviceSerial', { sn, team: w.team })
}
const releaseSerial = (w: World, { sn }: Doc) =>
  w.root.remove('DeviceSerial', findBySerial(w.root, 'DeviceSerial', sn)?.id)

/**
 * The starting state of new devices and of replacements alike; status 1 is what the lists count as
 * online.
 */
const initialState = (typeId: number) => ({
  status: 1,
  rssi: 24,
  ...(typeId === access ? { nonc: 1 } : { battery: '00000000', switchState: 1 }),
})

function addDevice(w: World, body: Body, typeId: number, fields = {}) {
  // The form is checked first, so that a refused one doesn't get as far as reserving a serial
  // number.
  const checkedFields = deviceFields(body, typeId !== access)
  addSerial(w, checkedFields.sn)
  return w.add('Device', {
    ...checkedFields,
    ...initialState(typeId),
    ...fields,
    typeId,
    fkHousingId: '',
    fkBuildingId: '',
  })
}

function deleteRecords(w: World, device: Doc, parts: readonly string[]) {
  for (const part of parts) for (const { id } of w.by(part, 'fkDeviceId', device.id)) w.remove(part, id)
}

/** those that stay when a device is replaced, such as its room and prepaid balance */
const lastingFields = /^(id|createTime|revision|typeId|fkHousingId|fkBuildingId|balance|openLog)$/

/** Replaces a device by another one in the same place, without the access data and settings of the old one. */
function replaceDevice(w: World, device: Doc, fields: { sn: string }) {
  // Reserving the new number may refuse, so it comes before the old number is released and the
  // credentials are deleted.
  addSerial(w, fields.sn)
  releaseSerial(w, device)
  deleteRecords(w, device, credentialKinds)
  writeDoorRecord(w, device, w.member!.name, `更换设备：${device.sn} → ${fields.sn}`)
  const settings = Object.keys(device).filter((key) => !lastingFields.test(key))
  const unset = Object.fromEntries(settings.map((key) => [key, undefined]))
  // Later spreads win: old fields are cleared, then the starting state is set, then the form's
  // values. A meter's `battery` is thus cleared and set anew, `settings` stays cleared, and
  // `balance` isn't touched. The id stays too, so records that refer to the device remain linked.
  w.put('Device', device.id, { ...unset, ...initialState(device.typeId), ...fields })
}

serve(appApi, {
  // A status filter would distort the counts, so it is dropped: of 5 devices with 3 online,
  // `notOnLine` is 2.
  configAllList({ status: _, ...query }, w) {
    const found = selectDevices(w, query)
    if (!simulatesDevices(w)) return { total: found.length, unreached: true }
    const onLine = found.filter(({ status }) => status === 1).length
    return {
      total: found.length,
      onLine,
      notOnLine: found.length - onLine,
      lowBalance: found.filter(hasLowBalance).length,
    }
  },
  entranceguardList: (query, w) => page(selectDevices(w, query).filter(isAccess), query, withWarnings(w)),
  allZbsdqList: (query, w) =>
    page(
      selectDevices(w, query).filter((device) => !isAccess(device)),
      query,
    ),
})
serveTo(asDeviceKeeper, appApi, {
  entranceguardRegister: (body, w) => void addDevice(w, body, access),
  entranceguardModify(body, w) {
    const device = w.need('Device', body.id)
    // The stored device decides which field names are read, whatever type the form states.
    const fields = deviceFields(body, !isAccess(device))
    // With the same serial number this is a plain edit that keeps cards and other credentials; a
    // different one means another device.
    if (serialOf(fields) === serialOf(device)) w.put('Device', device.id, fields)
    else replaceDevice(w, device, fields)
  },
  entranceguardDelete(body, w) {
    const device = deviceOf(w, body)
    if (device.fkHousingId) writeLog(w, 'room', `删除设备：${device.name}`, device.fkHousingId)
    // Messages are found through the ids of the keys, so they have to go before the keys do.
    for (const { id } of w.by('DoorKey', 'fkDeviceId', device.id)) deleteMessages(w, id)
    deleteRecords(w, device, ['DoorRecord', 'DoorKey', ...credentialKinds])
    releaseSerial(w, device)
    w.remove('Device', device.id)
  },
})

serve(deviceApi, {
  deviceDetail({ id, sn }, w) {
    // The serial number wins if a request has both.
    const device = isGiven(sn) ? deviceOf(w, { sn }) : w.need('Device', id)
    return {
      ...withWarnings(w)(showDevice(w)(device)),
      // not in lists, since it takes long with thousands of keys
      staysOpen: endingAccessWarning(w, device) + remainingAccessWarning(w, device),
      ...(keepsDevices(w) && { tenants: tenantDaysAt(w, device) }),
    }
  },
})
serveTo(asDeviceKeeper, deviceApi, {
  // A missing, zero or non-numeric type falls back to electricity. The balance starts at 0, so a
  // new meter is listed as low at once.
  ammeterInstall: (body, w) => void addDevice(w, body, Number(body.deviceType) || electricity, { balance: 0 }),
})
