import { appApi } from '../../../src/api/appApi'
import { leaseApi } from '../../../src/api/leaseApi'
import { newfunctionApi } from '../../../src/api/newfunctionApi'
import { contractStates } from '../../../src/records/contract'
import { roomTypes, roomStates, type RentHousing, type RoomFloor, type RoomShare } from '../../../src/records/room'
import { decimal, minus, sum } from '../../../src/utils/money'
import { inUse, isGiven } from '../../kernel/kind'
import { serveTo } from '../../kernel/serve'
import type { Doc } from '../../kernel/store'
import { refuse, type World } from '../../kernel/world'
import { lastDay } from '../../model/contractBills'
import { changeFromToday } from '../../model/history'
import { writeLog } from '../../model/log'
import { letsRooms } from '../../model/people'
import { existingRoom, freeArea, hasContract, roomName, unendedContracts } from '../../model/rooms'

/** Fields that no form edits: they are computed, written by other endpoints, or show a choice. */
type UneditedField =
  | 'id'
  | 'revision'
  | 'type'
  | 'status'
  | 'agreementStatus'
  | 'agreementContractStatus'
  | 'dayByCacancy'
  | 'simpleName'
  | 'houseName'
  | 'firstImg'
  | 'addedFiles'
  | 'deletedFiles'
  | `${'source' | 'status' | 'agreementStatus' | 'agreementContractStatus' | 'decoration'}Desc`
  | `${'fkBuilding' | 'fkCompany' | 'tenantOwner' | 'fkDict'}Name`
  | 'sizesFormList'
  | 'sourceModelList'
  | 'batchAddFlag'
  | 'housingNum'
  | 'layerFormList'
  | 'layerTotalNum'
  | 'floorRoom'
  | 'floorRoomName'
  | 'selectUseFloor'
  | 'quickUseFloor'
  | 'totalHouse'
  | 'showAllRoom'
  | 'showHouseName'
  | 'showHouseSize'

/** The fields that forms edit, with their names in the log. Forms send many others, some copied from another room. */
const fieldNames: Record<Exclude<keyof RentHousing, UneditedField>, string> = {
  source: '房源来源',
  fkBuildingId: '所属楼盘',
  address: '楼盘地址',
  areaName: '楼盘地址',
  fkCompanyId: '所属公司',
  tenantOwnerId: '业主',
  fkDictId: '房源类型',
  buildingNo: '楼栋单元',
  unitNo: '楼栋单元',
  buildUnitName: '楼栋单元',
  buildingType: '楼层信息',
  layerNo: '楼层信息',
  layerTotal: '楼层信息',
  noPrefix: '房源简称',
  houseNo: '房源编号',
  houseSize: '房源面积',
  refPrice: '参考租金',
  purpose: '房源用途',
  spacerNo: '房源格局',
  stationNo: '房源格局',
  roomNo: '房源格局',
  officeNo: '房源格局',
  toiletNo: '房源格局',
  houseHxType: '房源格局',
  decoration: '装修',
  orientation: '朝向',
  payType: '付款方式',
  signPeriod: '签约年限',
  topImg: '房源图片',
  videoUrl: '房源视频',
  propertyNum: '产权证号',
  propertyImg: '产权证图片',
  feature: '房源特色',
  memo: '备注',
  goodsFormList: '配置清单',
  otherFee: '其他费用',
  propertyRate: '物业费',
  waterRate: '水费',
  electricRate: '电费',
  treatmentFee: '垃圾处理费',
  gasFee: '燃气费',
}
const numberFields = ['houseSize', 'refPrice'] as const
/** Fields whose former values are kept for reports of past months. */
const historyFields = ['fkCompanyId', 'fkBuildingId', 'houseSize']
const loggedNames: Record<string, string> = { ...fieldNames, sizesFormList: '包租房源' }
const usesOwnersRooms = ({ type, source }: Record<string, any>) =>
  Number(type) === roomTypes.forLetting && Number(source) === 2

