import dayjs from 'dayjs'
import { leaseApi } from '../../../src/api/leaseApi'
import { decorations, roomKinds, roomSources, roomState, roomStates, type RoomShare } from '../../../src/records/room'
import { inUse, kind, page, show } from '../../kernel/kind'
import { serve } from '../../kernel/serve'
import type { Doc } from '../../kernel/store'
import type { World } from '../../kernel/world'
import { devicesIn, leftIn, staysOpen } from '../../model/doors'
import { seesDeals } from '../../model/people'
import { emptySince, held, isBookedAhead, roomInUse, roomName, selectRooms, shortName } from '../../model/rooms'
import { contractOf, parties } from './parties'

const named = (choices: readonly { id: string; name: string }[], id: unknown) =>
  choices.find((choice) => choice.id === String(id ?? ''))?.name ?? ''

/** An owner's room is let as long as the team rents it. */
const statusOf = (room: Doc, w: World): number =>
  room.type === roomKinds.owned ? Number(held(w, 'RentContract', room.id)) : room.agreementStatus

kind('RentHousing', {
  view: (room, w) => ({
    agreementStatus: statusOf(room, w),
    houseName: roomName(w, room),
    simpleName: shortName(w, room),
    statusDesc: inUse(room) ? '正常' : '已删除',
    agreementStatusDesc: roomStates[statusOf(room, w)]?.word,
    dayByCacancy:
      room.agreementStatus === roomState.vacant && room.vacantSince
        ? dayjs(w.today).diff(emptySince(w, room), 'day')
        : 0,
    sourceDesc: named(roomSources, room.source),
    decorationDesc: named(decorations, room.decoration),
    tenantOwnerName: w.get('RentOwner', room.tenantOwnerId)?.name ?? '',
    firstImg: String(room.topImg ?? '').split(',')[0],
    ...(room.sizesFormList && {
      sourceModelList: (room.sizesFormList as RoomShare[]).map(({ ownerHousingId, tenantSize }) => ({
        id: ownerHousingId,
        name: w.get('RentHousing', ownerHousingId)?.houseNo,
        size: tenantSize,
      })),
    }),
  }),
})

serve(leaseApi, {
  listOptionHouseList: (query, w) => page(selectRooms(w, query), query, (room) => show('RentHousing', room, w)),
  getOptionListRentHousingByDevice: (query, w) =>
    page(
      selectRooms(w, query).filter(({ id }) => w.by('Device', 'fkHousingId', id).length),
      query,
      (room) => show('RentHousing', room, w),
    ),
  detailHouse({ reqId }, w) {
    const room = roomInUse(w, reqId)
    const contract = contractOf(w, room)
    const doorsLeft = contract
      ? leftIn(w, room.id, contract)
      : devicesIn(w, room.id)
          .map((device) => staysOpen(w, device))
          .join('')
    return {
      ...show('RentHousing', room, w),
      ...(seesDeals(w) && parties(w, room)),
      doorsLeft,
      isBookedAhead: isBookedAhead(w, room.id),
    }
  },
})
