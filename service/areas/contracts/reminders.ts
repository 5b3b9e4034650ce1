/*
 * Sends reminders of payments due under locked owners' contracts. For each contract the bills to
 * remind of are grouped by `billDate`; a group's open amounts make one message to the member in
 * `fkDefEmpId`, and then its bills are marked.
 */
import { contractStates } from '../../../src/records/contract'
import { groupBy } from '../../../src/utils/groupBy'
import { showAmount, sum } from '../../../src/utils/money'
import type { World } from '../../kernel/world'
import { amounts, billOf } from '../../model/bills'
import { billsOf, sides } from '../../model/contractBills'
import { tellKeeper } from '../../model/messages'
import { billsToRemind } from '../../model/reminders'

/** Reminds the responsible members of owners' contracts of the next bills, with one message for all bills of a day. */
export function remindOfBills(w: World) {
  const { kind, bill } = sides.owner
  for (const contract of w.by(kind, 'status', contractStates.locked))
    for (const bills of groupBy(
      billsToRemind(w, contract, billsOf(w, 'owner', contract.id)),
      ({ billDate }) => billDate,
    )) {
      // Payee, due day and linked bill are taken from the first of the group. Two bills with 3000
      // and 500 open are announced as a total of 3500, introduced by “，共”, which a single bill
      // lacks.
      const known = bills.map(({ id }) => billOf(w, id))
      const money = sum(known.map((one) => amounts(w, one).open))
      const { due, person } = known[0]!
      const names = known.map(({ doc }) => doc.billName).join('、')
      const amount = `${known.length > 1 ? '，共' : ''}${showAmount(money)}元`
      tellKeeper(w, contract.fkDefEmpId!, '业主合约', {
        header: '付租提醒',
        message: `应付业主${person.name}：${names}${amount}，计划付款日期${due}`,
        fkBillId: known[0]!.doc.id,
        sourceUrl: `/pagesB/delegateContarct/detail?id=${contract.id}&showOpt=2`,
        objPerson: person.name,
        money,
      })
      for (const { id } of bills) w.put(bill, id, { reminded: 1 })
    }
}
