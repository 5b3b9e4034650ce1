import { appApi } from '../../../src/api/appApi'
import type { FlowDay, FlowRow } from '../../../src/records/flow'
import { groupBy } from '../../../src/utils/groupBy'
import { minus, sum } from '../../../src/utils/money'
import { page } from '../../kernel/kind'
import { serve } from '../../kernel/serve'
import type { World } from '../../kernel/world'
import { flows, type Flow } from '../../model/flows'
import { shortName } from '../../model/rooms'
import { subjectOf } from '../../model/subjects'

/** What reports call the flows of a kind of bill; those of contracts are the system's own. */
const kinds: Record<string, [code: number, name: string]> = {
  RentOtherBill: [2, '其他流水'],
  RentNovationBill: [3, '装修流水'],
  RentWageBillEmp: [4, '工资流水'],
  RentLendBill: [5, '借贷流水'],
}

export function flowRow(w: World, { id, date, direction, amount, bill }: Flow): FlowRow {
  const [fromFlowTableCode, fromFlowTableName] = kinds[bill.kind] ?? [1, '系统流水']
  const rooms = bill.rooms.flatMap((room) => w.get('RentHousing', room) ?? [])
  return {
    flowId: id,
    fromFlowTableCode,
    fromFlowTableName,
    typeDesc: direction === 1 ? '收入' : '支出',
    staticAmountVal: amount,
    amount,
    fkHousingName: rooms.map(shortName).join(','),
    objPersonName: bill.person.name,
    fkFeeItemName: subjectOf(w, bill.feeItemId)?.name ?? bill.doc.billName ?? '',
    cashDate: date,
  }
}

const total = (rows: Flow[], direction: 1 | 2) =>
  sum(rows.filter((flow) => flow.direction === direction).map(({ amount }) => amount))

serve(appApi, {
  /** A month's flows by day, or those of the days that the filter names. */
  getAllFlowStaticByMonth({ personId, itemId, houseId, ...query }, w) {
    const found = flows(w, { ...query, objPersonId: personId, fkFeeItemId: itemId, fkHousingId: houseId })
    return page(
      groupBy(found, ({ date }) => date),
      query,
      (rows): FlowDay => {
        const [inTotal, outTotal] = [total(rows, 1), total(rows, 2)]
        const dataList = rows.map((flow) => flowRow(w, flow))
        return { time: rows[0]!.date, inTotal, outTotal, surTotal: minus(inTotal, outTotal), dataList }
      },
    )
  },
})
