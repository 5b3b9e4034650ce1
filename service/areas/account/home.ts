import { leaseApi } from '../../../src/api/leaseApi'
import { mobileApi } from '../../../src/api/mobileApi'
import { newfunctionApi } from '../../../src/api/newfunctionApi'
import type { RoomFigures } from '../../../src/records/home'
import { page } from '../../kernel/kind'
import { serve } from '../../kernel/serve'
import { functionsOf } from '../../model/people'
import { area, roomsBehind } from '../../model/roomFigures'

serve(newfunctionApi, {
  getRentHousingStatic(_, w): RoomFigures {
    const [one, two, three, four] = [30, 10, 20, 40].map((staticType) => roomsBehind(w, staticType))
    const link = (title: string, staticType: number) =>
      `/pagesB/pannel/house/index?title=${title}&staticType=${staticType}`
    return {
      oneNumVal: one!.length,
      oneSizeVal: size(one!),
      oneNumUrl: link('总房源', 30),
      twoNumVal: two!.length,
      twoSizeVal: size(two!),
      twoNumUrl: link('可租房源', 10),
      threeNumVal: three!.length,
      threeSizeVal: size(three!),
      threeNumUrl: link('预定房源', 20),
      fourNumVal: four!.length,
      fourSizeVal: size(four!),
      fourNumUrl: link('已租房源', 40),
    }
  },
})

const size = (rooms: Parameters<typeof area>[0]) =>
  area(rooms)
    .toFixed(2)
    .replace(/\B(?=(\d{3})+\.)/g, ',')

serve(leaseApi, {
  getRentHousingAgreementRate(_, w) {
    const all = roomsBehind(w, 30)
    const vacant = area(all.filter((room) => Number(room.agreementStatus ?? 0) === 0))
    const total = area(all)
    return [{ usingRate: total.eq(0) ? '0%' : `${total.minus(vacant).div(total).times(100).round(1)}%` }]
  },
})

serve(mobileApi, {
  /** Those that the user chose for the home page, in the user's order, as far as the current team lets them in. */
  listUsuallyFunction(query, w) {
    const open = new Map(functionsOf(w).map((entry) => [entry.id, entry]))
    return page(
      ((w.user.functionIds as string[]) ?? []).flatMap((id) => open.get(id) ?? []),
      query,
    )
  },
  addUsuallyFunction({ fkFunctionIdList }, w) {
    w.root.put('User', w.user.id, { functionIds: (fkFunctionIdList as unknown[]).map(String) })
  },
})
