import { randomBytes } from 'node:crypto'
import { endpoints } from '../../../src/api/endpoints'
import { roomTypes, roomStates } from '../../../src/records/room'
import { price } from '../../../src/utils/money'
import { inUse, show } from '../../kernel/kind'
import { escapeMarkup } from '../../kernel/markup'
import { Page, Reply, serveOpen } from '../../kernel/serve'
import type { Doc } from '../../kernel/store'
import { World, type Records } from '../../kernel/world'
import { teamOf } from '../../model/people'
import { roomAddress, roomsSharing } from '../../model/rooms'

const style = `body{max-width:640px;margin:0 auto;padding:0 0 88px;background:#f5f6fa;color:#1f2329;font:16px/1.6 -apple-system,'PingFang SC','Microsoft YaHei',sans-serif}
img{display:block;width:100%;margin:0 0 4px;background:#eef0f3}
main{margin:12px;padding:14px 16px;border-radius:10px;background:#fff}
h1{margin:0;font-size:20px}
strong{color:#c25400;font-size:20px}
p{margin:6px 0 0;overflow-wrap:anywhere}
span{color:#646a73}
a{position:fixed;inset:auto 0 0;padding:16px;background:#0573c8;color:#fff;text-align:center;text-decoration:none}`

const publicPage = (title: string, content: string) => `<!doctype html>
<html lang="zh-CN">
<meta charset="utf-8">
<meta name="viewport" content="width=device-width">
<title>${escapeMarkup(title)}</title>
<style>${style}</style>
${content}
</html>`

/** The public page of a room, with the member or company to call. */
function listingPage(room: Doc, who: { name?: string; phone?: string }): string {
  const lines = [
    ['位置', room.address],
    ['类型', room.fkDictName],
    ['面积', room.houseSize && `${room.houseSize}㎡`],
    ['朝向', room.orientation],
    ['装修', room.decorationDesc],
    ['付款方式', room.payType],
    ['特色', room.feature],
  ].filter(([, value]) => value)
  const [first = '', ...others] = String(room.topImg ?? '')
    .split(',')
    .filter(Boolean)
    .map((path) => `<img src="../../files/${escapeMarkup(path)}" alt="房源图片">`)
  return publicPage(
    room.houseName,
    `${first}
<main>
<h1>${escapeMarkup(room.houseName)}</h1>
${Number(room.refPrice) ? `<strong>${price(room.refPrice)}</strong> /月` : ''}
${lines.map(([name, value]) => `<p><span>${name}：</span>${escapeMarkup(value)}</p>`).join('\n')}
</main>
${others.join('\n')}
<a${who.phone ? ` href="tel:${escapeMarkup(who.phone)}"` : ''}>联系${escapeMarkup(who.name)} ${escapeMarkup(who.phone)}</a>`,
  )
}

const notOffered = '该房源暂不出租'

/** The path of a room's page for people outside the team. Each member who shares the room has one, which stays. */
export function ensureListingPath(w: World, { id: fkHousingId }: Doc) {
  const fkEnterpriseEmpId = w.member!.id
  const known = w.by('RoomLink', 'fkHousingId', fkHousingId).find((one) => one.fkEnterpriseEmpId === fkEnterpriseEmpId)
  const { id, secret } =
    known ?? w.add('RoomLink', { fkHousingId, fkEnterpriseEmpId, secret: randomBytes(12).toString('hex') })
  return `/app/room/${id}-${secret}`
}

/** Finds a link in the team of its room, which may have changed since with the room's company. */
function linkedRoom(root: Records, code: unknown) {
  const [id = '', secret] = String(code).split('-')
  const { team } = root.store.place(id) ?? {}
  const link = team && root.of(team).get('RoomLink', id)
  if (!link || link.secret !== secret) return
  const w = new World(root, { id: '', createTime: '' }, undefined, team)
  return { w, room: w.need('RentHousing', link.fkHousingId), member: w.get('EnterpriseEmp', link.fkEnterpriseEmpId) }
}

/**
 * Whether the room looks for a tenant. An owner's room may do so although the company rents it, unless the rooms for
 * letting that were made of it are all let.
 */
function isOffered(w: World, room: Doc) {
  const team = teamOf(w)
  const rooms = room.type === roomTypes.forLetting ? [room] : roomsSharing(w, room).map((taker) => taker.room)
  const isLet = rooms.length > 0 && rooms.every(({ agreementStatus }) => agreementStatus === roomStates.let)
  return team && inUse(team) && inUse(room) && !isLet
}

/** The member to call, at the number of their login; after they have left, the room's company. */
function contactOf(w: World, { fkCompanyId }: Doc, member?: Doc) {
  const user = member && inUse(member) && w.root.get('User', member.fkUserId)
  if (user) return { name: member.name, phone: user.phone }
  const company = w.get('RentCompany', fkCompanyId)
  return { name: company?.name, phone: company?.tel }
}

serveOpen(endpoints({ room: { get: '/app/room/' } }), {
  /** The public page of a room, as it is now. */
  room({ id }, root) {
    const link = linkedRoom(root, id)
    if (!link || !isOffered(link.w, link.room))
      return new Reply(new Page(publicPage(notOffered, `<main>${notOffered}</main>`)))
    const { w, room, member } = link
    const shown = { ...show('RentHousing', room, w), address: roomAddress(w, room) }
    return new Reply(new Page(listingPage(shown, contactOf(w, room, member))))
  },
})
