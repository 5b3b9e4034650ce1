import { loanStates } from '../../../src/records/loan'
import { showAmount } from '../../../src/utils/money'
import type { World } from '../../kernel/world'
import { amounts, billOf } from '../../model/bills'
import { tellKeeper } from '../../model/messages'
import { serviceWorld } from '../../model/people'
import { billsToRemind } from '../../model/reminders'
import { loanBillKind, loanKind, openInstalments } from './loan'

/**
 * Reminds the member who entered a loan of each bill, once, the agreed number of days before it begins, or on its planned
 * day if that comes first.
 */
export function remindOfInstalments(user: World) {
  const w = serviceWorld(user)
  for (const loan of w.by(loanKind, 'status', loanStates.locked)) {
    const { id, type, objPersonName, createId } = loan
    for (const bill of billsToRemind(w, loan, openInstalments(w, id))) {
      const { open } = amounts(w, billOf(w, bill.id))
      const [verb, deed] = type === 1 ? ['应还', '还款'] : ['应收', '收款']
      tellKeeper(w, createId, '借还款', {
        header: `${deed}提醒`,
        message: `${verb}${objPersonName}第${bill.curMonthVal}期借款${showAmount(open)}元，计划${deed}日期${bill.payDateCreate}`,
        fkBillId: bill.id,
        sourceUrl: `/pagesC/borrow/detail?id=${id}&type=${type}&showOpt=2`,
      })
      w.put(loanBillKind, bill.id, { reminded: 1 })
    }
  }
}
