import { mobileApi } from '@/api/mobileApi'
import { ask } from '@/shell/dialog'
import { loading, toastSuccess } from '@/shell/feedback'
import { succeeded } from '@/utils/succeeded'
import { changeTeam } from './session'

interface Leaving {
  /** the team that the user sees: one who has left it already works in another, and stays there */
  id?: string
  ask: string
  toast: string
  /** Whoever made the team proves it with a one-time code: the team is dissolved. */
  smdCode?: string
}

/**
 * Leaves the current team and tells whether the user is out. The service may have a question of its own first; until it
 * is answered the user still is a member.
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

/** What the service says about it; undefined when it refused. */
async function send(body: object) {
  const answer = await succeeded(loading('操作中', mobileApi.contactCancel<{ retId?: string | number }>(body)))
  return answer && String(answer.data?.retId ?? '')
}
