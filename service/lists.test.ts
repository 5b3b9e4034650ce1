// @vitest-environment node
import { expect, test } from 'vitest'
import { appApi } from '../src/api/appApi'
import { deviceApi } from '../src/api/deviceApi'
import type { Endpoint } from '../src/api/endpoints'
import { extraBillApi } from '../src/api/extraBillApi'
import { leaseApi } from '../src/api/leaseApi'
import { leaseBaseApi } from '../src/api/leaseBaseApi'
import { loginApi } from '../src/api/loginApi'
import { mobileApi } from '../src/api/mobileApi'
import { newfunctionApi } from '../src/api/newfunctionApi'
import { workOvertimeApi } from '../src/api/workOvertimeApi'
import { sum } from '../src/utils/money'
import { openService } from '../tests/service'
import { isGiven } from './kernel/kind'
import { sides } from './model/contractBills'
import { roomNames } from './model/rooms'

type Row = Record<string, any>

/** The filters of each list. A new list, or a new filter of one, needs a line here. */
const lists: [endpoint: Endpoint<any>, filters: string, query?: object][] = [
  [leaseApi.listRentAgreementNew, 'fkCompanyId fkDefEmpId status'],
  [leaseApi.getPageListRentContractNew, 'fkCompanyId fkDefEmpId status'],
  [leaseApi.listRentContract, 'fkCompanyId fkEnterpriseEmpId status'],
  [leaseApi.listOwner, 'fkEnterpriseEmpId'],
  [leaseApi.listRenter, 'fkEnterpriseEmpId'],
  [leaseApi.listHouse, 'fkCompanyId fkBuildingId'],
  [leaseApi.listOptionHouseList, 'fkBuildingId'],
  [leaseApi.listProject, 'fkCompanyId'],
  [leaseApi.listFiliale, 'type'],
  [leaseApi.listFreeItem, 'type'],
  [leaseApi.listShowFreeItem, 'type'],
  [leaseApi.listFundAccount, 'fkCompanyId'],
  [leaseApi.listTransfer, 'fkCompanyId status'],
  [leaseApi.listInvest, 'fkCompanyId fkAccountId'],
  [leaseApi.getPageListAuditCollect, 'fkCompanyId billType'],
  [appApi.getPredetermineList, 'status'],
  [appApi.getPageStaticFlowByYM, 'fkCompanyId fkAccountId inOutType days'],
  [appApi.financeReportFormsByDetail, 'fkCompanyId fkAccountId days'],
  [extraBillApi.getPageListRentOtherBillPay, 'fkCompanyId objPersonId type'],
  [extraBillApi.getPageListRentNovationBillPay, 'fkCompanyId objPersonId'],
  [extraBillApi.getPageListRentNovationBill, 'fkCompanyId days', { queryType: 60 }],
  [leaseBaseApi.getPageList, 'fkCompanyId objPersonId', { status: 0 }],
  [leaseBaseApi.getPageList, 'fkCompanyId objPersonId', { status: 1 }],
  [leaseBaseApi.getPageListFlow, 'fkCompanyId objPersonId type'],
  [leaseBaseApi.getPageListRentOtherFlow, 'fkCompanyId objPersonId inOutType', { queryType: 41 }],
  [leaseBaseApi.getPageListRentNovationFlow, 'fkCompanyId fkProjectId days', { queryType: 40 }],
  [leaseBaseApi.getPageListRentNovationFlow, 'fkCompanyId objPersonId', { queryType: 41 }],
  [leaseBaseApi.getPageListRentLendFlow, 'fkCompanyId objPersonId inOutType', { queryType: 41 }],
  [leaseBaseApi.getPageListRentLendBill, 'fkCompanyId objPersonId', { queryType: 40 }],
  [leaseBaseApi.getPageListRentLend, 'fkCompanyId objPersonId type status'],
  [workOvertimeApi.getLendListByObj, 'fkCompanyId type'],
  [leaseBaseApi.getPageListRentHousingBill, 'fkCompanyId status', { queryType: 10 }],
  [leaseBaseApi.getShowPannelStaticAgreementBill, 'fkCompanyId'],
  [leaseBaseApi.getShowPannelStaticContractBill, 'fkCompanyId billType'],
  [leaseBaseApi.getPageStaticAgreementBillItemDetail, 'fkCompanyId fkBuildingId days'],
  [leaseBaseApi.getPageStaticContractBillByAllBuildDetail, 'fkCompanyId fkBuildingId days'],
  [leaseBaseApi.getPageStaticInvoiceApplyItemDetail, 'fkCompanyId invoiceType'],
  [leaseBaseApi.getPageStaticRentReconcileList, 'fkCompanyId fkAccountId days'],
  [leaseBaseApi.getWageGroupByTimeNotFinal, 'fkCompanyId'],
  [leaseBaseApi.getWageGroupByTimeyesFinal, 'fkCompanyId'],
  [leaseBaseApi.getDetailStaticFeeItemByCompany, 'fkCompanyId fkAccountId inOutType days'],
  [newfunctionApi.getThisMonthFlow, 'fkCompanyId fkBuildingId fkAccountId'],
  [mobileApi.listVisit, 'status'],
]

