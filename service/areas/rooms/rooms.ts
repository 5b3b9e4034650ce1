/*
 * Turns stored rooms into what clients see and answers room lists and room details. The view
 * declared for RentHousing adds computed names, wordings and counts, and the handlers send rooms
 * through show, so a field added to the view reaches the lists and the details alike. Lists go
 * from selectRooms through page to show. The detail adds what depends on the current contract and
 * on the user.
 */
import dayjs from 'dayjs'
import { leaseApi } from '../../../src/api/leaseApi'
import { decorationGrades, roomSources, roomStates, roomStateNames, type RoomShare } from '../../../src/records/room'
import { inUse, declareKind, page, show } from '../../kernel/kind'
import { serve } from '../../kernel/serve'
import type { Doc } from '../../kernel/store'
import type { World } from '../../kernel/world'
import { devicesIn, leaseEndWarningIn, remainingAccessWarning } from '../../model/doors'
import { seesDeals } from '../../model/people'
import {
  emptySince,
  existingRoom,
  hasContract,
  isBookedAhead,
  roomName,
  selectRooms,
  shortName,
} from '../../model/rooms'
import { currentContract, isOwned, roomParties } from './parties'

/**
 * Compares ids as text, so a stored number 2 finds the choice with id '2'. A missing id or one
 * without a choice gives an empty text.
 */
const choiceName = (choices: readonly { id: string; name: string }[], id: unknown) =>
  choices.find((choice) => choice.id === String(id ?? ''))?.name ?? ''

/** An owner's room is let as long as the team rents it. */
const shownStatus = (room: Doc, w: World): number =>
  isOwned(room) ? Number(hasContract(w, 'RentContract', room.id)) : room.agreementStatus

declareKind('RentHousing', {
  // An owner's room shows 1 or 0, from whether it has a rent contract, whereas dayByCacancy tests
  // the stored status. It is 0 unless that status is vacant and vacantSince is set. A topImg of
  // 'a.svg,b.svg' gives 'a.svg' as firstImg. sourceModelList is left out altogether for rooms
  // without sizesFormList.
  view: (room, w) => ({
    agreementStatus: shownStatus(room, w),
    houseName: roomName(w, room),
    simpleName: shortName(w, room),
    statusDesc: inUse(room) ? '正常' : '已删除',
    agreementStatusDesc: roomStateNames[shownStatus(room, w)]?.word,
    dayByCacancy:
      room.agreementStatus === roomStates.vacant && room.vacantSince
        ? dayjs(w.today).diff(emptySince(w, room), 'day')
        : 0,
    sourceDesc: choiceName(roomSources, room.source),
    decorationDesc: choiceName(decorationGrades, room.decoration),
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
  // Rooms without devices are dropped before page, so that they take no places on it.
  getOptionListRentHousingByDevice: (query, w) =>
    page(
      selectRooms(w, query).filter(({ id }) => w.by('Device', 'fkHousingId', id).length),
      query,
      (room) => show('RentHousing', room, w),
    ),
  detailHouse({ reqId }, w) {
    const room = existingRoom(w, reqId)
    const contract = currentContract(w, room)
    // A current contract decides the warning alone. Without one, the texts of the room's devices
    // are joined with no separator, and a room without devices gets an empty text.
    const doorsLeft = contract
      ? leaseEndWarningIn(w, room.id, contract)
      : devicesIn(w, room.id)
          .map((device) => remainingAccessWarning(w, device))
          .join('')
    return {
      ...show('RentHousing', room, w),
      ...(seesDeals(w) && roomParties(w, room)),
      doorsLeft,
      isBookedAhead: isBookedAhead(w, room.id),
    }
  },
})
