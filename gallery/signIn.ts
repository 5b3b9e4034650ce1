import { loginApi } from '@/api/loginApi'
import { stored } from '@/platform/storage'

/** Pickers and rows that load something need a login: the sample team's administrator. */
export async function signIn() {
  if (stored.mobileInfo?.token) return
  const answer = await loginApi.appLogin({ phone: '13800138000', passWord: 'marbeck123' }).catch(() => undefined)
  if (answer) stored.mobileInfo = answer.data
}
