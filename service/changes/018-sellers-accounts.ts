import type { Change } from '../kernel/changes'
import type { Doc } from '../kernel/store'

/**
 * Where an owner sold while part of their settlement was on its way or on a draft, its rest went to their account, too. It
 * is the buyer's, and what was on its way still goes to the seller's.
 */
export const change: Change = (_, teams) => {
  for (const team of teams)
    for (const { id: sale, contractId } of team.all('OwnerChange'))
      for (const bill of team.by('RentContractBill', 'contractId', contractId)) {
        const { objPersonAccountName: accountName, objPersonAccountMemo: bankName, objPersonAccountNo: bankNo } = bill
        // money that was registered on it later was not handed in with an account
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
