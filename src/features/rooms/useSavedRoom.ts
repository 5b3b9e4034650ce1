import { inject, nextTick } from 'vue'
import { appApi } from '@/api/appApi'
import type { Answer } from '@/api/endpoints'
import { leaseApi } from '@/api/leaseApi'
import { useLoad } from '@/blocks/useLoad'
import type { RentHousing } from '@/records/room'
import { ask } from '@/shell/dialog'
import { withLoading, toastSuccess } from '@/shell/feedback'
import { pageKey, usePage } from '@/shell/page'
import { callOn, topPage, type OpenPage } from '@/shell/stack'
import { lostAnswerCount } from '@/utils/request'
import { submitOnce, renewForm } from '@/utils/submissions'
import { successfulAnswer } from '@/utils/successfulAnswer'

const question = { content: '连接中断，刚才的修改可能没有保存。', cancelText: '放弃', confirmText: '重试' }

/**
 * The room for which the page was opened. Every change is saved at once, then shown here and on as many pages below as
 * given.
 */
export function useSavedRoom(pages: number) {
  const { query, below, offer, on } = usePage()
  const own = inject(pageKey)!
  /** the changes that wait for their turn; until then, the page for the pictures shows them already */
  let waiting = 0
  /** Corrects the page for the pictures, if it was opened from here. */
  const tellPictures = () =>
    !waiting && topPage.value?.below === own && callOn(topPage.value, 'storedPictures', room.data.value.topImg ?? '')
  const room = useLoad<RentHousing>(
    () => leaseApi.detailHouse({ reqId: query.id }),
    {} as RentHousing,
    () => void nextTick(tellPictures), // the page may repeat its last change, which only a shown room takes
  )
  const load = async () => query.id && room.reload()
  offer({ initData: load })
  on('pullDown', load)
  void load()

  /** `fields` are those that the change stores, `page` is the one on which it was made. */
  async function send(change: () => Promise<Answer>, fields: Partial<RentHousing>, page: OpenPage): Promise<void> {
    const before = lostAnswerCount
    // the next change waits for the reload, since it may send the room's revision
    const answer = await successfulAnswer(withLoading('修改中', submitOnce(change, page)), load)
    const unanswered = !answer && lostAnswerCount !== before
    if (unanswered && (await ask(question))) return send(change, fields, page)
    renewForm(page)
    if (answer) {
      toastSuccess('修改成功')
      setTimeout(() => Array.from({ length: pages }, (_, above) => below('initData', undefined, above + 1)), 800)
      return void (await load())
    }
    const { data } = room
    const { videoUrl, propertyImg } = { ...data.value, ...fields }
    const stored = data.value
    data.value = { ...stored, videoUrl, propertyImg } // rows of files show these already, and only notice a change
    await nextTick()
    data.value = { ...stored } // resets fields that already show the refused choice
    tellPictures()
    if (unanswered) await withLoading('加载中', load()) // the change may have arrived
  }

  let last: Promise<void> = Promise.resolve()
  /** Saves one change after the other, as uploaded pictures may arrive together. */
  function keep(change: () => Promise<Answer>, fields: Partial<RentHousing> = {}) {
    const page = topPage.value! // another form may be open by the time of its turn
    waiting++
    const turn = last.then(() => {
      waiting--
      return send(change, fields, page)
    })
    last = turn.catch(() => undefined)
    return turn
  }
  return {
    room,
    keep,
    save: (fields: Partial<RentHousing>) => keep(() => appApi.updateRentHousing({ ...fields, id: query.id }), fields),
  }
}
