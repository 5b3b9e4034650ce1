import { appApi } from '@/api/appApi'
import type { Answer } from '@/api/endpoints'
import { leaseApi } from '@/api/leaseApi'
import { useLoad } from '@/blocks/useLoad'
import type { RentHousing } from '@/records/room'
import { loading, toastSuccess } from '@/shell/feedback'
import { usePage } from '@/shell/page'
import { succeeded } from '@/utils/succeeded'

/**
 * The room that a page was opened for, of which every change is saved at once. The page shows what is stored; so do as many
 * pages below it as are given.
 */
export function useSavedRoom(pages: number) {
  const { query, below, offer, on } = usePage()
  const room = useLoad<RentHousing>(() => leaseApi.detailHouse({ reqId: query.id }), {} as RentHousing)
  const load = async () => query.id && room.reload()
  offer({ initData: load })
  on('pullDown', load)
  void load()

  async function send(change: () => Promise<Answer>) {
    if (await succeeded(loading('修改中', change()))) {
      toastSuccess('修改成功')
      void load()
      setTimeout(() => Array.from({ length: pages }, (_, above) => below('initData', undefined, above + 1)), 800)
    } else {
      room.data.value = { ...room.data.value } // fields that show the choice go back to what is stored
    }
  }

  let last: Promise<void> = Promise.resolve()
  /** One after the other: pictures that arrive together must not overtake each other. */
  function keep(change: () => Promise<Answer>) {
    const turn = last.then(() => send(change))
    last = turn.catch(() => undefined)
    return turn
  }
  return {
    room,
    keep,
    save: (fields: Partial<RentHousing>) => keep(() => appApi.updateRentHousing({ ...fields, id: query.id })),
  }
}
