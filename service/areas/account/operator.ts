import { version } from '../../../package.json'
import { appApi } from '../../../src/api/appApi'
import { enterpriseApi } from '../../../src/api/enterpriseApi'
import { mobileApi } from '../../../src/api/mobileApi'
import type { AppVersion } from '../../../src/records/operator'
import { page } from '../../kernel/kind'
import { serve, serveOpen, serveTo } from '../../kernel/serve'
import { refuse } from '../../kernel/world'
import { feedbackHeader, tellOperators } from '../../model/messages'
import { asOperator, isOperator, teamOf } from '../../model/people'

serveOpen(appApi, {
  /** The app that comes with this service is the newest. It is loaded from its address, so there is no package. */
  versionApp: (): AppVersion => ({ versionNo: version, remark: '新版本已发布，请更新后使用', url: '' }),
})

serve(appApi, {
  videoHelp: (query, w) => page(w.root.by('HelpVideo', 'type', query.type), query),
})

serve(enterpriseApi, {
  rightOpt: (_, w) => ({ retId: isOperator(w) ? '1' : '0' }),
})

serve(mobileApi, {
  systemInfoDetail: (_, w) => w.root.all('SystemInfo')[0],
  addFeedback({ feedbackContent, feedbackImg }, w) {
    if (!feedbackContent) refuse('请输入留言内容')
    w.root.add('Feedback', { feedbackContent, feedbackImg, fkUserId: w.user.id })
    const message = `${feedbackContent}（${[w.member?.name ?? w.user.name, w.user.phone, teamOf(w)?.fullName].filter(Boolean).join('，')}）`
    const pictures = new URLSearchParams({ str: JSON.stringify(feedbackImg), optState: '3', title: feedbackHeader })
    const sourceUrl = feedbackImg && `/pagesB/rentHouse/addImage?${pictures}`
    tellOperators(w.root, { header: feedbackHeader, message, sourceUrl })
  },
  /** No messaging platform is connected, so there are no templates. */
  listTempleteMsg: () => [],
})
serveTo(asOperator, mobileApi, {
  /** Changes only the sent fields, since a form that couldn't load would clear the others. */
  systemInfoEdit(info, w) {
    const old = w.root.all('SystemInfo')[0]
    if (old) w.root.put('SystemInfo', old.id, info)
    else w.root.add('SystemInfo', info)
  },
})
