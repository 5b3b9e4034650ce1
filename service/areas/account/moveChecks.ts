import { roomTypes } from '../../../src/records/room'
import { fewNames } from '../../../src/utils/common'
import { inUse } from '../../kernel/kind'
import type { Doc } from '../../kernel/store'
import { refuse, type World } from '../../kernel/world'
import { billOf } from '../../model/bills'
import { roomsSharing, shortName, unendedContracts } from '../../model/rooms'

/** Whether a company shares something that these records belong to with another one. */
function sharesWithOthers({ id }: Doc, records: readonly Record<string, any>[]) {
  const companies = new Set(records.map(({ fkCompanyId }) => fkCompanyId).filter(Boolean))
  return companies.has(id) && companies.size > 1
}

/** Refuses if a company shares an owner's room, which could be let twice after the move. */
function checkRooms(w: World, company: Doc) {
  const rooms = w
    .by('RentHousing', 'type', roomTypes.owned)
    .filter(inUse)
    .flatMap((owned) => {
      const made = roomsSharing(w, owned).map(({ room }) => room)
      if (!sharesWithOthers(company, [owned, ...made, ...unendedContracts(w, 'RentContract', owned.id)])) return []
      const others = made.filter(({ fkCompanyId }) => fkCompanyId !== owned.fkCompanyId)
      return others.length ? others : [owned]
    })
  const names = [...new Set(rooms.map((room) => shortName(w, room)))]
  if (names.length)
    refuse(
      `房源${fewNames(names, String, '间')}与其业主房源或业主合约属于不同公司，请先转让房源，或修改业主房源的所属公司`,
    )
}

/** Refuses if a sheet that isn't paid yet has bills of two companies, since it is paid as one. */
function checkSheets(w: World, company: Doc) {
  const names = ['held', 'audit', 'book']
    .flatMap((stage) => w.by('Payment', 'stage', stage))
    .flatMap(({ sheetId, billId }) => {
      const sheet = w.get('RentCollect', sheetId)
      return sheet && sharesWithOthers(company, [sheet, { fkCompanyId: billOf(w, billId).companyId }]) ? sheet.name : []
    })
  if (names.length)
    refuse(`汇总单“${fewNames([...new Set(names)], String)}”中有其他公司的账单，请先完成付款，或撤回后删除`)
}

/** Refuses to move a company to another team while it shares rooms or sheets with a company that stays. */
export function checkMove(w: World, company: Doc) {
  checkRooms(w, company)
  checkSheets(w, company)
}
