/*
 * Declares buildings, room types and furnishings as record kinds and answers the lease endpoints
 * for them. Lists are read through `serve`, while edits go through `serveTo` with `letsRooms`. A
 * building's numbers of rooms and devices are counted when it is shown.
 */
import { leaseApi } from '../../../src/api/leaseApi'
import { add, edit, inUse, declareKind, list, page, remove, select, show } from '../../kernel/kind'
import { serve, serveTo } from '../../kernel/serve'
import { letsRooms } from '../../model/people'

declareKind('RentBuilding', {
  search: ['name', 'simpleName', 'address'],
  own: ['houseNum', 'deviceNum'],
  check: ({ name, simpleName, address }) =>
    (!name && '请输入楼盘名称') || (!simpleName && '请输入楼盘简称') || (!address && '请选择或输入地址'),
  // Only rooms of type 1 count, so a room for letting made from an owner's room isn't counted
  // twice.
  view: ({ id }, w) => ({
    houseNum: w.by('RentHousing', 'fkBuildingId', id).filter((room) => room.type === 1 && inUse(room)).length,
    deviceNum: w.by('Device', 'fkBuildingId', id).length,
  }),
  usedBy: { RentHousing: 'fkBuildingId' },
})
declareKind('RentHousingType', { builtIn: true })
declareKind('RentGoods', { builtIn: true, check: ({ name }) => !name && '请输入配置名' })

serve(leaseApi, {
  listBuild: list('RentBuilding'),
  // `deviceNum` exists only after `show`, and filtering must precede `page`.
  listSmartBuild: (query, w) =>
    page(
      select('RentBuilding', query, w)
        .map((building) => show('RentBuilding', building, w))
        .filter(({ deviceNum }) => deviceNum),
      query,
    ),
  addBuild: add('RentBuilding'),
  typeListHouse: (query, w) => page(w.all('RentHousingType').filter(inUse), query),
  listConfigHouse: (query, w) => page(w.all('RentGoods').filter(inUse), query),
})
serveTo(letsRooms, leaseApi, {
  updateBuild(form, w) {
    // Read before the edit, so that rooms which still had the building's old address follow it and
    // others keep theirs.
    const { id, address: former } = w.need('RentBuilding', form.id)
    const answer = edit('RentBuilding')(form, w)
    const { address } = w.need('RentBuilding', id)
    for (const room of w.by('RentHousing', 'fkBuildingId', id))
      if (room.address === former) w.put('RentHousing', room.id, { address })
    return answer
  },
  // The flag 1 sets added furnishings apart from built-in ones, stored with 0.
  addConfigHouse: ({ name }, w) => add('RentGoods')({ name, maintainFlag: 1 }, w),
  updateConfigHouse: edit('RentGoods'),
  deleteConfigHouse: remove('RentGoods'),
})
