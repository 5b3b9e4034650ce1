/*
 * Gathers owners' bills of later months into example sheets and takes each sheet as far as its
 * step asks. `gather` saves a sheet through the endpoint, then decides on the document and on its
 * payments directly in the model. The bills are fetched once per bill type and taken off the list
 * batch by batch, so no row is used for two sheets. `sample.at` sets the day of each sheet and
 * returns to today at the end.
 */
import dayjs from 'dayjs'
import { leaseApi } from '../../../src/api/leaseApi'
import type { Sample } from '../../kernel/sample'
import { decideDocument } from '../../model/approvals'
import { decidePayments } from '../../model/payments'

/** how far a sheet has come */
const steps = ['draft', 'pending', 'rejected', 'agreed', 'audit', 'book', 'review', 'done'] as const
type Step = (typeof steps)[number]
type Item = Record<string, any>

export const voucher = 'upload/bill/voucher.svg'

/** Sheets of owners' bills of later months, in every state. Bills of the next weeks are left for the boards. */
export function fillSheets(sample: Sample) {
  const { today, world } = sample
  const month = (add: number) => dayjs(today).add(add, 'month')
  // Makes one call per month, from two to five months ahead, and joins the lists in that order.
  const items = (billType: number): Item[] =>
    [2, 3, 4, 5].flatMap((add) =>
      sample
        .call(leaseApi.getSelListRentContractBillPayOther, {
          billType,
          billYearMonth: month(add).format('YYYY-MM'),
          fkCompanyId: sample.id('company.second'),
        })
        .flatMap(({ list }: { list: Item[] }) => list),
    )

  function gather(what: string, billType: number, step: Step, rows: Item[], ago: number) {
    // `splice` returns an empty batch once the bills run out; then neither a sheet nor its mark is
    // made.
    if (!rows.length) return
    sample.at(dayjs(today).subtract(ago, 'day').format('YYYY-MM-DD'))
    // The first row can speak for the whole batch, as the rows were all requested for one company.
    const [{ fkCompanyId, fkCompanyName }] = rows as [Item]
    const childList = rows.map((row) => ({ ...row, id: row.fkContractBillPayId, newAmount: row.payAmount, memo: '' }))
    const fields = { dataType: 210, operaType: 2, saveType: 1, billType, objPersonType: 5, fkCompanyId, fkCompanyName }
    const status = step === 'draft' ? 1 : 2
    sample.call(leaseApi.saveCollectProperty, { summaryName: what, ...fields, childList, status })
    // Relies on the sheet saved just now being the last in the world.
    const { id } = world.all('RentCollect').at(-1)!
    sample.mark(`sheet.${billType}.${step}`, id)
    // Drafts and pending sheets (positions 0 and 1) get no decision.
    if (steps.indexOf(step) < 2) return
    decideDocument(world, 'RentCollect', id, {
      agree: step !== 'rejected',
      memo: step === 'rejected' ? '请核对房源面积' : '',
    })
    // Reads the day from the world again; `today` above was taken before `sample.at` moved it.
    const cash = { cashDate: sample.world.today, fkAccountId: sample.id('account.second'), picPaths: voucher }
    // Pairs a payment stage with the first step that needs it decided. For 'book', the stages
    // 'held' and 'audit' are passed; for 'agreed' or 'rejected', none is.
    for (const [stage, reached] of [
      ['held', 'audit'],
      ['audit', 'book'],
      ['book', 'review'],
      ['review', 'done'],
    ] as const)
      if (steps.indexOf(step) >= steps.indexOf(reached)) decidePayments(world, stage, [id], { agree: true, ...cash })
  }

  const rents = items(2)
  const sizes: [Step, number][] = [
    ['done', 3],
    ['review', 2],
    ['book', 2],
    ['audit', 2],
    ['agreed', 3],
    ['pending', 2],
    ['rejected', 1],
    ['draft', 2],
  ]
  // The sheets are dated 16 days ago for the first down to 2 days ago for the eighth, and use up
  // to 17 bills.
  for (const [index, [step, size]] of sizes.entries())
    gather(`梧桐里春季租金第${index + 1}批`, 2, step, rents.splice(0, size), 16 - 2 * index)
  const fees = items(3)
  for (const [index, step] of (['done', 'book', 'pending', 'rejected', 'draft'] as const).entries())
    gather(`梧桐里春季物业费第${index + 1}批`, 3, step, fees.splice(0, 2), 10 - 2 * index)
  sample.at(today)
}
