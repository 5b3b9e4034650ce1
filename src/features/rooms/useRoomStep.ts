/*
 * Prepares the form of a room and leads it on by one of two ways. Defaults come first, then the
 * office type, then the presets of the last room of this kind, so later ones win. A new room goes
 * through `next`, while `save` checks the fields and sends an update.
 */
import { leaseApi } from '@/api/leaseApi'
import { useRecordForm } from '@/blocks/useRecordForm'
import type { RentHousing } from '@/records/room'
import { usePage } from '@/shell/page'
import { handedRoomData } from './handedRoomData'
import { nextRoomPresets } from './lastRoom'
import { officeType } from './newRoom'

/** The first of two pages for a new room, which share one record. For a stored room, it saves at once. */
export function useRoomStep(type: 1 | 2) {
  const { open } = usePage()
  const fresh: RentHousing = { selectUseFloor: [], source: '2', batchAddFlag: 0, sizesFormList: [] }
  // No building is given to `nextRoomPresets`, so unit, price and rates of the former room are
  // preset too.
  const { form, send } = useRecordForm<RentHousing>({ ...fresh, ...officeType, ...nextRoomPresets(type) }, '基本信息')

  return {
    form,
    change: (fields: Partial<RentHousing>) => Object.assign(form, fields),
    next() {
      // This is the form object itself, not a copy.
      handedRoomData.submitHouseData = form
      open('./stepTwo', { type: type === 2 ? 2 : undefined })
    },
    save: () =>
      send({
        check: [
          !form.fkBuildingName && '请选择楼盘',
          !form.fkDictName && '请选择房源类型',
          type === 1 && !form.tenantOwnerId && '请选择业主',
          !form.buildUnitName && '请选择楼栋单元',
          !Number(form.batchAddFlag) && !form.houseNo && '请输入房号',
        ],
        ask: '是否确认修改保存',
        send: () => leaseApi.updateHouse(form),
      }),
  }
}
