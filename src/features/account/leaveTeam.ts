import { mobileApi } from '@/api/mobileApi'
import { ask } from '@/shell/dialog'
import { withLoading, toastSuccess } from '@/shell/feedback'
import { lostAnswerCount } from '@/utils/request'
import { successfulAnswer } from '@/utils/successfulAnswer'
import { changeTeam, showUnfinishedSubmission } from './session'

interface Leaving {
  /** the team on the screen; a user who has already left it now works in another one, and must not leave that */
  id?: string
  ask: string
  toast: string
  /** The one-time code of the founder, whose leaving dissolves the team. */
  smdCode?: string
}

/**
 * Leaves the current team, and returns whether the user is out, or may be, since an answer was lost. The service may
 * ask a question first; until it is answered, the user stays a member.
 */
export async function leaveTeam({ id, ask: question, toast, smdCode }: Leaving): Promise<boolean> {
  if (showUnfinishedSubmission() || !(await ask(question))) return false
  const before = lostAnswerCount
  const isRefused = (reply?: string) => reply === undefined && lostAnswerCount === before
  const reply = await send(smdCode === undefined ? { id } : { id, smdCode })
  if (isRefused(reply)) return false
  const asked = reply && reply !== '-1'
  if (asked && (!(await ask(reply)) || isRefused(await send({ id, confirmRemove: reply })))) return false
  const isSure = lostAnswerCount === before
  if (isSure) toastSuccess(asked ? '解绑成功' : toast)
  const met = changeTeam()
  if (isSure) await met // without a connection it would take long
  return true
}

/** Sends the request. Returns the service's question or result, or undefined after a refusal. */
async function send(body: object) {
  const answer = await successfulAnswer(
    withLoading('操作中', mobileApi.contactCancel<{ retId?: string | number }>(body)),
  )
  return answer && String(answer.data?.retId ?? '')
}
