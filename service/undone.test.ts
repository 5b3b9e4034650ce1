// @vitest-environment node
import { expect, test } from 'vitest'
import { appApi } from '../src/api/appApi'
import type { Endpoint } from '../src/api/endpoints'
import { leaseApi } from '../src/api/leaseApi'
import { leaseBaseApi } from '../src/api/leaseBaseApi'
import { newfunctionApi } from '../src/api/newfunctionApi'
import { openService } from '../tests/service'
import { servedEndpoints } from './kernel/serve'
import { amounts, bills } from './model/bills'

/**
 * With `eager` the modules are imported at once, so `lists` can be built below without waiting.
 * Each maps its export, such as `leaseApi`, to its endpoints.
 */
const modules = import.meta.glob<Record<string, Record<string, Endpoint>>>('../src/api/*Api.ts', { eager: true })
/**
 * Matched against the endpoint's name, not its path, and only at the beginning:
 * `getPageListRentHousingBill` counts as a read, `addNotice` doesn't.
 */
const reads = /^(get|list|static|query|find|cartogram|operate|finance|tax|accumulate|cost|fan|deposit|novation)/
/** Answers that may differ: logs show both the action and its undoing, and each file has a name of its own. */
const told = /Log$|Excel|^getRentHousingRenovationLog/
const lists = Object.values(modules)
  .flatMap((module) => Object.values(module).flatMap((api) => Object.entries<Endpoint>(api)))
  .filter(([name]) => reads.test(name) && !told.test(name))
/**
 * One service for the whole file: the deeds run in order, each on the records that those before it
 * have left. Therefore each takes a snapshot of its own first.
 */
const service = await openService()
/** Sends a request that has to succeed, since a refused one would change nothing either. */
function ask(endpoint: Endpoint<any>, body: object) {
  const { code, msg, data } = service.answer(endpoint, body)
  // Comparing the pair rather than the code alone puts the service's message into the failure. The
  // code has to be the number 200, and a missing message fails as well.
  expect([code, msg]).toEqual([200, expect.anything()])
  return data
}
const { id, w } = service
/**
 * The service itself answers as the administrator, so `ask` speaks for the same person as
 * `people.admin`.
 */
const people = { admin: service, member: service.signIn('member') }
/**
 * One question serves all lists. The large page lets a changed row be noticed even if it isn't
 * among the first few.
 */
const question = { yearMonth: '2026', billYear: 2026, year: 2026, timeType: 3, pageNo: 1, pageSize: 500 }

/** The answers of all lists, counts and reports to an administrator and to a colleague. */
function everything() {
  // Filled inside `askAll` but declared outside it, so the answers outlive the error that ends it.
  const said = new Map<string, string>()
  /** Leaves out what no page shows: revisions, former values, and whether an empty field is there. */
  const shown = (key: string, value: unknown) =>
    /^(revision|seen|was|roomsLeft|vacated|handedBy)$/.test(key) || value === '' ? undefined : value
  const askAll = () => {
    for (const who of ['admin', 'member'] as const) {
      const { answer } = people[who]
      // An endpoint without a handler adds nothing. One with several parts is asked once for each,
      // with the codes of that part.
      for (const [name, endpoint] of lists)
        for (const { handler } of servedEndpoints.get(`${endpoint.method} ${endpoint.path}`)?.parts ?? []) {
          // A code may be a single value or a list, of which the first is taken: `{ type: [3, 4]
          // }` gives `['type', 3]`.
          const codes = Object.entries(handler.codes ?? {}).map(([key, code]) => [key, [code].flat()[0]])
          // The codes are spread last, so that they replace a general value such as `timeType: 3`.
          const body = { ...question, ...Object.fromEntries(codes) }
          // The key starts with the endpoint's name, on which the `own` patterns rely, as in
          // "getPredetermineList status,1 member". `shown` drops a field from the JSON by
          // returning undefined for it.
          said.set([name, ...codes, who].join(' '), JSON.stringify(answer(endpoint, body), shown))
        }
    }
    throw new Error('only asked')
  }
  // An error from a handler has another message and fails the test here, instead of passing off
  // half a snapshot as a whole one.
  expect(() => service.does(askAll)).toThrow('only asked')
  return said
}