/** Lists that show only the user's own records, with the field that says whose they are. */
const own: [endpoint: Endpoint<any>, kind: string, owner: string, query?: object][] = [
  [mobileApi.listExpense, 'RentOtherBill', 'objPersonId'],
  [mobileApi.listIncome, 'Finance', 'empId'],
  [mobileApi.listAttend, 'Attendance', 'memberId'],
  [workOvertimeApi.getListRentInvoiceApplyByMY, 'RentInvoiceApply', 'createId'],
  [appApi.getRepairListByTenantId, 'RentRepairReport', 'reporterId', { status: 1 }],
]

/**
 * Opened while the module loads, not in a hook, because `named` below already needs ids and a bill
 * from it, and `searches` the team.
 */
const service = await openService()
const { w, does, id } = service

/** Answers with the parties of a lease or an owner's contract, besides `lists`. */
const named: [endpoint: Endpoint<any>, query?: object][] = [
  [leaseApi.detailRentAgreement, { reqId: id('lease.main') }],
  [leaseApi.detailRentContract, { reqId: id('contract.main') }],
  [leaseApi.getListTenantAgreement, { reqId: id('tenant.main') }],
  [leaseApi.getListOwnerContract, { reqId: id('owner.main') }],
  [leaseApi.getPageListBatchOperaData, { operaType: 1, dataType: 101 }],
  [leaseApi.getShowPannelStatic301Agreement, { daysPrev: 24 }],
  [leaseApi.detailHouse, { reqId: id('room.let') }],
  [leaseApi.detailHouse, { reqId: id('room.owner') }],
  [mobileApi.getListAdjustHouse, { ids: [id('room.let')] }],
  [newfunctionApi.getPageListTenantByHouse, { homeId: id('room.let') }],
  [newfunctionApi.getShowPannelStaticAgreementBillNew],
  [newfunctionApi.getSelListRentContractBillPayOther],
  [leaseApi.getSelListRentContractBillPayOther],
  [
    leaseBaseApi.getDetailRentAgreementBill,
    { reqId: w.by('RentAgreementBill', 'contractId', id('lease.main'))[0]!.id },
  ],
  [appApi.statisticsCountAndPersonNewDetailGroupByTime],
  [leaseApi.listFollow, { queryType: 50 }],
  [appApi.detailForFollowOne],
]

/** Returns queries by a filter, of which each row matches exactly one. */
function parts(filter: string, rows: Row[]): Row[] {
  // The ranges adjoin without a gap or overlap, so a row dated from 2000 to 2099 falls into
  // exactly one. The middle range is a single day, which tests that both its ends are included.
  // These parts have no `days` key, so the test compares only their counts and amounts, not single
  // rows.
  if (filter === 'days')
    return [
      { startTime: '2000-01-01', endTime: '2026-12-14' },
      { startTime: '2026-12-15', endTime: '2026-12-15' },
      { startTime: '2026-12-16', endTime: '2099-12-31' },
    ]
  // Ids of all records of the kind are tried, even of those that no row mentions, so a filter that
  // wrongly returns rows for them makes the sum too large. Codes such as `status` have no records
  // and are tried from 1 to 6.
  const others = kinds[filter] ? w.all(kinds[filter]).map(({ id }) => id) : [1, 2, 3, 4, 5, 6]
  // Values found in the rows are added, since a code may lie outside 1 to 6 and `objPersonId` has
  // no entry in `kinds`. The set drops duplicates: a value asked twice would count its rows twice.
  const values = new Set([...rows.map((row) => told(row, filter)).filter(isGiven), ...others])
  return [...values].map((value) => ({ [filter]: value }))
}
/**
 * Kinds of the records that a filter refers to. A new filter by id belongs here if ids without any
 * rows should be tried, too.
 */
