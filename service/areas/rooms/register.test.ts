// @vitest-environment node
import { expect, test } from 'vitest'
import { leaseApi } from '../../../src/api/leaseApi'
import { openService } from '../../../tests/service'
import { shortName } from '../../model/rooms'

/**
 * The tests here share one service, so records added by one are still there for the next.
 */
const service = await openService()
const { ask, answer, id, w } = service
const add = (room: object) => answer(leaseApi.addHouse, { fkCompanyId: id('company.main'), ...room }).msg
const tower = { name: '江湾中心', simpleName: '江湾', address: '江湾路1号' }

test('a room under contract can only get the owner whom its contract names', () => {
  const contracts = w
    .by('RentContract', 'status', 2)
    .filter(({ endDate, abortDate }) => endDate > w.today && !abortDate)
  // The first pick is a contract for exactly one room, the second one for several, because the
  // refusal differs between them.
  const [one, several] = [1, 2].map((least) =>
    contracts.find(({ housingFormList: { length } }) => (least === 1 ? length === 1 : length > 1))!,
  )
  const change = (contract = one, tenantOwnerId = id('owner.second')) =>
    answer(leaseApi.updateHouse, { id: contract!.housingFormList[0]!.fkHousingId, tenantOwnerId }).msg
  // The third call names the owner who is already in the contract, which is no change of owner and
  // passes.
  expect([change(), change(several), change(one, one!.fkOwnerId)]).toEqual([
    '房源已签业主合约，请在合约中用“更换业主”',
    '房源与其他房源同在一份业主合约中，请先终止该合约，再分别签订',
    '操作成功',
  ])
})

test('a room can’t be added to a deleted building or for a deleted owner', () => {
  const building = ask(leaseApi.addBuild, tower)
  const owner = ask(leaseApi.addOwner, { name: '杜一诺', tel: '13916880003' })
  const room = { fkBuildingId: building.id, houseNo: '101', tenantOwnerId: owner.id }
  // The owner is deleted first, while the building is still in use. The building is checked before
  // the owner, so its message would otherwise hide the other.
  ask(leaseApi.updateOwner, { ...owner, status: 0 })
  expect(add(room)).toBe('所选业主已删除，请重新选择')
  ask(leaseApi.updateBuild, { ...building, status: 0 })
  expect(add(room)).toBe('所选楼盘已删除，请重新选择')
})

test('a room is found by its short and its full name, in small letters and with spaces around it', () => {
  const { id: fkBuildingId } = ask(leaseApi.addBuild, tower)
  const place = { fkBuildingId, noPrefix: '江湾', unitNo: '1单元' }
  // Both rooms share prefix, unit and number, so only the building tells their short names apart.
  for (const buildingNo of ['1栋', '2栋'])
    add({ ...place, buildingNo, buildUnitName: `${buildingNo}1单元`, houseNo: '201A' })
  const found = (houseName: string) =>
    ask(leaseApi.listOptionHouseList, { optionUseFlag: 8, houseName }).map((room: { id: string }) =>
      shortName(w, w.need('RentHousing', room.id)),
    )
  // The last query has the parts in the wrong order and finds nothing.
  expect([' 江湾1栋201a ', '江湾中心2栋1单元江湾201A', '201A江湾'].map(found)).toEqual([
    ['江湾1栋201A'],
    ['江湾2栋201A'],
    [],
  ])
})