function roomFields(form: Record<string, any>): Record<string, any> {
  for (const key of numberFields)
    if (isGiven(form[key]) && !(Number(form[key]) >= 0 && Number(form[key]) < 1e9))
      refuse(`请输入正确的${fieldNames[key]}`)
  return Object.fromEntries(Object.entries(form).filter(([key]) => key in fieldNames))
}

/** The names of a building's rooms of one kind, which must be unique. */
const takenNames = (w: World, { fkBuildingId, type }: Record<string, any>) =>
  new Set(
    w
      .by('RentHousing', 'fkBuildingId', fkBuildingId)
      .filter((room) => room.type === type && inUse(room))
      .map((room) => roomName(w, room)),
  )

/** Refuses a deleted building or owner: new rooms begin like the last one, whose building may be gone. */
function checkInUse(w: World, { type, fkBuildingId, tenantOwnerId }: Record<string, any>) {
  const building = w.need('RentBuilding', fkBuildingId, '请选择楼盘')
  if (!inUse(building)) refuse('所选楼盘已删除，请重新选择')
  // rooms for letting store an owner that no page shows
  const owner = type === roomTypes.owned && w.get('RentOwner', tenantOwnerId)
  if (owner && !inUse(owner)) refuse('所选业主已删除，请重新选择')
  return building
}

/** Adds one room, or the chosen ones of a batch. */
function addRooms(w: World, type: 1 | 2, form: Record<string, any>) {
  const building = checkInUse(w, { ...form, type })
  const floors: RoomFloor[] = form.layerFormList ?? []
  const wanted = Number(form.batchAddFlag)
    ? floors.flatMap(({ layerNo, houseNoList }) => houseNoList.map((houseNo) => ({ layerNo, houseNo })))
    : [{ layerNo: form.layerNo, houseNo: form.houseNo }]
  if (!wanted.length) refuse('请先选择批量新增的房源')
  if (type === roomTypes.forLetting && !isGiven(form.source)) refuse('请选择房源来源')
  const made = usesOwnersRooms({ type, source: form.source }) ? shareFields(w, form.sizesFormList) : {}
  const own = { type, status: 1, agreementStatus: roomStates.vacant, vacantSince: w.today, batchAddFlag: 0 }
  const taken = takenNames(w, { fkBuildingId: building.id, type })
  return wanted.map((number) => {
    if (!number.houseNo) refuse('请输入房源编号')
    const room = { ...roomFields(form), ...number, ...made, ...own }
    // a repeated batch would add every room twice
    const name = roomName(w, room as unknown as Doc)
    if (taken.has(name)) refuse(`房源${name}已存在`)
    taken.add(name)
    const added = w.add('RentHousing', room)
    writeLog(w, 'room', '新增房源', added.id)
    return added
  })
}

/** Checks that a room for letting takes no more of owners' rooms than their free area. */
function shareFields(w: World, shares: RoomShare[] = [], before?: Doc) {
  if (!shares.length) refuse('请先选择房源')
  const areaOf = (rows: RoomShare[], id: string) =>
    sum(rows.filter(({ ownerHousingId }) => ownerHousingId === id).map(({ tenantSize }) => tenantSize))
  const own: RoomShare[] = before && usesOwnersRooms(before) ? (before.sizesFormList ?? []) : []
  for (const { ownerHousingId, tenantSize } of shares) {
    const room = existingRoom(w, ownerHousingId)
    if (!(Number(tenantSize) > 0)) refuse(`请输入${room.houseNo}的面积`)
    if (areaOf(shares, ownerHousingId) > sum([freeArea(w, room), areaOf(own, ownerHousingId)]))
      refuse(`房源${room.houseNo}的可用面积不足`)
  }
  return {
    sizesFormList: shares.map(({ ownerHousingId, tenantSize }) => ({ ownerHousingId, tenantSize })),
    houseSize: sum(shares.map(({ tenantSize }) => tenantSize)),
  }
}

const asText = (value: unknown) =>
  Array.isArray(value) ? value.map((one) => JSON.stringify(one)).join() : String(value ?? '')

