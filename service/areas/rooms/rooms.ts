import { leaseApi } from '../../../src/api/leaseApi'
import { sum } from '../../../src/utils/money'
import { detail, kind, page, show } from '../../kernel/kind'
import { serve } from '../../kernel/serve'
import { refuse, type World } from '../../kernel/world'
import { roomSources, roomStates, type RoomFloor, type RoomShare } from '../../../src/records/room'
import { areaLeft, roomName, selectRooms } from '../../model/rooms'

kind('RentHousing', {
  view: (room, w) => ({
    houseName: roomName(w, room),
    agreementStatusDesc: roomStates[room.agreementStatus]?.word,
    sourceDesc: roomSources.find(({ id }) => id === String(room.source))?.name ?? '',
    tenantOwnerName: w.get('RentOwner', room.tenantOwnerId)?.name ?? '',
    firstImg: String(room.topImg ?? '').split(',')[0],
    ...(room.sizesFormList && {
      sourceModelList: (room.sizesFormList as RoomShare[]).map(({ ownerHousingId, tenantSize }) => ({
        id: ownerHousingId,
        name: w.get('RentHousing', ownerHousingId)?.houseNo,
        size: tenantSize,
      })),
    }),
  }),
})

/** What people say of a room. Forms send much else, some of it copied from another room. */
const columns = `
  source fkBuildingId address areaName fkCompanyId tenantOwnerId fkDictId buildingNo unitNo buildUnitName
  buildingType layerNo layerTotal noPrefix houseNo houseSize refPrice purpose spacerNo stationNo roomNo officeNo
  toiletNo houseHxType decoration orientation payType signPeriod topImg videoUrl propertyNum propertyImg feature
  memo goodsFormList otherFee propertyRate waterRate electricRate treatmentFee gasFee
`
  .trim()
  .split(/\s+/)
const known = (form: Record<string, any>) => Object.fromEntries(columns.map((key) => [key, form[key]]))

/** One room, or those of a batch that were ticked. */
function addRooms(w: World, type: 1 | 2, form: Record<string, any>) {
  w.need('RentBuilding', form.fkBuildingId, '请选择楼盘')
  const floors: RoomFloor[] = form.layerFormList ?? []
  const numbers = Number(form.batchAddFlag)
    ? floors.flatMap(({ layerNo, houseNoList }) => houseNoList.map((houseNo) => ({ layerNo, houseNo })))
    : [{ layerNo: form.layerNo, houseNo: form.houseNo }]
  if (!numbers.length) refuse('请先选择批量新增的房源')
  const made = type === 2 && Number(form.source) === 2 ? fromOwners(w, form.sizesFormList ?? []) : {}
  return numbers.map((number) => {
    if (!number.houseNo) refuse('请输入房号')
    const own = { type, status: 1, agreementStatus: 0, vacantSince: w.today, batchAddFlag: 0 }
    return w.add('RentHousing', { ...known(form), ...number, ...made, ...own })
  })
}

/** A room for letting made of owners' rooms takes no more of them than others have left. */
function fromOwners(w: World, shares: RoomShare[]) {
  if (!shares.length) refuse('请先选择房源')
  for (const { ownerHousingId, tenantSize } of shares) {
    const room = w.need('RentHousing', ownerHousingId)
    if (!(Number(tenantSize) > 0)) refuse(`请输入房源${room.houseNo}的面积`)
    const taken = sum(
      shares.filter((share) => share.ownerHousingId === ownerHousingId).map((share) => share.tenantSize),
    )
    if (taken > areaLeft(w, room)) refuse(`房源${room.houseNo}的可用面积不足`)
  }
  return {
    sizesFormList: shares.map(({ ownerHousingId, tenantSize }) => ({ ownerHousingId, tenantSize })),
    houseSize: sum(shares.map(({ tenantSize }) => tenantSize)),
  }
}

const offered = (query: Record<string, any>, w: World) =>
  page(selectRooms(w, query), query, (room) => show('RentHousing', room, w))

serve(leaseApi, {
  listOptionHouseList: offered,
  getOptionListRentHousingByDevice: (query, w) =>
    page(
      selectRooms(w, query).filter(({ id }) => w.by('Device', 'fkHousingId', id).length),
      query,
      (room) => show('RentHousing', room, w),
    ),
  detailHouse: detail('RentHousing'),
  addHouse: (form, w) => addRooms(w, 1, form),
  addRentHouse: (form, w) => addRooms(w, 2, form),
})
