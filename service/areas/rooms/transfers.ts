import { mobileApi } from '../../../src/api/mobileApi'
import { companyFields, type ContractRoom } from '../../../src/records/contract'
import type { RoomShare } from '../../../src/records/room'
import { given } from '../../kernel/kind'
import { serve } from '../../kernel/serve'
import type { Doc } from '../../kernel/store'
import { refuse, type World } from '../../kernel/world'
import { writeLog } from '../../model/log'
import { holders, roomName } from '../../model/rooms'
import { roomInUse } from './rooms'

/** What goes along with a room for letting: its leases, the owners' rooms that it is made of, and their contracts. */
const companions = (w: World, room: Doc) => ({
  room,
  leases: holders(w, 'RentAgreement', room.id),
  owned: ((room.sizesFormList ?? []) as RoomShare[]).flatMap(({ ownerHousingId }) => {
    const behind = w.get('RentHousing', ownerHousingId)
    return behind ? { room: behind, contracts: holders(w, 'RentContract', behind.id) } : []
  }),
})

const unique = (docs: Doc[]) => [...new Map(docs.map((doc) => [doc.id, doc])).values()]

serve(mobileApi, {
  getListAdjustHouse: ({ ids }, w) =>
    (ids as string[])
      .map((id) => companions(w, roomInUse(w, id)))
      .map(({ room, leases, owned }) => ({
        tenantHousingName: roomName(w, room),
        listTenantAgreement: leases.map(({ id, name }) => ({ id, agreementName: name })),
        listOwnerHousing: owned.map(({ room, contracts }) => ({
          ownerHousingName: roomName(w, room),
          listOwnerContract: contracts.map(({ id, name }) => ({ id, contractName: name })),
        })),
      })),

  saveBatchAdjustHouse({ ids, fromFkCompanyId, toFkCompanyId, adjustPic, adjustMemo }, w) {
    const target = w.need('RentCompany', toFkCompanyId, '请选择转入公司')
    if (target.id === String(fromFkCompanyId)) refuse('转入公司不能与转出公司相同')
    if (!given(adjustPic)) refuse('请上传凭证')
    const moving = (ids as string[]).map((id) => companions(w, roomInUse(w, id)))
    if (!moving.length) refuse('请至少选择一个房源')
    for (const { room } of moving)
      if (room.fkCompanyId !== String(fromFkCompanyId)) refuse(`房源${roomName(w, room)}不属于转出公司`)

    const rooms = unique(moving.flatMap(({ room, owned }) => [room, ...owned.map((one) => one.room)]))
    const leases = unique(moving.flatMap((one) => one.leases))
    const contracts = unique(moving.flatMap(({ owned }) => owned.flatMap((one) => one.contracts)))
    // a contract has one company: all its rooms go, or none
    for (const { housingFormList } of [...leases, ...contracts])
      for (const { fkHousingId } of housingFormList as ContractRoom[]) {
        const other = w.get('RentHousing', fkHousingId)
        if (other && !rooms.some(({ id }) => id === other.id))
          refuse(`房源${roomName(w, other)}在同一合约中，请一起转让`)
      }

    for (const { id } of rooms) {
      w.put('RentHousing', id, { fkCompanyId: target.id })
      writeLog(w, 'room', `转让至${target.name}${adjustMemo ? `：${adjustMemo}` : ''}`, id)
    }
    for (const { id } of leases) w.put('RentAgreement', id, companyFields(target))
    for (const { id } of contracts) w.put('RentContract', id, companyFields(target))
    w.add('RoomTransfer', { ids, fromFkCompanyId, toFkCompanyId: target.id, adjustPic, adjustMemo })
  },
})
