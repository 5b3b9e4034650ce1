/*
 * Serves the lists and changes of fingerprints, codes, cards and faces that a device stores. One
 * factory makes the handlers for all four kinds; a kind differs by its searched fields, its unique
 * field and the function that reads its form. Adding and editing run through the same checks
 * before they store a row. Changes look the device up with onlineDevice, while listing uses
 * deviceOf.
 */
import { randomInt } from 'node:crypto'
import { deviceApi } from '../../../src/api/deviceApi'
import { doorCodeFormat } from '../../../src/records/device'
import { isFound } from '../../kernel/kind'
import { serveTo } from '../../kernel/serve'
import type { Doc } from '../../kernel/store'
import { refuse, type World } from '../../kernel/world'
import { accessCause, accessStart, cardsAt, validAccess, type Access } from '../../model/access'
import { holderName } from '../../model/doors'
import {
  answerChange,
  asDeviceKeeper,
  cardNumber,
  checkTimes,
  deleteAccess,
  deviceOf,
  deviceRows,
  onlineDevice,
} from './platform'

type Body = Record<string, any>

interface Credential {
  /** the fields that a search looks in */
  search: string[]
  /** the field that must be unique on a device, and its name for users */
  unique?: [field: string, name: string]
  /** Reads the fields of the form. Edits also send the old row, under other names. */
  read(body: Body): Record<string, any>
}

/** The endpoints for one kind of access data that a device stores. */
function credentialHandlers(kind: Access, { search, unique, read }: Credential) {
  // Cards have their own source, and their holders' names are replaced by those that holderName
  // gives, so searches match the name that users see.
  const listed = (w: World, device: Doc) =>
    kind === 'DoorCard'
      ? cardsAt(w, device).map((card) => ({ ...card, cardholder: holderName(w, card.cardholder, card.phone) }))
      : validAccess(w, device, kind)
  // The search text may come as username or as name; name counts only if username is undefined,
  // not if it is empty.
  const matchingRows = (w: World, device: Doc, { name, username = name }: Body) =>
    listed(w, device).filter((row) =>
      isFound(
        search.map((field) => row[field]),
        username,
      ),
    )

  // The id alone could point to a row of another device, so the row must also belong to the device
  // of the request.
  const existingRow = (w: World, device: Doc, { id }: Body) => {
    const row = w.need(kind, id)
    return row.fkDeviceId === device.id ? row : refuse('记录不存在或已删除')
  }

  function checkedFields(w: World, device: Doc, body: Body) {
    const sent = read(body)
    // Only a new row has its start adjusted. An edit keeps the start that the form sends.
    const fields: Body = { ...sent, startTime: body.id ? sent.startTime : accessStart(w, sent.startTime) }
    // Cards spell the field endtime and the other kinds endTime, so the end is taken from
    // whichever is there.
    const { phone, startTime: start, endtime, endTime: until = endtime } = fields
    checkTimes(w, start, until)
    const [field, name] = unique ?? []
    // Leaves out the row being edited, which would otherwise clash with its own number. A new row
    // has an empty id here.
    const same = (row: Doc) => row[field!] === fields[field!] && row.id !== String(body.id)
    if (field && validAccess(w, device, kind).some(same)) refuse(`该${name}已存在`)
    // Stays undefined for a new row, as no row has an empty id.
    const before = listed(w, device).find(({ id }) => id === String(body.id))
    return { ...fields, ...accessCause(w, device, { phone, start, until }, before) }
  }

  return {
    list(query: Body, w: World) {
      const device = deviceOf(w, query)
      return deviceRows(device, matchingRows(w, device, query), query)
    },
    add(body: Body, w: World) {
      const device = onlineDevice(w, body)
      // The id is emptied since a form filled from an existing row may still send one, which would
      // make checkedFields treat the new row as an edit.
      w.add(kind, { ...checkedFields(w, device, { ...body, id: '' }), fkDeviceId: device.id })
      return answerChange(w, '添加成功')
    },
    edit(body: Body, w: World) {
      const device = onlineDevice(w, body)
      // existingRow runs first, so a row of another device is refused before its fields are
      // checked.
      w.put(kind, existingRow(w, device, body).id, checkedFields(w, device, body))
      return answerChange(w, '保存成功')
    },
    remove(body: Body, w: World) {
      // Passes the unique field along, since the same card can have two records on a device and
      // both have to go.
      deleteAccess(w, kind, existingRow(w, onlineDevice(w, body), body), unique?.[0])
      return answerChange(w, '删除成功')
    },
    /** Deletes only the rows that match the list's search. */
    clear(query: Body, w: World) {
      const device = onlineDevice(w, query)
      for (const row of matchingRows(w, device, query)) deleteAccess(w, kind, row, unique?.[0])
      return answerChange(w)
    },
  }
}

const fingers = credentialHandlers('Fingerprint', {
  search: ['fpName'],
  // Without a number from the form, one from 1 to 999 is drawn; the upper bound is exclusive.
  read: ({ name, fp_id = String(randomInt(1, 1000)), start_time: startTime, end_time: endTime }) => ({
    fpId: fp_id,
    fpName: name,
    startTime,
    endTime,
  }),
})
const codes = credentialHandlers('LockCode', {
  search: ['pwd'],
  unique: ['pwd', '密码'],
  read: ({ pwd, start_time: startTime, end_time: endTime }) => ({
    pwd: doorCodeFormat.pattern.test(pwd) ? String(pwd) : refuse(doorCodeFormat.fault),
    startTime,
    endTime,
  }),
})
const cards = credentialHandlers('DoorCard', {
  search: ['cardsn', 'cardholder'],
  unique: ['cardsn', '门卡'],
  read: ({ card_id, start_time: startTime, end_time: endtime }) => ({
    cardsn: cardNumber(card_id) || refuse('请输入卡号'),
    startTime,
    endtime,
  }),
})
const faces = credentialHandlers('Face', {
  search: ['name', 'phone'],
  // With an itype of 0 both times are stored empty, whatever the form sends.
  read: ({ sname, stelephoneNumber: phone, picURI, itype, startTime = '', endTime = '' }) => ({
    name: sname || refuse('请输入人脸名称'),
    phone,
    img: picURI || refuse('请上传人脸'),
    type: Number(itype),
    ...(Number(itype) ? { startTime, endTime } : { startTime: '', endTime: '' }),
  }),
})

serveTo(asDeviceKeeper, deviceApi, {
  fpListVtwo: fingers.list,
  fpaddVtwo: fingers.add,
  fpeditVtwo: fingers.edit,
  fpdelVtwo: fingers.remove,
  fpclrVtwo: fingers.clear,
  pwdListVtwo: codes.list,
  pwdaddVtwo: codes.add,
  pwdeditVtwo: codes.edit,
  pwddelVtwo: codes.remove,
  pwdclrVtwo: codes.clear,
  cardList: cards.list,
  iccardaddVtwo: cards.add,
  iccardeditVtwo: cards.edit,
  iccarddelVtwo: cards.remove,
  iccardclrVtwo: cards.clear,
  faceList: faces.list,
  addFace: faces.add,
  editFace: faces.edit,
  delFace: faces.remove,
})
