import { leaseApi } from '../../../src/api/leaseApi'
import { newfunctionApi } from '../../../src/api/newfunctionApi'
import { serveTo, when } from '../../kernel/serve'
import { refuse, type World } from '../../kernel/world'
import { sides } from '../../model/contractBills'
import { end } from '../../model/endings'
import { letsRooms } from '../../model/people'
import { settle } from '../../model/settlements'
import { subjects } from '../../model/subjects'

/** What a settlement usually is about, by subject; the deposit goes back to where it came from. */
const usual: Record<number, { in: string[]; out: string[] }> = {
  1: { in: ['水费', '电费'], out: ['押金支出'] },
  2: { in: ['押金收入'], out: ['业主租金'] },
}

serveTo(letsRooms, newfunctionApi, {
  defaultItem({ type }, w) {
    const { in: income, out: expense } = usual[type] ?? refuse('请选择合约类型')
    const named = (names: string[]) =>
      subjects(w).filter(({ name, level }) => Number(level) === 2 && names.includes(name))
    return { inItem: named(income), outItem: named(expense) }
  },
  createRentAgreementBillAbort: ({ id, ...form }, w) => void settle(w, 'lease', id, form),
  createRentContractBillAbort: ({ id, ...form }, w) => void settle(w, 'owner', id, form),
})

/** The rooms of a contract of either side are handed back, with pictures of how they are. */
function handBack({ id, ...dates }: Record<string, any>, w: World) {
  const side = w.get(sides.owner.kind, id) ? 'owner' : 'lease'
  end(w, side, id, dates)
}
// with meter readings it is a settlement as well
serveTo(letsRooms, leaseApi, { abortRentContract: when({ handoverFormList: '' }, handBack) })
