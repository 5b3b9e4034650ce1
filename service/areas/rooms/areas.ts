/*
 * Reports the floor area of rooms for letting, month by month for a year and as it stands now for
 * each company. Both answers add up areas with `totalArea` and differ in how they choose the
 * rooms.
 */
import { mobileApi } from '../../../src/api/mobileApi'
import { roomTypes } from '../../../src/records/room'
import { monthEnd } from '../../../src/records/term'
import { groupBy } from '../../../src/utils/groupBy'
import { serve } from '../../kernel/serve'
import { monthsOfYear } from '../../model/period'
import { roomsOn, selectRooms, totalArea } from '../../model/rooms'

serve(mobileApi, {
  /** The area for letting in each month of a year, up to now. */
  getStaticHouseSize({ staticYear, fkCompanyId }, w) {
    // Months are text like 2026-12, so comparing them as text puts them in order of time. A year
    // still to come gives an empty list.
    const months = monthsOfYear(staticYear).filter((month) => month <= w.today.slice(0, 7))
    // Counts the rooms that existed at the month's end, so deleting a room later leaves earlier
    // months as they were.
    const houseSize = (month: string) => totalArea(roomsOn(w, monthEnd(month), { fkCompanyId }))
    return { dataList: months.map((yearMonth) => ({ yearMonth, houseSize: houseSize(yearMonth) })) }
  },
  getStaticHouseSizeCompany(_, w) {
    const rooms = selectRooms(w, { type: roomTypes.forLetting })
    return {
      staticHouseSize: totalArea(rooms),
      dataList: groupBy(rooms, ({ fkCompanyId }) => fkCompanyId).map((some) => ({
        staticCompanyName: w.get('RentCompany', some[0]!.fkCompanyId)?.name,
        houseSize: totalArea(some),
      })),
    }
  },
})
