import { leaseApi } from '../../../src/api/leaseApi'
import { newfunctionApi } from '../../../src/api/newfunctionApi'
import type { Side } from '../../../src/records/billPlan'
import type { SettlementPresets, SettlementLine } from '../../../src/records/settlement'
import { isGiven } from '../../kernel/kind'
import { serveTo, when } from '../../kernel/serve'
import { refuse, type World } from '../../kernel/world'
import { sides } from '../../model/contractBills'
import { endContract } from '../../model/endings'
import { handlesBills, letsRooms } from '../../model/people'
import {
  leftOutWarning,
  linkedContractsWarning,
  proposedSettlement,
  settle,
  withdrawnPaymentsWarning,
} from '../../model/settlements'
import { subjects } from '../../model/subjects'

/** The usual subjects of a settlement, besides the contract's bills. The deposit goes back to whoever paid it. */
const usualSubjects: Record<number, { side: Side; in: string[]; out: string[] }> = {
  1: { side: 'lease', in: ['水费', '电费'], out: ['押金支出'] },
  2: { side: 'owner', in: ['押金收入'], out: ['业主租金'] },
}

/**
 * The proposed lines of a settlement. For a contract they have amounts: for a lease as of its planned end, for an
 * owner's contract as of the days on which it has ended.
 */
function proposedLines(w: World, { type, id, abortDate }: Record<string, any>): SettlementPresets {
  const { side, in: income, out: expense } = usualSubjects[type] ?? refuse('请选择合约类型')
  const named = (names: string[]): SettlementLine[] =>
    subjects(w).filter(({ name, level }) => Number(level) === 2 && names.includes(name)) as never[]
  const lists = [named(income), named(expense)] as const
  if (!isGiven(id)) return { inItem: lists[0], outItem: lists[1] }
  const contract = w.need(sides[side].kind, id)
  const ends = side === 'lease' && isGiven(abortDate) ? { abortDate, abortDateRent: '', abortDateProperty: '' } : {}
  const ending = { ...contract, ...ends }
  const { held, missing, arrears, ahead, others } = proposedSettlement(w, side, ending)
  const deposit = { id: sides[side].refund, amount: held }
  const filled = (lines: SettlementLine[], more: SettlementLine[]) => [
    ...lines.map((line) => ({ ...line, ...[deposit, ...more].find((one) => one.id === line.id) })),
    ...more.filter((one) => !lines.some((line) => line.id === one.id)),
  ]
  const [inItem, outItem] =
    side === 'lease'
      ? [filled(lists[0], arrears), filled(lists[1], ahead)]
      : [filled(lists[0], ahead), filled(lists[1], arrears)]
  const notes = [
    withdrawnPaymentsWarning(w, side, contract),
    leftOutWarning(w, side, ending),
    linkedContractsWarning(w, side, ending),
  ]
  return { inItem, outItem, others, missing, besides: notes.join('') }
}

// also for users who correct settlements, but don't let rooms
serveTo((w) => letsRooms(w) || handlesBills(w), newfunctionApi, { defaultItem: (query, w) => proposedLines(w, query) })
serveTo(letsRooms, newfunctionApi, {
  createRentAgreementBillAbort: ({ id, ...form }, w) => void settle(w, 'lease', id, form),
  createRentContractBillAbort: ({ id, ...form }, w) => void settle(w, 'owner', id, form),
})

/** Ends a contract of either side when its rooms are handed back, with pictures of their condition. */
function endAtHandover({ id, ...dates }: Record<string, any>, w: World) {
  const side = w.get(sides.owner.kind, id) ? 'owner' : 'lease'
  endContract(w, side, id, dates)
}
// requests with meter readings are settlements, too, and handled in another area
serveTo(letsRooms, leaseApi, { abortRentContract: when({ handoverFormList: '' }, endAtHandover) })
