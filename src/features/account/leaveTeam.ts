import { mobileApi } from '@/api/mobileApi'
import { ask } from '@/shell/dialog'
import { loading, toastSuccess } from '@/shell/feedback'
import { succeeded } from '@/utils/succeeded'
import { changeTeam } from './session'

interface Leaving {
  /** the team on the screen; a user who has already left it now works in another one, and must not leave that */
  id?: string
  ask: string
  toast: string
  /** The one-time code of the founder, whose leaving dissolves the team. */
  smdCode?: string
}

/**
 * Leaves the current team, and returns whether the user is out. The service may ask a question first; until it is
 * answered, the user stays a member.
 */
export async function leaveTeam({ id, ask: question, toast, smdCode }: Leaving): Promise<boolean> {
  if (!(await ask(question))) return false
  const reply = await send(smdCode === undefined ? { id } : { id, smdCode })
  if (reply === undefined) return false
  const asked = Boolean(reply) && reply !== '-1'
  if (asked && (!(await ask(reply)) || (await send({ id, confirmRemove: reply })) === undefined)) return false
  toastSuccess(asked ? '解绑成功' : toast)
  await changeTeam()
  return true
}

/** Sends the request. Returns the service's question or result, or undefined after a refusal. */
async function send(body: object) {
  const answer = await succeeded(loading('操作中', mobileApi.contactCancel<{ retId?: string | number }>(body)))
  return answer && String(answer.data?.retId ?? '')
}
