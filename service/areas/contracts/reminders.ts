import { contractStates } from '../../../src/records/contract'
import { groupBy } from '../../../src/utils/groupBy'
import { sum } from '../../../src/utils/money'
import type { World } from '../../kernel/world'
import { amounts, billOf } from '../../model/bills'
import { billsOf, sides } from '../../model/contractBills'
import { notify } from '../../model/messages'
import { toRemind } from '../../model/reminders'

/** Whoever looks after an owner's contract is told of what is to be paid next, in one message for each day. */
export function remind(w: World) {
  const { kind, bill } = sides.owner
  for (const contract of w.by(kind, 'status', contractStates.locked))
    for (const bills of groupBy(toRemind(w, contract, billsOf(w, 'owner', contract.id)), ({ billDate }) => billDate)) {
      const known = bills.map(({ id }) => billOf(w, id))
      notify(w, contract.fkDefEmpId, {
        source: 1,
        header: '付租提醒',
        message: `${contract.fkOwnerName}的${known.map(({ doc }) => doc.billName).join('、')}，计划日期${known[0]!.due}`,
        fkBillId: known[0]!.doc.id,
        sourceUrl: `/pagesB/delegateContarct/detail?id=${contract.id}&showOpt=2`,
        objPerson: contract.fkOwnerName,
        money: sum(known.map((one) => amounts(w, one).open)),
      })
      for (const { id } of bills) w.put(bill, id, { reminded: 1 })
    }
}
