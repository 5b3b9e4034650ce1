import { appApi } from '../../../src/api/appApi'
import { leaseApi } from '../../../src/api/leaseApi'
import { newfunctionApi } from '../../../src/api/newfunctionApi'
import { roomState } from '../../../src/records/room'
import { onPage, show } from '../../kernel/kind'
import { Reply, serve, serveTo } from '../../kernel/serve'
import { refuse } from '../../kernel/world'
import { devicesIn, endAccess, freeDevice } from '../../model/doors'
import { logOf, writeLog } from '../../model/log'
import { letsRooms } from '../../model/people'
import { setRoomStatus, shortName, takersOf } from '../../model/rooms'
import { contractOf } from './parties'
import { roomInUse } from './rooms'

const { vacant, let: rented, reserved, sublet, ending } = roomState

serveTo(letsRooms, leaseApi, {
  /** Nobody takes the room over, or the tenant stays after all. */
  editAgreementStatus({ houseId }, w) {
    const { agreementStatus } = roomInUse(w, houseId)
    if (![sublet, ending].includes(agreementStatus)) refuse('只有转租或不续租的房源可以设为出租')
    setRoomStatus(w, houseId, rented, '设为出租')
  },
  setAgreementStatusRentHousing({ reqId }, w) {
    if (roomInUse(w, reqId).agreementStatus !== rented) refuse('房源未出租，不能退租')
    for (const device of devicesIn(w, reqId)) endAccess(w, device)
    setRoomStatus(w, reqId, vacant, '设为退租')
  },
})

serveTo(letsRooms, newfunctionApi, {
  delectHouse({ reqId }, w) {
    const room = roomInUse(w, reqId)
    if (contractOf(w, room)) refuse('房源已签约，不能删除')
    if (room.agreementStatus === reserved) refuse('房源已被预定，不能删除')
    const [taker] = takersOf(w, room)
    if (taker) refuse(`出租房源${shortName(w, taker.room)}使用了该房源，不能删除`)
    for (const device of devicesIn(w, room.id)) freeDevice(w, device)
    writeLog(w, 'room', '删除房源', room.id)
    w.put('RentHousing', room.id, { status: 0, removedOn: w.today })
  },
})

serve(appApi, {
  /** What people outside the team may read of a room. */
  createNote({ reqId }, w) {
    const room = show('RentHousing', roomInUse(w, reqId), w)
    const lines = [
      [room.houseName, ''],
      ['位置', room.address],
      ['类型', room.fkDictName],
      ['面积', room.houseSize && `${room.houseSize}㎡`],
      ['参考租金', room.refPrice && `${room.refPrice}元/月`],
      ['朝向', room.orientation],
      ['装修', room.decorationDesc],
      ['付款方式', room.payType],
      ['特色', room.feature],
    ]
    const text = lines.flatMap(([name, value]) => (value === '' ? name : value ? `${name}：${value}` : [])).join('\n')
    const path = w.files.saveDocument(room.houseName, { '.txt': new TextEncoder().encode(text) })
    return `/files/${path}.txt`
  },

  getRentHousingRenovationLog(query, w) {
    const entries = logOf(w, 'room', query.homeId)
    const records = onPage(entries, query).map(({ notes: logContent, ...entry }) => ({ ...entry, logContent }))
    return new Reply({ code: 200, msg: '操作成功', records, total: entries.length })
  },
})
