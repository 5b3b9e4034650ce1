import { appApi } from '../../../src/api/appApi'
import { leaseApi } from '../../../src/api/leaseApi'
import { newfunctionApi } from '../../../src/api/newfunctionApi'
import { roomKinds, roomState, type RoomFloor, type RoomShare } from '../../../src/records/room'
import { decimal, minus, sum } from '../../../src/utils/money'
import { given, inUse } from '../../kernel/kind'
import { serve } from '../../kernel/serve'
import type { Doc } from '../../kernel/store'
import { refuse, type World } from '../../kernel/world'
import { areaLeft, roomName } from '../../model/rooms'
import { roomInUse } from './rooms'

/** What people say of a room. Forms send much else, some of it copied from another room. */
const columns = `
  source fkBuildingId address areaName fkCompanyId tenantOwnerId fkDictId buildingNo unitNo buildUnitName
  buildingType layerNo layerTotal noPrefix houseNo houseSize refPrice purpose spacerNo stationNo roomNo officeNo
  toiletNo houseHxType decoration orientation payType signPeriod topImg videoUrl propertyNum propertyImg feature
  memo goodsFormList otherFee propertyRate waterRate electricRate treatmentFee gasFee
`
  .trim()
  .split(/\s+/)
const numbers = { houseSize: '房源面积', refPrice: '参考租金' }
const madeOfOthers = ({ type, source }: Record<string, any>) =>
  Number(type) === roomKinds.forLetting && Number(source) === 2

function known(form: Record<string, any>): Record<string, any> {
  for (const [key, name] of Object.entries(numbers))
    if (given(form[key]) && !(Number(form[key]) >= 0 && Number(form[key]) < 1e9)) refuse(`请输入正确的${name}`)
  return Object.fromEntries(columns.filter((key) => key in form).map((key) => [key, form[key]]))
}

/** One room, or those of a batch that were ticked. */
function addRooms(w: World, type: 1 | 2, form: Record<string, any>) {
  const building = w.need('RentBuilding', form.fkBuildingId, '请选择楼盘')
  const floors: RoomFloor[] = form.layerFormList ?? []
  const wanted = Number(form.batchAddFlag)
    ? floors.flatMap(({ layerNo, houseNoList }) => houseNoList.map((houseNo) => ({ layerNo, houseNo })))
    : [{ layerNo: form.layerNo, houseNo: form.houseNo }]
  if (!wanted.length) refuse('请先选择批量新增的房源')
  if (type === roomKinds.forLetting && !given(form.source)) refuse('请选择房源来源')
  const made = madeOfOthers({ type, source: form.source }) ? fromOwners(w, form.sizesFormList) : {}
  const own = { type, status: 1, agreementStatus: roomState.vacant, vacantSince: w.today, batchAddFlag: 0 }
  const names = new Set(
    w
      .by('RentHousing', 'fkBuildingId', building.id)
      .filter((room) => room.type === type && inUse(room))
      .map((room) => roomName(w, room)),
  )
  return wanted.map((number) => {
    if (!number.houseNo) refuse('请输入房源编号')
    const room = { ...known(form), ...number, ...made, ...own }
    // a batch that is sent twice would leave every room twice
    const name = roomName(w, room as unknown as Doc)
    if (names.has(name)) refuse(`房源${name}已存在`)
    names.add(name)
    return w.add('RentHousing', room)
  })
}

/** A room for letting made of owners' rooms takes no more of them than others have left. */
function fromOwners(w: World, shares: RoomShare[] = [], before?: Doc) {
  if (!shares.length) refuse('请先选择房源')
  const areaOf = (rows: RoomShare[], id: string) =>
    sum(rows.filter(({ ownerHousingId }) => ownerHousingId === id).map(({ tenantSize }) => tenantSize))
  const own: RoomShare[] = before && madeOfOthers(before) ? (before.sizesFormList ?? []) : []
  for (const { ownerHousingId, tenantSize } of shares) {
    const room = roomInUse(w, ownerHousingId)
    if (!(Number(tenantSize) > 0)) refuse(`请输入${room.houseNo}的面积`)
    if (areaOf(shares, ownerHousingId) > sum([areaLeft(w, room), areaOf(own, ownerHousingId)]))
      refuse(`房源${room.houseNo}的可用面积不足`)
  }
  return {
    sizesFormList: shares.map(({ ownerHousingId, tenantSize }) => ({ ownerHousingId, tenantSize })),
    houseSize: sum(shares.map(({ tenantSize }) => tenantSize)),
  }
}

/** Takes the fields that were sent, one or all of them. */
function changeRoom(form: Record<string, any>, w: World) {
  const room = roomInUse(w, form.id)
  const fields = known(form)
  const after = { ...room, ...fields }
  if (!after.houseNo) refuse('请输入房源编号')
  w.need('RentBuilding', after.fkBuildingId, '请选择楼盘')
  if (given(room.source) && !given(after.source)) refuse('请选择房源来源')
  // others may have taken the areas meanwhile
  if (madeOfOthers(after) && !madeOfOthers(room) && room.sizesFormList?.length)
    return void w.put('RentHousing', room.id, { ...fields, ...fromOwners(w, room.sizesFormList) })
  if (!decimal(after.houseSize).eq(decimal(room.houseSize))) {
    if (madeOfOthers(after) && room.sizesFormList?.length) refuse('包租房源的面积为所选业主房源面积之和')
    const used = minus(room.houseSize, areaLeft(w, room))
    if (Number(after.houseSize) < used) refuse(`已有${used}㎡用于出租房源，面积不能更小`)
  }
  w.put('RentHousing', room.id, fields)
}

serve(leaseApi, {
  addHouse: (form, w) => addRooms(w, roomKinds.owned, form),
  addRentHouse: (form, w) => addRooms(w, roomKinds.forLetting, form),
  updateHouse: changeRoom,
})
serve(appApi, { updateRentHousing: changeRoom })
serve(newfunctionApi, {
  edithouseSize({ id, sizesFormList }, w) {
    const room = roomInUse(w, id)
    w.put('RentHousing', room.id, fromOwners(w, sizesFormList, room))
  },
})
