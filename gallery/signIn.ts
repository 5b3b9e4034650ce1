import { loginApi } from '@/api/loginApi'
import { phoneStorage } from '@/platform/storage'

/** Signs in as the sample team's administrator, since pickers and rows load data. */
export async function signIn() {
  if (phoneStorage.mobileInfo?.token) return
  const answer = await loginApi.appLogin({ phone: '13800138000', passWord: 'marbeck123' }).catch(() => undefined)
  if (answer) phoneStorage.mobileInfo = answer.data
}
