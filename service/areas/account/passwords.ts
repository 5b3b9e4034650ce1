import { loginApi } from '../../../src/api/loginApi'
import { serve, serveOpen } from '../../kernel/serve'
import { sendCode, useCode } from '../../kernel/codes'
import { hashPassword, tryPassword, userOf } from '../../kernel/passwords'
import { signOut } from '../../kernel/session'
import type { Doc } from '../../kernel/store'
import { refuse, type Records } from '../../kernel/world'

function checkNew(password: unknown, again = password) {
  if (!password) refuse('请输入密码')
  if (String(password).length < 6) refuse('密码至少需要6位')
  if (password !== again) refuse('两次密码输入不一致')
}

/** Whoever was signed in with the old password has to sign in anew. */
function setPassword(root: Records, user: Doc, password: unknown) {
  root.put('User', user.id, { password: hashPassword(String(password)), pwdInit: 1 })
  signOut(root, user.id)
}

serveOpen(loginApi, {
  /** Both forms ask here; only the registration sends a `type`. Whether the number has an account stays untold. */
  getCode({ phone, type }, root, from = '') {
    sendCode(root, String(phone ?? ''), type ? 'register' : 'forget', from)
  },
  appRegister({ phone, passWord, code, name }, root, from = '') {
    useCode(root, String(phone), 'register', code, from)
    checkNew(passWord)
    const known = userOf(root, phone)
    if (known?.password || known?.trial) refuse('该手机号已注册，请直接登录')
    const account = {
      name: name || known?.name || `用户${String(phone).slice(-4)}`,
      password: hashPassword(String(passWord)),
      pwdInit: 1,
    }
    // a team may have entered them before they came
    if (known) root.put('User', known.id, account)
    else root.add('User', { phone, ...account })
  },
  resetPwd({ phone, passWord, confirmPwd, code }, root, from = '') {
    checkNew(passWord, confirmPwd)
    useCode(root, String(phone), 'forget', code, from)
    const user = userOf(root, phone) ?? refuse('该手机号尚未注册，请返回登录页注册账号')
    setPassword(root, user, passWord)
  },
  empAuthLogin: () => refuse('暂不支持授权登录，请使用账号密码登录'),
})

serve(loginApi, {
  editPwd({ oldPassword, newPassword, rePassword }, w, from) {
    checkNew(newPassword, rePassword) // first: looking at the old one takes long
    if (!tryPassword(w.root, w.user, oldPassword, from)) refuse('旧密码不正确')
    setPassword(w.root, w.user, newPassword)
  },
})