/** A year's lease of some rooms, as its form sends it. */
function lease(room: string, terms: object = {}) {
  const {
    id: fkHousingId,
    houseNo: fkHousingName,
    houseSize: fkHousingSize,
    fkCompanyId,
  } = w.need('RentHousing', id(room))
  // `terms` is spread last, so a caller can replace any of these values or add one, as the deed
  // with `fkPredId` does.
  const form = {
    begDate: '2026-12-01',
    endDate: '2027-11-30',
    signDate: '2026-12-01',
    deposit: '6000',
    periodVal: 3,
    periodUnit: '1',
    priceIssue: '3000',
    payConfigType: '1',
    configDelayDay: '7',
    payConfigValDayType: '1',
    payConfigValDay: '5',
    fkCompanyId,
    fkTenantId: id('tenant.main'),
    fkTenantName: w.need('RentTenant', id('tenant.main')).name,
    housingFormList: [{ fkHousingId, fkHousingName, fkHousingSize }],
    ...terms,
  }
  // The inner call runs first: the service answers the form with its bills, and these are then
  // sent along with the same form.
  return ask(leaseApi.addRentAgreement, { ...form, billFormList: ask(leaseApi.createAgreenPrevBill, form) })
    .id as string
}
function reserve(room: string) {
  // The same tenant as in `lease`, so a draft that follows a reservation is in the name of the one
  // who reserved.
  const { name, tel, idno, idname } = w.need('RentTenant', id('tenant.main'))
  return ask(appApi.addPredetermineHome, {
    housingIds: [id(room)],
    predetermineName: name,
    phone: tel,
    ccName: idname,
    ccCode: idno,
    collectionCycle: '年付',
    moonRent: '9800',
    deposit: '5000',
    collectionMoney: '5000',
    collectionTime: '2026-12-22',
    lastSettleInTime: '2026-12-30',
  }).id as string
}

