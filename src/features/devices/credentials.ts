import { deviceApi } from '@/api/deviceApi'
import type { Answer } from '@/api/endpoints'
import { doorCodeFormat } from '@/records/device'

/** A code, card or fingerprint in a lock's list. Some fields differ in name by kind. */
export interface LockCredential {
  id: string
  sn: string
  startTime?: string
  endTime?: string
  endtime?: string
  fpId?: string
  fpName?: string
  pwd?: string
  cardsn?: string
}

type Send = (body: object) => Promise<Answer>

export interface CredentialKind {
  list: Send
  add: Send
  edit: Send
  remove: Send
  clear: Send
  /** the query keys for the lock and the search text */
  lock: 'device_sn' | 'sn'
  search: 'name' | 'username'
  /** the field with its text in a row, and in the form */
  stored: 'fpName' | 'pwd' | 'cardsn'
  field: 'name' | 'pwd' | 'card_id'
  form: string
  label: string
  title: string
  missing: string
  addText: string
  editTitle: string
  clearText: string
  clearAsk: string
  nothing: string
  saveText: string
  saving: string
  ask: string
  scans?: boolean
  /** the required format, if any text isn't allowed */
  code?: typeof doorCodeFormat
  /**
   * True for fingerprints: adding one starts the lock's reader at once, without a question, and an edited one needs no
   * name.
   */
  enrols?: boolean
}

export const fingers: CredentialKind = {
  list: deviceApi.fpListVtwo,
  add: deviceApi.fpaddVtwo,
  edit: deviceApi.fpeditVtwo,
  remove: deviceApi.fpdelVtwo,
  clear: deviceApi.fpclrVtwo,
  lock: 'device_sn',
  search: 'name',
  stored: 'fpName',
  field: 'name',
  form: './addFinger',
  label: '姓名：',
  title: '姓名',
  missing: '请输入姓名',
  addText: '添加指纹',
  editTitle: '更新指纹',
  clearText: '清空指纹',
  clearAsk: '是否确认清空指纹',
  nothing: '暂无指纹信息',
  saveText: '开始录入',
  saving: '保存中',
  ask: '是否确认提交保存？',
  enrols: true,
}

export const codes: CredentialKind = {
  list: deviceApi.pwdListVtwo,
  add: deviceApi.pwdaddVtwo,
  edit: deviceApi.pwdeditVtwo,
  remove: deviceApi.pwddelVtwo,
  clear: deviceApi.pwdclrVtwo,
  lock: 'device_sn',
  search: 'name',
  stored: 'pwd',
  field: 'pwd',
  form: './pwdLockAdd',
  label: '设备密码：',
  title: '密码',
  missing: '请输入密码',
  addText: '添加密码',
  editTitle: '更新密码',
  clearText: '清空密码',
  clearAsk: '是否确认清空密码',
  code: doorCodeFormat,
  nothing: '暂无密码信息',
  saveText: '保 存',
  saving: '保存中',
  ask: '是否确认提交保存？',
}

export const cards: CredentialKind = {
  list: deviceApi.cardList,
  add: deviceApi.iccardaddVtwo,
  edit: deviceApi.iccardeditVtwo,
  remove: deviceApi.iccarddelVtwo,
  clear: deviceApi.iccardclrVtwo,
  lock: 'sn',
  search: 'username',
  stored: 'cardsn',
  field: 'card_id',
  form: './cardLockAdd',
  label: '门卡卡号：',
  title: '卡号（IC卡UID）',
  missing: '请输入卡号',
  addText: '添加门卡',
  editTitle: '更新门卡',
  clearText: '清空门卡',
  clearAsk: '是否确认清空门卡',
  nothing: '暂无门卡信息',
  saveText: '保 存',
  saving: '提交中',
  ask: '是否确认保存提交？',
  scans: true,
}
