/*
 * Fills the sample world with transfers, bank comparisons and private entries, by calling the same
 * handlers that serve the pages. Before each record, ago sets the sample's date back, so that the
 * handlers see the day on which it is meant to happen. Transfers come first, because the
 * comparisons read balances that follow from them. At the end the date returns to today.
 */
import { leaseApi } from '../../../src/api/leaseApi'
import { leaseBaseApi } from '../../../src/api/leaseBaseApi'
import { mobileApi } from '../../../src/api/mobileApi'
import { reconcileStates } from '../../../src/records/reconcile'
import { addDays } from '../../../src/records/term'
import { minus } from '../../../src/utils/money'
import type { Sample } from '../../kernel/sample'
import { balance } from '../../model/balance'

/** after all samples that move money, since it needs the accounts' balances */
export const after = ['base', 'billing', 'claims', 'expenses', 'loans', 'payroll', 'reports', 'statistics']

const voucher = 'upload/bill/voucher.svg'

const transfers: [daysAgo: number, amount: number, fee: number, memo: string, status: 1 | 2][] = [
  [75, 20000, 0, '第四季度备用金', 2],
  [44, 12000.5, 0, '归集房租', 2],
  [20, 5000, 5, '补足备用金，跨行手续费由我司承担', 2],
  [6, 8000, 0, '', 2],
  [1, 30000, 10, '年底装修款预留', 1],
]

const contacts: [objectType: 1 | 2, name: string, tel: string][] = [
  [1, '王建军（水电师傅）', '13916880017'],
  [1, '李晓燕', '13816880241'],
  [1, '欧阳明轩', ''],
  [2, '上海安居易房产经纪有限公司', '13716880352'],
  [2, '锦绣&滨江业主委员会', '13616880466'],
]

/**
 * The third field is a position in contacts, counted from 0.
 */
const entries: [daysAgo: number, type: 1 | 2, contact: number, amount: string, memo: string][] = [
  [33, 2, 0, '320', '上门更换厨房龙头，现金垫付'],
  [18, 1, 3, '1500', '客户介绍费'],
  [9, 2, 4, '86.5', '楼道张贴材料'],
  [2, 2, 1, '45', ''],
]

export function fill(sample: Sample) {
  // Copies today before ago moves the sample's date, so that each offset counts from the same day.
  const { today, world } = sample
  const ago = (days: number) => {
    sample.at(addDays(today, -days))
    return sample.today
  }
  const companies = ['company.main', 'company.second'].map((key) => sample.id(key))
  const accountsOf = (company?: string) => world.by('RentAccount', 'fkCompanyId', company)

  // Neither of these may be account.main, since a transfer from an account to itself is refused.
  const [spare, collecting] = accountsOf(companies[0])
  for (const [days, transferAmount, commit, memo, status] of transfers) {
    const financeTime = ago(days)
    // Odd offsets pay into collecting and even ones into spare: 75 gives collecting, 44 gives
    // spare.
    const sides = { fromFkAccountId: sample.id('account.main'), toFkAccountId: (days % 2 ? collecting : spare)!.id }
    const transfer = { type: '2', financeTime, fkCompanyId: companies[0], ...sides, transferAmount, commit, memo }
    sample.call(leaseApi.addTransfer, { ...transfer, picPaths: voucher, status })
  }

  /** The bank's balances equal the books, except for one account on one day. */
  for (let days = 60; days > 0; days -= 3) {
    // The companies take turns, as a step of 3 switches between even and odd: 60 is the first
    // company's, 57 the second's.
    const fkCompanyId = companies[days % 2]
    // This has to run before the balances are read, since ago sets sample.today. The minutes stay
    // between 10 and 49, such as 17:30 for 60 days and 17:27 for 57.
    const reconcileDate = `${ago(days)} 17:${10 + (days % 40)}:00`
    // Nine days ago, the second company's first account gets 3 less than its books say.
    const accountFormList = accountsOf(fkCompanyId).map((account, index) => ({
      fkAccountId: account.id,
      surplusBank: minus(balance(world, account, sample.today), days === 9 && !index ? 3 : 0),
      picPaths: voucher,
    }))
    sample.call(leaseBaseApi.addDayAccount, { fkCompanyId, reconcileDate, accountFormList })
  }
  const reopened = world.all('RentReconcile').at(-1)!
  // Writes the state directly, since adding or updating a comparison sets it to pending.
  world.put('RentReconcile', reopened.id, { status: reconcileStates.reopened })
  sample.mark('reconcile.reopened', reopened.id)

  // The loop above ended 3 days ago. Contacts must exist before the oldest entry, which is 33 days
  // old.
  ago(60)
  const known = contacts.map(([objectType, name, tel]) =>
    sample.call(mobileApi.addEmpContact, { objectType, name, tel }),
  )
  for (const [days, type, index, amount, memo] of entries) {
    const { id, name, tel, objectType } = known[index]
    const contact = { objectType, fkContactId: id, fkContactName: name, fkContactTel: tel }
    // The entries of 33 and 18 days ago get a picture, those of 9 and 2 days none.
    const picPaths = days > 10 ? voucher : undefined
    sample.call(mobileApi.addIncome, { type, ...contact, amount, finaceTime: `${ago(days)} 10:25:00`, picPaths, memo })
  }
  sample.at(today)
}
