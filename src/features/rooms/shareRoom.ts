import { appApi } from '@/api/appApi'
import { share } from '@/platform/share'
import type { RentHousing } from '@/records/room'
import { withLoading, toast } from '@/shell/feedback'
import { config } from '@/utils/config'
import { successfulAnswer } from '@/utils/successfulAnswer'

/** Shares a link to a room's public page with people outside the team. */
export async function shareRoom({ id, fkBuildingName, address }: RentHousing) {
  const answer = await successfulAnswer(withLoading('加载中', appApi.createNote<string>({ reqId: id })))
  if (!answer) return
  const link = config.api_url + answer.data
  if (await share(`楼盘：${fkBuildingName ?? ''}`, link, `位置：${address ?? ''}`)) toast('链接已复制')
}
