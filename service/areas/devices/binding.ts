import { appApi } from '../../../src/api/appApi'
import { workOvertimeApi } from '../../../src/api/workOvertimeApi'
import { deviceTypeNames } from '../../../src/records/device'
import { groupBy } from '../../../src/utils/groupBy'
import { isGiven } from '../../kernel/kind'
import { serve, serveTo } from '../../kernel/serve'
import type { Doc } from '../../kernel/store'
import { refuse, type World } from '../../kernel/world'
import {
  bindingFault,
  devicesIn,
  earlierAccessWarning,
  endingAccessWarning,
  findBySerial,
  freeDevice,
  remainingAccessWarning,
} from '../../model/doors'
import { writeLog } from '../../model/log'
import { tellAdmins } from '../../model/messages'
import { letsRooms } from '../../model/people'
import { existingRoom, roomName } from '../../model/rooms'
import { isAccess, selectDevices, showDevice } from './registry'

/** The devices of a room, with warnings for users who remove them from it. */
const roomDevices = (w: World, roomId: unknown) =>
  devicesIn(w, roomId).map((device): Doc => ({
    ...showDevice(w)(device),
    staysOpen: endingAccessWarning(w, device) + remainingAccessWarning(w, device),
  }))

/** All devices. Those without a room have warnings for users who bind them to this one. */
const allDevices = (w: World, keyWord: unknown, roomId: unknown) =>
  selectDevices(w, { keyWord }).map((device): Doc => {
    const isFree = isAccess(device) && !device.fkHousingId
    return isFree ? { ...device, opensAlready: earlierAccessWarning(w, { ...device, fkHousingId: roomId }) } : device
  })

/** Groups devices by type, and within it by building. */
const groupDevices = (w: World, devices: readonly Doc[]) =>
  groupBy(devices, ({ typeId }) => typeId)
    .sort(([a], [b]) => a!.typeId - b!.typeId)
    .map((itemList) => ({
      type: itemList[0]!.typeId as number,
      typeName: deviceTypeNames[itemList[0]!.typeId],
      listSize: itemList.length,
      itemList,
      itmeListBuild: groupBy(itemList, ({ fkBuildingId }) => fkBuildingId).map((dataList) => ({
        buildName: w.get('RentBuilding', dataList[0]!.fkBuildingId)?.name,
        dataList,
      })),
    }))

/**
 * Binds devices to a room. Refuses those of another room, whose door would lose its device unnoticed, and gates, since
 * all other tenants would be shut out.
 */
function bindDevices(w: World, roomId: unknown, devices: readonly (Doc | undefined)[]) {
  const room = existingRoom(w, roomId)
  for (const device of devices) {
    if (!device) refuse('设备不存在或已删除，请刷新后重试')
    if (device.fkHousingId === room.id) continue
    if (device.fkHousingId) refuse(`“${device.name || device.sn}”已关联其他房源，请先移除`)
    const fault = bindingFault(w, device, room.id)
    if (fault) refuse(fault)
    writeLog(w, 'room', `关联设备：${device.name || device.sn}`, room.id)
    w.put('Device', device.id, { fkHousingId: room.id, fkBuildingId: room.fkBuildingId })
  }
}

const devicesBySerials = (w: World, serials: unknown) =>
  String(serials || refuse('请选择设备'))
    .split(',')
    .map((sn) => findBySerial(w, 'Device', sn))

const unboundDevices = (w: World) => selectDevices(w, {}).filter(({ fkHousingId }) => !fkHousingId)

serve(workOvertimeApi, {
  getdeviceByHouseBind: ({ reqId }, w) => groupDevices(w, roomDevices(w, reqId)),
  getdeviceByHouse: ({ reqId, keyWord, mbkHousingId }, w) =>
    groupDevices(w, isGiven(reqId) ? roomDevices(w, reqId) : allDevices(w, keyWord, mbkHousingId)),
})
serveTo(letsRooms, workOvertimeApi, {
  /**
   * Replaces a room's devices of one type. If the form says which ones the room had, only changes of these are made,
   * since a colleague may have added or removed others meanwhile.
   */
  deviceBindHousing({ deviceType, mbkHousingId, deviceIds, boundIds }, w) {
    const ids = [deviceIds ?? []].flat().map(String)
    const known = boundIds && [boundIds].flat().map(String)
    const isLeft = ({ id }: Doc) => !ids.includes(id) && (!known || known.includes(id))
    for (const device of devicesIn(w, mbkHousingId))
      if (device.typeId === Number(deviceType) && isLeft(device)) freeDevice(w, device)
    bindDevices(
      w,
      mbkHousingId,
      ids.filter((id) => !known?.includes(id)).map((id) => w.get('Device', id)),
    )
  },
  deviceJCBindOtherHouse({ mbkHousingId, deviceId }, w) {
    const device = devicesIn(w, mbkHousingId).find(({ id }) => id === String(deviceId))
    freeDevice(w, device ?? refuse('设备已移除，请刷新查看'))
  },
})
serve(appApi, {
  listForNotBind: (_, w) => unboundDevices(w).filter(isAccess),
  deviceQueryNoBind: (_, w) => unboundDevices(w).filter((device) => !isAccess(device)),
})
serveTo(letsRooms, appApi, {
  addToHouse({ houseId, sn, msgSend }, w) {
    const doors = devicesBySerials(w, sn)
    bindDevices(w, houseId, doors)
    const names = doors.map((door) => door?.name).join('、')
    const message = `${names}已关联${roomName(w, w.need('RentHousing', houseId))}`
    const sourceUrl = `/pagesB/rentHouse/rentHouseDetail?id=${houseId}&optState=2`
    if (Number(msgSend) === 1) tellAdmins(w, { header: '关联设备', message, sourceUrl })
  },
  deviceBind: ({ fkHouseId, device }, w) => bindDevices(w, fkHouseId, devicesBySerials(w, device)),
})
