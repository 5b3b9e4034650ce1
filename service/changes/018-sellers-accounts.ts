import type { Change } from '../kernel/changes'
import type { Doc } from '../kernel/store'

/**
 * Corrects settlements of owners who sold while a part was pending or on a draft: the rest would go to their account,
 * too. It is the buyer's, and only the pending part still goes to the seller's.
 */
export const change: Change = (_, teams) => {
  for (const team of teams)
    for (const { id: sale, contractId } of team.all('OwnerChange'))
      for (const bill of team.by('RentContractBill', 'contractId', contractId)) {
        const { objPersonAccountName: accountName, objPersonAccountMemo: bankName, objPersonAccountNo: bankNo } = bill
        // payments that were registered later were submitted without an account
        const submitted = ({ status, paymentId }: Doc) => status === 1 && !paymentId
        const handedIn = team.by('Decision', 'docId', bill.id).findLast(submitted)?.id ?? bill.id
        if (!bankNo || bill.person || handedIn > sale) continue // else it is the buyer's already, or all of it the seller's
        for (const { id, person } of team.by('Payment', 'billId', bill.id))
          if (person && id < sale)
            team.put('Payment', id, { person: { ...person, account: { accountName, bankName, bankNo } } })
        const none = { objPersonAccountName: undefined, objPersonAccountMemo: undefined, objPersonAccountNo: undefined }
        team.put('RentContractBill', bill.id, none)
      }
}
