/*
 * Registers accounts, resets forgotten passwords and changes known ones. A person without a
 * session asks for a one-time code first and sends it back with the new password; a signed-in user
 * proves themselves with the old password instead. The purpose given to `sendCode`, 'register' or
 * 'forget', must match the one given to `useCode`. A reset and a change both end in `setPassword`,
 * so the user has to sign in again.
 */
import { loginApi } from '../../../src/api/loginApi'
import { checkNewPassword } from '../../../src/utils/common'
import { serve, serveOpen } from '../../kernel/serve'
import { sendCode, useCode } from '../../kernel/codes'
import { hashPassword, tryPassword, userWithPhone } from '../../kernel/passwords'
import { signOut } from '../../kernel/session'
import type { Doc } from '../../kernel/store'
import { refuse, type Records } from '../../kernel/world'
import { provePhone } from '../../model/membership'

/**
 * Refuses an empty password first, then one that breaks the rules for this phone number, then a
 * differing repetition. Registration passes no repetition, so `again` defaults to the password
 * itself and the last check passes.
 */
function checkChosenPassword(phone: unknown, password: unknown, again = password) {
  if (!password) refuse('请输入密码')
  const fault = checkNewPassword(String(password), String(phone))
  if (fault) refuse(fault)
  if (password !== again) refuse('两次密码输入不一致')
}

/** Sets a password, and ends all sessions of the user. */
function setPassword(root: Records, user: Doc, password: unknown, from: string) {
  root.put('User', user.id, { password: hashPassword(String(password)), pwdInit: 1, lastAddress: from })
  signOut(root, user.id)
}

serveOpen(loginApi, {
  /** Serves two forms; only the registration sends a `type`. Doesn't reveal whether the number has an account. */
  getCode({ phone, type }, root, from = '') {
    sendCode(root, String(phone ?? ''), type ? 'register' : 'forget', from)
  },
  appRegister({ phone, passWord, code, name }, root, from = '') {
    const used = useCode(root, String(phone), 'register', code, from)
    checkChosenPassword(phone, passWord)
    const known = userWithPhone(root, phone)
    // A user whom a team added has no password yet and may still register. A trial user can lack
    // one too, so `trial` is tested separately.
    if (known?.password || known?.trial) refuse('该手机号已注册，请直接登录；不知道密码的，请通过“忘记密码”设置新密码')
    // Without a name in the form or in the known record, 13800138001 becomes 用户8001.
    const account = {
      name: name || known?.name || `用户${String(phone).slice(-4)}`,
      password: hashPassword(String(passWord)),
      pwdInit: 1,
      lastAddress: from,
    }
    // a team may have added the user before they registered
    provePhone(root, known ? root.put('User', known.id, account) : root.add('User', { phone, ...account }), used)
  },
  resetPwd({ phone, passWord, confirmPwd, code }, root, from = '') {
    // Comes before `useCode`, so a mistyped repetition is refused before the code is looked at.
    checkChosenPassword(phone, passWord, confirmPwd)
    const used = useCode(root, String(phone), 'forget', code, from)
    const user = userWithPhone(root, phone) ?? refuse('该手机号尚未注册，请返回登录页注册账号')
    setPassword(root, user, passWord, from)
    provePhone(root, user, used)
  },
  empAuthLogin: () => refuse('暂不支持授权登录，请使用账号密码登录'),
})

serve(loginApi, {
  editPwd({ oldPassword, newPassword, rePassword }, w, from = '') {
    checkChosenPassword(w.user.phone, newPassword, rePassword) // first, since checking the old password takes long
    if (!tryPassword(w.root, w.user, oldPassword, from)) refuse('旧密码不正确')
    setPassword(w.root, w.user, newPassword, from)
  },
})