/** Actions that are undone again. Cancelled requests stay on their own list, and messages in theirs. */
const deeds: [name: string, run: () => void, own?: RegExp][] = [
  [
    'a reservation is made and cancelled',
    () => void ask(appApi.cancelPredetermine, { id: reserve('room.vacant') }),
    /^getPredetermineList/,
  ],
  [
    'a reservation of a room whose tenant leaves is cancelled',
    () => void ask(appApi.cancelPredetermine, { id: reserve('room.notRenewing') }),
    /^getPredetermineList/,
  ],
  ['a draft is entered and deleted', () => void ask(leaseApi.deleteRentAgreement, { reqId: lease('room.vacant') })],
  [
    'who has reserved signs a draft, and then neither',
    () => {
      // The draft carries the id of the reservation, so the two are undone in reverse order: first
      // the draft, then what it refers to.
      const fkPredId = reserve('room.vacant')
      ask(leaseApi.deleteRentAgreement, { reqId: lease('room.vacant', { fkPredId }) })
      ask(appApi.cancelPredetermine, { id: fkPredId })
    },
    /^getPredetermineList/,
  ],
  [
    'a tenant has left, and has not',
    () => {
      // Both calls mean the same room, the first as `reqId`, the second as `houseId`.
      ask(leaseApi.setAgreementStatusRentHousing, { reqId: id('room.let') })
      ask(leaseApi.editAgreementStatus, { houseId: id('room.let') })
    },
  ],
  [
    'a lease ends today, and goes on',
    () => {
      ask(leaseApi.updateRentAgreementStatus, { reqId: id('lease.main'), status: 3, abortDate: '2026-12-22' })
      // Sent without an `abortDate`. The lists agree again only if no trace of the one given above
      // is left in them.
      ask(leaseApi.updateRentAgreementStatus, { reqId: id('lease.main'), status: 2 })
    },
  ],
  [
    'an owner’s contract ends, and goes on',
    () => {
      ask(leaseApi.updateRentContractStatus, { reqId: id('contract.main'), status: 3, abortDate: '2026-12-20' })
      ask(leaseApi.updateRentContractStatus, { reqId: id('contract.main'), status: 2 })
    },
  ],
  [
    'money is registered and withdrawn',
    () => {
      // More than 9 must be open, so that the payment of 5 leaves over 4: the bill is partly paid
      // in between, but not settled.
      const bill = bills(w, {}, ['RentAgreementBill']).find((one) => one.counts && amounts(w, one).open > 9)!
      const form = { fkAgreementBillId: bill.doc.id, payDate: w.today, planAmount: 5 }
      ask(leaseApi.saveRentAgreementBillPayNew, form)
      // Relies on the payment just registered being the last one of its bill, which may have
      // earlier ones.
      ask(newfunctionApi.agreementBillPayCancel, { reqId: w.by('Payment', 'billId', bill.doc.id).at(-1)!.id })
    },
  ],
  [
    'colleagues are told something, and it is deleted',
    () => {
      const notice = { title: '全员加薪10%', content: '自明年起', expireDate: '2027-01-31' }
      ask(leaseApi.deleteNotice, { reqId: ask(leaseApi.addNotice, notice).id })
    },
  ],
  [
    'colleagues are told something that is put right',
    () => {
      const notice = w.all('RentNotice').at(-1)!
      // Reads the record afresh for each correction, so the second one builds on what the first
      // has saved, and only the text differs.
      const correct = (content: string) => ask(leaseApi.updateNotice, { ...w.need('RentNotice', notice.id), content })
      correct('全员加薪10%')
      // Needs `notice` to hold the text from before the first correction still.
      correct(notice.content)
    },
  ],
  [
    'a tenant does not renew, and does',
    () => {
      const fkHousingId = id('room.let')
      ask(leaseBaseApi.addRentHousingBill, { fkHousingId, applyAgreementStatus: 4, status: 2 })
      // Takes the first row of the list for the bill that was just entered, so that one has to
      // come before any others.
      const [{ id: bill }] = ask(leaseBaseApi.getPageListRentHousingBill, { status: 1, queryType: 20 })
      ask(leaseBaseApi.auditRentHousingBill, { status: 3, ids: [bill] })
      ask(leaseApi.editAgreementStatus, { houseId: fkHousingId })
    },
    /^getPageListRentHousingBill|Decision|Audit/,
  ],
  [
    'a loan is entered and deleted',
    () => {
      const form = {
        type: 1,
        fkCompanyId: id('company.main'),
        objPersonId: id('owner.main'),
        objPersonType: 5,
        begDate: '2026-12-01',
        applyAmount: 4000,
        monthVal: 4,
        rateYear: 3,
        repayMethod: 1,
        billDayVal: 10,
      }
      ask(leaseBaseApi.deleteRentLend, { reqId: ask(leaseBaseApi.addRentLend, form).id })
    },
  ],
  [
    'somebody hands over to a colleague, who hands it back',
    () => {
      // somebody with many records of their own
      const [giver, heir] = [id('staff.leasing'), w.member!.id]
      ask(newfunctionApi.empdataToOtheremp, { fkEmpIdsource: giver, fkEmpIdTraget: heir })
      // The same call with the two ids swapped. The heir is the administrator's own membership, so
      // both sides of the handover show in the snapshots.
      ask(newfunctionApi.empdataToOtheremp, { fkEmpIdsource: heir, fkEmpIdTraget: giver })
    },
  ],
  [
    'the founder hands over the team, and gets it back',
    () => {
      const [founder, heir] = [people.admin, people.member]
      for (const [from, to] of [
        [founder, heir],
        [heir, founder],
      ] as const) {
        // Each direction needs a code of its own, requested by the one who hands over. It is then
        // read from the store as the newest `Code` record.
        from.answer(newfunctionApi.getCode, { applyType: 20 })
        const form = { fkEmpIdsource: from.w.member!.id, fkEmpIdTraget: to.w.member!.id }
        const { code: smdCode } = w.root.all('Code').at(-1)!
        // `ask` would speak for the administrator both times, but on the way back it is the
        // colleague who hands over.
        expect(from.answer(newfunctionApi.empdataToOtheremp, { ...form, smdCode }).msg).toBe('操作成功')
      }
    },
    /^getMessage|^getDealListShowFunItem/,
  ],
]

// a colleague is sent to a repair, under the name that tenants use
ask(appApi.updateRentRepairReportToMai, {
  reqId: w.by('RentRepairReport', 'status', 1)[0]!.id,
  miName: '陈师傅',
  miPhone: w.need('EnterpriseEmp', id('staff.leasing')).mobile,
})

test.each(deeds)('%s: all lists, counts and reports are as before', (_, run, own) => {
  const before = everything()
  run()
  const after = everything()
  // Goes through the earlier answers, so one that is missing afterwards counts as changed too.
  // Lists that match `own` may differ, and a deed without `own` excuses none.
  const changed = [...before].filter(([name, said]) => !own?.test(name) && after.get(name) !== said)
  // Compares names only, so that a failure shows which lists have changed and not their long JSON.
  expect(changed.map(([name]) => name)).toEqual([])
})
