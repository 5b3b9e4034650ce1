// @vitest-environment node
import { expect, test } from 'vitest'
import { appApi } from '../src/api/appApi'
import { leaseApi } from '../src/api/leaseApi'
import { openService } from '../tests/service'
import { billOf } from './model/bills'
import { isOverdue } from './model/dues'

/**
 * Checks that something with a deadline still holds on its last day, 2026-12-24, and no longer on
 * the day after. A case names a record, the fields that give it this last day, and a check, which
 * the test runs on both days after storing the fields. The cases share one service, so stored
 * fields and the clock stay as the previous case left them.
 */
type Row = Record<string, any>
const service = await openService()
const { ask, does, id, w } = service
const [today, tomorrow] = ['2026-12-24', '2026-12-25']
const reservation = id('reservation.late')
const [bill] = w.all('RentContractBill')
const hasRow = (rows: Row[], name: string) => JSON.stringify(rows).includes(name)

/** Things that are valid until the end of a day, with a check for each. */
const cases: [name: string, fields: [kind: string, id: string, fields: object], holds: () => boolean][] = [
  [
    'a notice is shown',
    ['RentNotice', w.all('RentNotice')[0]!.id, { title: '只到今天', expireDate: today }],
    () => hasRow(ask(leaseApi.listShowNotice), '只到今天'),
  ],
  [
    'whoever has reserved a room can come',
    ['PredetermineHome', reservation, { lastSettleInTime: today }],
    () => !ask(appApi.selectPredetermineDetails, { id: reservation }).cancelTag,
  ],
  [
    'a bill is in time',
    ['RentContractBill', bill!.id, { payDateCreate: today }],
    () => !isOverdue(w, billOf(w, bill!.id)),
  ],
  [
    'a lease has more than a month',
    ['RentAgreement', id('lease.main'), { endDate: '2027-01-25' }],
    () => !hasRow(ask(leaseApi.listRentAgreementNew, { status: 2, conStatus: 1, daysPre: 1 }), id('lease.main')),
  ],
]

test.each(cases)('%s until the end of the last day, and not on the next', (_, [kind, id, fields], holds) => {
  does(() => w.put(kind, id, fields))
  // Results are compared by position, so the earlier day comes first. The lease ends on
  // 2027-01-25, which is a month and a day after the first date but exactly a month after the
  // second.
  const held = [today, tomorrow].map((day) => {
    w.clock.set(day)
    return holds()
  })
  expect(held).toEqual([true, false])
})
