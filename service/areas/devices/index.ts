import { appApi } from '../../../src/api/appApi'
import { workOvertimeApi } from '../../../src/api/workOvertimeApi'
import { deviceTypes } from '../../../src/records/device'
import { groupBy } from '../../../src/utils/groupBy'
import { serve } from '../../kernel/serve'
import type { Doc } from '../../kernel/store'
import { refuse, type World } from '../../kernel/world'
import { writeLog } from '../../model/log'

const { access } = deviceTypes

const inRoom = (w: World, roomId: unknown) => w.by('Device', 'fkHousingId', roomId)

/** What hangs in a room, by type. Building by building, since a device may serve more than its room. */
const groups = (w: World, roomId: unknown) =>
  groupBy(inRoom(w, roomId), ({ typeId }) => typeId)
    .sort(([a], [b]) => a!.typeId - b!.typeId)
    .map((devices) => ({
      type: devices[0]!.typeId as number,
      typeName: { 1: '电表', 2: '水表', 3: '门禁' }[devices[0]!.typeId as number],
      listSize: devices.length,
      itemList: devices,
      itmeListBuild: groupBy(devices, ({ fkBuildingId }) => fkBuildingId).map((dataList) => ({
        buildName: w.get('RentBuilding', dataList[0]!.fkBuildingId)?.name,
        dataList,
      })),
    }))

function unbind(w: World, roomId: unknown, fits: (device: Doc) => boolean) {
  const device = inRoom(w, roomId).find(fits) ?? refuse('设备已移除，请刷新后重试')
  writeLog(w, 'room', `移除设备：${device.deviceName}`, String(roomId))
  w.put('Device', device.id, { fkHousingId: '' })
}

serve(workOvertimeApi, {
  getdeviceByHouseBind: ({ reqId }, w) => groups(w, reqId),
  getdeviceByHouse: ({ reqId }, w) => groups(w, reqId),
  deviceJCBindOtherHouse: ({ mbkHousingId, deviceId }, w) =>
    unbind(w, mbkHousingId, ({ id }) => id === String(deviceId)),
})
serve(appApi, {
  listForBind: ({ houseId }, w) => inRoom(w, houseId).filter(({ typeId }) => typeId === access),
  deviceQueryByHouse: ({ fkHouseId }, w) => inRoom(w, fkHouseId).filter(({ typeId }) => typeId !== access),
  reBind: ({ houseId, sn }, w) => unbind(w, houseId, (device) => device.sn === sn),
  deviceReBind: ({ fkHouseId, device }, w) => unbind(w, fkHouseId, (one) => one.device === device),
})
