// @vitest-environment node
import { readdirSync, readFileSync } from 'node:fs'
import { expect, test } from 'vitest'
import { appApi } from '../src/api/appApi'
import { leaseApi } from '../src/api/leaseApi'
import { leaseBaseApi } from '../src/api/leaseBaseApi'
import { workOvertimeApi } from '../src/api/workOvertimeApi'
import { followingContract } from '../src/features/contracts/record'
import { openService } from '../tests/service'

/** The fields of these records that have an input in some templates, or in those of whole folders. */
function filledIn(records: string[], ...places: string[]) {
  // A folder is read without its subfolders, and files other than templates are dropped. A path
  // that ends in .vue is taken as it is.
  const templates = places
    .flatMap((place) =>
      place.endsWith('.vue') ? place : readdirSync(`src/${place}`).map((file) => `${place}/${file}`),
    )
    .filter((file) => file.endsWith('.vue'))
    .map((file) => readFileSync(`src/${file}`, 'utf8'))
  // Matches v-model="form.memo", :model-value="form.memo" and v-model:value="form.memo", and
  // captures the record and the field. Of a longer path such as form.a.b it takes just the first
  // field, a.
  const models = templates.flatMap((text) => [...text.matchAll(/model(?:-value|:\w+)?="(\w+)\.(\w+)/g)])
  // A field bound in several templates counts once, at its first place. That place is the index
  // from which its value is made.
  return [...new Set(models.flatMap(([, record, field]) => (records.includes(record!) ? field! : [])))]
}

/** A valid and different value for each field. No fee is higher than its amount. */
const answers = (fields: string[]) =>
  Object.fromEntries(
    fields.map((field, at) => {
      if (/Type$/.test(field)) return [field, '1']
      // The index becomes the day, so a field at index 3 gets 2026-12-13. Beyond index 21 the day
      // would pass 31 and the date would be invalid.
      if (/(Date|Time)$/.test(field)) return [field, `2026-12-${10 + at}`]
      if (/DayVal$/.test(field)) return [field, `${10 + at}`]
      // Text fields get their own name and index, such as "memo 4". Others are taken for amounts,
      // which fall with the index: 95 at index 4, 94 at the next.
      return [field, /memo|desc|active|paths|code|email|no$/i.test(field) ? `${field} ${at}` : `${99 - at}`]
    }),
  )
/**
 * Forms hold strings where stored records may hold numbers, so both 95 and "95" have to compare as
 * "95".
 */
const texts = (record: object) => Object.fromEntries(Object.entries(record).map(([key, value]) => [key, String(value)]))

const contracts = {
  lease: {
    known: 'lease.main',
    folder: 'pagesB/rentContarct',
    optionUseFlag: 1,
    renews: 'reletAgreementId',
    detail: leaseApi.detailRentAgreement,
    plan: leaseApi.createAgreenPrevBill,
    add: leaseApi.addRentAgreement,
  },
  owner: {
    known: 'contract.main',
    folder: 'pagesB/delegateContarct',
    optionUseFlag: 2,
    renews: 'reletContractId',
    detail: leaseApi.detailRentContract,
    plan: leaseApi.createPrevBill,
    add: leaseApi.addRentContract,
  },
}

test.each(['lease', 'owner'] as const)(
  'a contract stores all values of its form, and so does its renewal (%s)',
  async (side) => {
    const { ask, id } = await openService()
    const { known, folder, optionUseFlag, renews, detail, plan, add } = contracts[side]
    const save = (form: object) => {
      // The bills are planned from the same form that is then saved, so they fit its term and
      // amounts. Reading the contract back by its new id shows what was stored, not what was sent.
      const { id: reqId } = ask(add, { ...form, billFormList: ask(plan, form) })
      return ask(detail, { reqId })
    }
    const room = ask(leaseApi.listOptionHouseList, { optionUseFlag, fkCompanyId: id('company.main') }).at(-1)
    const housingFormList = [{ fkHousingId: room.id, fkHousingName: room.houseNo, fkHousingSize: room.houseSize }]
    const term = { begDate: '2026-12-22', endDate: '2029-12-21', signDate: '2026-12-21' }
    // The term comes last, since generated dates depend on the order of fields and needn't put the
    // beginning before the end.
    const said = { ...answers(filledIn(['contract', 'lease'], 'features/contracts', folder)), ...term }
    // Later parts win: the known contract supplies what the templates don't ask for, then its room
    // is replaced, and the answers override the rest.
    const stored = save({ ...ask(detail, { reqId: id(known) }), fkPredId: '', housingFormList, ...said })
    expect(texts(stored)).toMatchObject(said)

    const anew = { endDate: '2031-12-21', signDate: '2026-12-23', priceIssue: '77' }
    // What a renewal doesn't take over from the first contract. It begins on 2029-12-22, the day
    // after the old end, and the free months, delay and commission start from zero or empty.
    const once = {
      begDate: '2029-12-22',
      freeMonthNum: '0',
      begDateAfterDayNum: '0',
      commAmount: '0',
      commAmountDesc: '',
    }
    const renewal = save({ ...followingContract(stored), ...anew, [renews]: stored.id })
    // The order matters here, too: begDate is in both the old values and the reset ones, and the
    // later one is expected. The new end, signing date and price override the old ones last.
    expect(texts(renewal)).toMatchObject({ ...said, ...once, ...anew })
  },
)

const { addRentOtherBillNew, getDetailRentOtherBill, addRentNovationBill, getDetailRentNovationBill } = leaseBaseApi
const { addRentLend, getDetailRentLend } = leaseBaseApi
const { addPredetermineHome, selectPredetermineDetails, addRepair, getRentRepairReportDetails } = appApi
const { addRentInvoiceApply, getDetailRentInvoiceApply } = workOvertimeApi

test.each([
  ['RentOtherBill', addRentOtherBillNew, getDetailRentOtherBill, ['features/requests']],
  ['RentNovationBill', addRentNovationBill, getDetailRentNovationBill, ['features/requests', 'pagesB/decoration/base']],
  ['RentInvoiceApply', addRentInvoiceApply, getDetailRentInvoiceApply, ['pagesC/ticket']],
  ['RentLend', addRentLend, getDetailRentLend, ['features/loans/LoanTerms.vue', 'pagesC/borrow/add.vue']],
  ['PredetermineHome', addPredetermineHome, selectPredetermineDetails, ['pagesA/previewHouse']],
  ['RentRepairReport', addRepair, getRentRepairReportDetails, ['pagesA/handleRepaire/add.vue']],
] as const)('a record stores all values of its form (%s)', async (kind, add, detail, folders) => {
  const { ask, id, w } = await openService()
  // Values that the forms' text inputs may not supply, such as ids of existing records. Where a
  // template does bind one of these fields, the generated answer replaces it.
  const picked = {
    status: 1,
    type: 2,
    fkCompanyId: id('company.main'),
    objPersonId: w.all('RentPeople')[0]!.id,
    fkFeeItemId: w.by('RentFeeItem', 'name', '日常维修')[0]!.id,
    housingIds: [id('room.vacant')],
    fkHousingId: id('room.vacant'),
    ccName: '身份证',
  }
  const said = answers(filledIn(['form', 'line', 'loan'], ...folders))
  // Fields of the form and of its fee lines were collected together, so they are sent both at the
  // top and as a single line.
  ask(add, { ...picked, ...said, feeFormList: [said] })
  // The new record is the last of its kind, which saves relying on what the different endpoints
  // return.
  expect(texts(ask(detail, { reqId: w.all(kind).at(-1)!.id }))).toMatchObject(said)
})
