import { appApi } from '@/api/appApi'
import type { Answer } from '@/api/endpoints'
import { leaseApi } from '@/api/leaseApi'
import { useLoad } from '@/blocks/useLoad'
import type { RentHousing } from '@/records/room'
import { loading, toastSuccess } from '@/shell/feedback'
import { usePage } from '@/shell/page'
import { succeeded } from '@/utils/succeeded'

/**
 * The room for which the page was opened. Every change is saved at once, then shown here and on as many pages below as
 * given.
 */
export function useSavedRoom(pages: number) {
  const { query, below, offer, on } = usePage()
  const room = useLoad<RentHousing>(() => leaseApi.detailHouse({ reqId: query.id }), {} as RentHousing)
  const load = async () => query.id && room.reload()
  offer({ initData: load })
  on('pullDown', load)
  void load()

  async function send(change: () => Promise<Answer>) {
    // the next change waits for the reload, since it may send the room's revision
    if (await succeeded(loading('修改中', change()), load)) {
      toastSuccess('修改成功')
      setTimeout(() => Array.from({ length: pages }, (_, above) => below('initData', undefined, above + 1)), 800)
      await load()
    } else {
      room.data.value = { ...room.data.value } // resets fields that already show the refused choice
    }
  }

  let last: Promise<void> = Promise.resolve()
  /** Saves one change after the other, as uploaded pictures may arrive together. */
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
