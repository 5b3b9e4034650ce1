import { appApi } from '../../../src/api/appApi'
import { deviceApi } from '../../../src/api/deviceApi'
import { accessTypeNames, accessTypes, deviceTypeNames, deviceTypes } from '../../../src/records/device'
import { given, kind, page, searchText, show } from '../../kernel/kind'
import { serve, serveTo } from '../../kernel/serve'
import type { Doc } from '../../kernel/store'
import { refuse, type World } from '../../kernel/world'
import { staysOpen } from '../../model/doors'
import { writeLog } from '../../model/log'
import { roomName } from '../../model/rooms'
import { asKeeper, deviceOf } from './platform'

const { access, electricity } = deviceTypes
type Body = Record<string, any>

export const isAccess = ({ typeId }: Doc) => typeId === access

kind('Device', {
  view: (device, w) => {
    const room = w.get('RentHousing', device.fkHousingId)
    return {
      deviceName: device.name,
      deviceId: device.sn,
      networkState: device.status,
      fkHouseName: room && roomName(w, room),
      typeName: isAccess(device) ? accessTypeNames[device.type] : deviceTypeNames[device.typeId],
      ...(isAccess(device)
        ? { source: device.type === accessTypes.face ? 3 : 1 }
        : { device: device.sn, isEnable: device.status }),
      staysOpen: staysOpen(w, device),
      activation: undefined,
    }
  },
})

export const shown = (w: World) => (device: Doc) => show('Device', device, w)

/** The devices that a query asks for, the newest first, each with the names that it has on the pages. */
export function selectDevices(w: World, { status, companyId, buildId, houseId, ...query }: Body): Doc[] {
  const text = searchText(query)
  const wanted = (device: Doc) =>
    (!given(status) || device.status === Number(status)) &&
    (!given(buildId) || device.fkBuildingId === String(buildId)) &&
    (!given(houseId) || device.fkHousingId === String(houseId)) &&
    (!given(companyId) || w.get('RentHousing', device.fkHousingId)?.fkCompanyId === String(companyId))
  return w
    .all('Device')
    .filter(wanted)
    .map(shown(w))
    .filter(({ name, sn, fkHouseName }) => [name, sn, fkHouseName].join('\n').includes(text))
    .toReversed()
}

/** What a form may say of a device. Meters have words of their own for the same. */
function fieldsOf({ sn, name, money = '', type, device, deviceName }: Body, meter: boolean) {
  const serial = String((meter ? device : sn) ?? '').trim()
  if (!serial) refuse('请填写设备序列号')
  if (!(Number(money) >= 0)) refuse('设备金额不正确')
  if (!meter && !accessTypeNames[type]) refuse('请选择设备类型')
  return { sn: serial, name: (meter ? deviceName : name) || '', money, ...(!meter && { type: Number(type) }) }
}

/** A device obeys one team: whoever could register its serial once more would open the door of others. */
function claim(w: World, sn: string) {
  if (w.root.by('DeviceSerial', 'sn', sn).length) refuse('该设备序列号已登记')
  w.root.add('DeviceSerial', { sn, team: w.team })
}
const release = (w: World, { sn }: Doc) =>
  w.root.by('DeviceSerial', 'sn', sn).forEach(({ id }) => w.root.remove('DeviceSerial', id))

function register(w: World, body: Body, typeId: number, fields: object) {
  const said = fieldsOf(body, typeId !== access)
  claim(w, said.sn)
  return w.add('Device', { ...said, ...fields, typeId, status: 1, rssi: 24, fkHousingId: '', fkBuildingId: '' })
}

/** All that hangs on a device goes with it. */
const parts = ['DoorRecord', 'DoorKey', 'SharedKey', 'DoorCard', 'Fingerprint', 'LockCode', 'Face']

serve(appApi, {
  configAllList({ status: _, ...query }, w) {
    const found = selectDevices(w, query)
    const onLine = found.filter(({ status }) => status === 1).length
    return { total: found.length, onLine, notOnLine: found.length - onLine }
  },
  entranceguardList: (query, w) => page(selectDevices(w, query).filter(isAccess), query),
  allZbsdqList: (query, w) =>
    page(
      selectDevices(w, query).filter((device) => !isAccess(device)),
      query,
    ),
})
serveTo(asKeeper, appApi, {
  entranceguardRegister: (body, w) => void register(w, body, access, { nonc: 1 }),
  entranceguardModify(body, w) {
    const device = w.need('Device', body.id)
    const fields = fieldsOf(body, !isAccess(device))
    if (fields.sn !== device.sn) {
      claim(w, fields.sn)
      release(w, device)
    }
    w.put('Device', device.id, fields)
  },
  entranceguardDelete(body, w) {
    const device = deviceOf(w, body)
    if (device.fkHousingId) writeLog(w, 'room', `删除设备：${device.name}`, device.fkHousingId)
    for (const part of parts) for (const { id } of w.by(part, 'fkDeviceId', device.id)) w.remove(part, id)
    release(w, device)
    w.remove('Device', device.id)
  },
})

serve(deviceApi, {
  deviceDetail: ({ id }, w) => shown(w)(w.need('Device', id)),
})
serveTo(asKeeper, deviceApi, {
  ammeterInstall: (body, w) =>
    void register(w, body, Number(body.deviceType) || electricity, { battery: '00000000', balance: 0, switchState: 1 }),
})