/** Changes a room, and logs the names of the changed fields, for short values also the old and the new one. */
function saveRoom(w: World, room: Doc, fields: Record<string, any>) {
  const changes = Object.keys(fields)
    .filter((key) => asText(fields[key]) !== asText(room[key]))
    .map((key) =>
      ['houseNo', ...numberFields].includes(key)
        ? `${loggedNames[key]}（${asText(room[key]) || '无'} → ${asText(fields[key]) || '无'}）`
        : loggedNames[key],
    )
  if (changes.length) writeLog(w, 'room', `修改${[...new Set(changes)].join('、')}`, room.id)
  const told = Object.entries(fields).filter(([key]) => historyFields.includes(key))
  changeFromToday(w, 'RentHousing', room.id, Object.fromEntries(told))
  w.put('RentHousing', room.id, fields)
}

/** Applies added and deleted pictures or videos to the stored ones, which a colleague may have changed meanwhile. */
function filesOf(room: Doc, { addedFiles, deletedFiles, ...form }: Record<string, any>) {
  const key = addedFiles && (['topImg', 'videoUrl'] as const).find((one) => one in form)
  if (!key) return {}
  const files = new Set([...(room[key]?.split(',') ?? []), ...addedFiles])
  return { [key]: [...files].filter((path) => path && !deletedFiles?.includes(path)).join() }
}

/**
 * Refuses another owner for a room under contract, whose bills would still pay the former one. Contracts that have run
 * out say nothing about today's owner.
 */
function checkOwnerChange(w: World, room: Doc, owner: unknown) {
  const signed = unendedContracts(w, 'RentContract', room.id).filter(
    (contract) => contract.status === contractStates.locked && lastDay(contract) >= w.today,
  )
  if (
    !signed.length ||
    [room.tenantOwnerId, ...signed.map((one) => one.fkOwnerId)].some((one) => asText(one) === asText(owner))
  )
    return
  if (signed.some(({ housingFormList }) => housingFormList.length > 1))
    refuse('房源与其他房源同在一份业主合约中，请先终止该合约，再分别签订')
  refuse('房源已签业主合约，请在合约中用“更换业主”')
}

/** Changes the sent fields of a room. */
function changeRoom(form: Record<string, any>, w: World) {
  const room = existingRoom(w, form.id)
  const fields = { ...roomFields(form), ...filesOf(room, form) }
  const after = { ...room, ...fields }
  if (!after.houseNo) refuse('请输入房源编号')
  if (asText(after.fkCompanyId) !== asText(room.fkCompanyId) && hasContract(w, 'RentAgreement', room.id))
    refuse('房源已签出租合约，请用“转让房源”更换所属公司')
  checkOwnerChange(w, room, after.tenantOwnerId)
  w.need('RentBuilding', after.fkBuildingId, '请选择楼盘')
  if (isGiven(room.source) && !isGiven(after.source)) refuse('请选择房源来源')
  const name = roomName(w, after)
  if (name !== roomName(w, room) && takenNames(w, after).has(name)) refuse(`房源${name}已存在`)
  // others may have taken the areas meanwhile
  if (usesOwnersRooms(after) && !usesOwnersRooms(room) && room.sizesFormList?.length)
    return saveRoom(w, room, { ...fields, ...shareFields(w, room.sizesFormList) })
  if (!decimal(after.houseSize).eq(decimal(room.houseSize))) {
    if (usesOwnersRooms(after) && room.sizesFormList?.length) refuse('包租房源的面积为所选业主房源面积之和')
    const used = minus(room.houseSize, freeArea(w, room))
    if (Number(after.houseSize) < used) refuse(`已有${used}㎡用于出租房源，面积不能更小`)
  }
  saveRoom(w, room, fields)
}

serveTo(letsRooms, leaseApi, {
  addHouse: (form, w) => addRooms(w, roomTypes.owned, form),
  addRentHouse: (form, w) => addRooms(w, roomTypes.forLetting, form),
  updateHouse: changeRoom,
})
serveTo(letsRooms, appApi, { updateRentHousing: changeRoom })
serveTo(letsRooms, newfunctionApi, {
  edithouseSize({ id, sizesFormList }, w) {
    const room = existingRoom(w, id)
    saveRoom(w, room, shareFields(w, sizesFormList, room))
  },
})