const kinds: Record<string, string> = {
  fkCompanyId: 'RentCompany',
  fkBuildingId: 'RentBuilding',
  fkProjectId: 'RentProject',
  fkAccountId: 'RentAccount',
  fkDefEmpId: 'EnterpriseEmp',
  fkEnterpriseEmpId: 'EnterpriseEmp',
}
/** The value of a filter in a row. Flows have their direction in `type`. */
const told = (row: Row, filter: string) => (filter === 'inOutType' ? row.type : row[filter])

// The unfiltered answer is the measure: for each filter, the answers for all its values must have
// the same total count and amount, and no row may show another value than the one asked for.
test('each filter of a list returns only matching rows, and its parts add up to the whole list', () => {
  const fkProjectId = w.all('RentProject')[0]!.id
  // Every one of these bills gets a project, because `parts` asks only for given values: a row
  // without a project would belong to no part, and the sum would fall short.
  does(() => w.all('RentNovationBill').forEach(({ id }) => w.put('RentNovationBill', id, { fkProjectId })))
  for (const [endpoint, filters, query] of lists) {
    const ask = (part: object = {}) => {
      // `data` has to come first, as the default of `recordCount` reads it. Lists that report no
      // amount count as 0, so for them only the number of rows is compared.
      const { data, recordCount = data.length, recordAmount = 0 } = service.answer(endpoint, { ...query, ...part })
      return { part, rows: data as Row[], count: recordCount as number, amount: recordAmount as number }
    }
    // Asked before the parts, since its rows also supply values to filter by.
    const all = ask()
    for (const filter of filters.split(' ')) {
      const name = `${endpoint.path} by ${filter}`
      const found = parts(filter, all.rows).map(ask)
      // The sums show rows that are lost as well as rows found twice: if one of 5 rows matched two
      // values, the parts would add up to 6.
      const whole = [sum(found.map(({ count }) => count)), sum(found.map(({ amount }) => amount))]
      expect(whole, name).toEqual([all.count, all.amount])
      // A row that doesn't show the field falls back to the value asked for and passes; for such
      // rows only the sums above tell. Both sides are compared as text, so that 1 and '1' are
      // equal.
      const wrong = found.flatMap(({ part, rows }: { part: Row; rows: Row[] }) =>
        rows.filter(
          (row) => isGiven(part[filter]) && String(told(row, filter) ?? part[filter]) !== String(part[filter]),
        ),
      )
      expect(wrong, name).toEqual([])
    }
  }
})

test('personal records are in no list of a colleague, even of an administrator', () => {
  const people = [service, service.signIn('member')]
  // Both users become administrators, so that a list which opens up to administrators would show
  // the colleague's records and fail.
  does(() => people.forEach(({ w }) => w.put('EnterpriseEmp', w.member!.id, { adminFlag: 1 })))
  for (const [endpoint, kind, owner, query] of own) {
    // The records are dealt out in turn: those at 0, 2, 4 go to the first user, those at 1, 3, 5
    // to the second. There must be at least two of each kind, or the second user has none.
    does(() => w.all(kind).forEach(({ id }, at) => w.put(kind, id, { [owner]: people[at % 2]!.w.member!.id })))
    const seen = people.map(({ ask }) => {
      const data = ask(endpoint, query)
      // Some answers wrap their rows in `dataList`, others are the rows themselves.
      return (data.dataList ?? data).map(({ id }: Row) => id) as string[]
    })
    // Two empty lists would have nothing in common, either, so each user has to see something
    // before the comparison below means anything.
    expect(Math.min(...seen.map(({ length }) => length)), endpoint.path).toBeGreaterThan(0)
    const both = seen[0]!.filter((id) => seen[1]!.includes(id))
    expect(both, endpoint.path).toEqual([])
  }
})

test('contracts and their bills are shown and found by the current names of their parties', () => {
  // `named` must stay in front, since its answers are picked out below by their position.
  const all = [...named, ...lists.map(([endpoint, , query]) => [endpoint, query] as const)]
  const told = () =>
    all.map(([endpoint, query]) => JSON.stringify(service.ask(endpoint, { keyWord: '更名', ...query })))
  // Without this first round, the answers after the renaming would be computed afresh, and a cache
  // that misses a change of name would go unnoticed.
  told() // fills the caches
  does(() => {
    for (const kind of ['RentTenant', 'RentOwner', 'RentCompany'])
      for (const { id, name } of w.all(kind)) w.put(kind, id, { name: `${name}更名` })
  })
  const corrected = told()
  // Only the answers of `named` must contain the new name. Those of `lists` are compared as a
  // whole in the last step.
  expect(corrected.slice(0, named.length).filter((said) => !said.includes('更名'))).toEqual([])
  // the signed names make no difference
  does(() => {
    // Writes straight to the store, past the checks of `put` and without a new `revision`. The
    // empty names come after `...doc`, so they replace the stored ones.
    for (const { kind, person } of Object.values(sides))
      for (const doc of w.all(kind))
        w.store.write(w.team, kind, { ...doc, name: '', [`${person}Name`]: '', fkCompanyName: '' })
  })
  // With the names in the contracts blank, equal answers mean that the names shown and searched
  // come from the records of the parties.
  expect(told()).toEqual(corrected)
})

