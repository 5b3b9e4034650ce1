import { mobileApi } from '../../../src/api/mobileApi'
import { roomKinds } from '../../../src/records/room'
import { groupBy } from '../../../src/utils/groupBy'
import { given, inUse } from '../../kernel/kind'
import { serve } from '../../kernel/serve'
import type { Doc } from '../../kernel/store'
import { monthsOf } from '../../model/period'
import { areaOf, selectRooms } from '../../model/rooms'

/** Rooms that were given up since still count for the months before. */
const existed = ({ createTime, removedOn, ...room }: Doc, month: string) =>
  createTime.slice(0, 7) <= month && (inUse(room) || String(removedOn).slice(0, 7) > month)

serve(mobileApi, {
  /** How much there was to let in each month of a year, up to now. */
  getStaticHouseSize({ staticYear, fkCompanyId }, w) {
    const rooms = w
      .by('RentHousing', 'type', roomKinds.forLetting)
      .filter((room) => !given(fkCompanyId) || room.fkCompanyId === String(fkCompanyId))
    return {
      dataList: monthsOf(staticYear)
        .filter((month) => month <= w.today.slice(0, 7))
        .map((yearMonth) => ({ yearMonth, houseSize: areaOf(rooms.filter((room) => existed(room, yearMonth))) })),
    }
  },
  getStaticHouseSizeCompany(_, w) {
    const rooms = selectRooms(w, { type: roomKinds.forLetting })
    return {
      staticHouseSize: areaOf(rooms),
      dataList: groupBy(rooms, ({ fkCompanyId }) => fkCompanyId).map((some) => ({
        staticCompanyName: w.get('RentCompany', some[0]!.fkCompanyId)?.name,
        houseSize: areaOf(some),
      })),
    }
  },
})