/** Lists that are searched, but not filtered by the ids above, or have another key than `keyWord`. */
const searches: [endpoint: Endpoint<any>, key: string, query?: object][] = [
  [appApi.getMessage, 'keyWord'],
  [appApi.entranceguardList, 'keyWord'],
  [leaseApi.listFollow, 'keyWord', { queryType: 50 }],
  [leaseBaseApi.getPageListRentWageBill, 'keyWord', { queryType: 10 }],
  [loginApi.getCompanyUserListNew, 'userName', { fkEnterpriseId: w.team }],
  [mobileApi.listOptionList, 'name'],
  [mobileApi.listNewCompany, 'name'],
]

test('all lists find names and numbers that are typed in another way than stored', () => {
  // The two differ in full-width and plain letters and brackets, in case, accent, the kind of dot
  // and the space. The typed one also lacks the closing bracket, so a part of the name has to be
  // enough.
  const [stored, typed] = ['Ｌò·（7 7）', 'lo・(77']
  const fields = ['name', 'objPersonName', 'predetermineName', 'message']
  does(() => {
    // `w.all` also returns built-in records, which `put` refuses to change; the comparison of
    // teams leaves them out. Empty fields stay empty, so no record gets a name it didn't have.
    for (const kind of w.store.kinds(w.team))
      for (const { id, ...doc } of w.all(kind))
        for (const field of fields)
          if (doc[field] && w.store.place(id)!.team === w.team) w.put(kind, id, { [field]: `${doc[field]}${stored}` })
    // These are records of no team, so they are reached through `w.root`.
    for (const { id, fullName } of w.root.all('Enterprise'))
      w.root.put('Enterprise', id, { fullName: `${fullName}${stored}` })
  })
  const all = [...lists.map(([endpoint, , query]) => [endpoint, 'keyWord', query] as const), ...searches]
  for (const [endpoint, key, query] of all) {
    const ask = (text: string) => service.answer(endpoint, { ...query, [key]: text })
    const { data, recordCount = data.length } = ask(typed)
    // Something has to be found first, since two empty answers would be equal below.
    expect(recordCount, endpoint.path).toBeGreaterThan(0)
    expect(data, endpoint.path).toEqual(ask(stored).data)
  }
})

// The face is searched by its phone number through the parameter `name`, so the field that is read
// and the key that is sent are given separately.
test.each([
  ['a face', deviceApi.faceList, 'phone', 'name', { device_sn: 'RL20260300' }],
  ['a contact', mobileApi.listContact, 'tel', 'tel', {}],
])('%s is found by the last digits of its phone number', (_, endpoint, field, key, query) => {
  const [first] = service.ask(endpoint, query)
  // Exactly one result is expected, so no other entry of the test data may match the same four
  // digits.
  expect(service.ask(endpoint, { ...query, [key]: first[field].slice(-4) })).toEqual([first])
})

test.each([
  [leaseApi.listRentAgreementNew, 'lease.main', 'fkTenant'],
  [leaseApi.getPageListRentContractNew, 'contract.main', 'fkOwner'],
])('the contracts of %s are also found by the signed name, together with the room', (endpoint, contract, person) => {
  const reqId = id(contract)
  // The kind is looked up by id, so that the same steps serve leases and owners' contracts.
  const { kind, doc } = w.find(reqId)!
  does(() => {
    // The contract gets one name and the record of its party another, so each search below can
    // succeed through only one of them.
    w.put(kind, reqId, { [`${person}Name`]: '谢婉婷' })
    w.put(w.find(doc[`${person}Id`])!.kind, doc[`${person}Id`], { name: '朗月（上海）' })
  })
  const room = roomNames(w, doc.housingFormList)
  // The second name is typed with plain brackets but stored with full-width ones. The room is
  // added after a space, so one search has to match words from different places.
  for (const name of ['谢婉婷', '朗月(上海)'])
    expect(JSON.stringify(service.ask(endpoint, { keyWord: `${name} ${room}` }))).toContain(reqId)
})
