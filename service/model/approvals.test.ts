// @vitest-environment node
import { expect, test } from 'vitest'
import type { Endpoint } from '../../src/api/endpoints'
import { leaseBaseApi } from '../../src/api/leaseBaseApi'
import { newfunctionApi } from '../../src/api/newfunctionApi'
import { workOvertimeApi } from '../../src/api/workOvertimeApi'
import { fullRoleId } from '../../src/records/role'
import { openService, type TestService } from '../../tests/service'

/**
 * A function rather than a plain object, since the ids it sends can be looked up only in a team
 * that is already open, while `cases` is built before any test runs.
 */
type Form = (team: TestService) => object
const request: Form = ({ id, w }) => {
  const [person, subject] = [w.all('RentPeople')[0]!, w.by('RentFeeItem', 'name', '日常维修')[0]!]
  const payee = { objPersonId: person.id, objPersonName: person.name, objPersonType: 10 }
  const feeFormList = [{ ...payee, fkFeeItemId: subject.id, applyAmount: 80 }]
  return { fkCompanyId: id('company.main'), billDate: '2026-12-22', novationDate: '2026-12-22', feeFormList }
}
const income: Form = (team) => ({ ...request(team), type: 1 })
const invoice: Form = ({ id }) => ({ fkCompanyId: id('company.main'), type: 2, companyName: '朗月', rentPrice: 9, rentNum: 1 }) // prettier-ignore
const sublet: Form = ({ id }) => ({ fkHousingId: id('room.let'), applyAgreementStatus: 3 })

const cancel = newfunctionApi.otherBillCancel
const { addRentOtherBillNew, editRentOtherBill, deleteRentOtherBill } = leaseBaseApi
const { addRentNovationBill, editRentNovationBill, deleteRentNovationBill } = leaseBaseApi
const { addRentHousingBill, editRentHousingBill } = leaseBaseApi
const { addRentInvoiceApply, editRentInvoiceApply } = workOvertimeApi

/**
 * Without `remove`, the test leaves out its check of deletion.
 */
type Case = [kind: string, form: Form, add: Endpoint, cancel: Endpoint, edit: Endpoint, remove?: Endpoint]
const cases: Case[] = [
  ['RentOtherBill', request, addRentOtherBillNew, cancel, editRentOtherBill, deleteRentOtherBill],
  ['RentOtherBill', income, addRentOtherBillNew, cancel, editRentOtherBill, deleteRentOtherBill],
  ['RentNovationBill', request, addRentNovationBill, cancel, editRentNovationBill, deleteRentNovationBill],
  ['RentInvoiceApply', invoice, addRentInvoiceApply, newfunctionApi.invoiceApplyCancel, editRentInvoiceApply],
  ['RentHousingBill', sublet, addRentHousingBill, cancel, editRentHousingBill],
]

test.each(cases)(
  'only the submitter of a %s, their heir or an administrator may withdraw, change or delete it',
  async (kind, form, add, cancel, edit, remove) => {
    const team = await openService()
    const { does, w } = team
    const people = (['member', 'operator'] as const).map((as) => team.signIn(as).w.member!.id)
    // Both get the same role and neither is an administrator, because `actsAsSubmitter` lets
    // administrators through. Who submitted the document is then what sets the two apart.
    does(() => people.forEach((one) => w.put('EnterpriseEmp', one, { roleIds: [fullRoleId], adminFlag: 0 })))
    const [author, colleague] = [team.signIn('member'), team.signIn('operator')]
    // Status 2 submits the document at once; with status 1 it would stay a draft, which
    // `isOfOthers` leaves to everybody.
    author.ask(add, { ...form(team), status: 2 })
    const doc = w.all(kind).at(-1)!
    const changed = { ...doc, status: 1 }
    const says = ({ answer }: Pick<TestService, 'answer'>, endpoint: Endpoint, body: object) =>
      answer(endpoint, body).msg
    // Comparing the whole sentence shows that `refuseOthers` stopped the request, and not some
    // other refusal such as a missing function.
    const only = (doing: string) => `只有提交人或管理员可以${doing}`

    expect(says(colleague, cancel, { reqId: doc.id })).toBe(only('撤回'))
    expect(author.answer(cancel, { reqId: doc.id }).code).toBe(200)
    // The document is withdrawn by now, but it keeps the levels stored by `submit`, so
    // `isOfOthers` still holds for the colleague.
    expect(says(colleague, edit, changed)).toBe(only('修改'))
    if (remove) expect(says(colleague, remove, { reqId: doc.id })).toBe(only('删除'))
    // `changed` was copied before the withdrawal, and the author's edit comes before the
    // administrator's, so its revision would be outdated; both send none.
    expect([author, team].map(({ answer }) => answer(edit, { ...changed, revision: undefined }).code)).toEqual([
      200, 200,
    ])

    // This has to come last: from here on `membersOrSuccessors` leads from the author to the
    // colleague, who was refused the same edit above. The edits in between sent status 1, so the
    // author's submission is still the last one.
    does(() => w.put('EnterpriseEmp', people[0], { status: 0, roleIds: [], heirId: people[1] }))
    expect(team.signIn('operator').answer(edit, { ...changed, revision: undefined }).code).toBe(200)
  },
)

test('a colleague may delete a draft that was never submitted', async () => {
  const team = await openService()
  // Entered by another user and never submitted, the bill has no levels, and `isOfOthers` is false
  // whoever asks.
  team.ask(addRentOtherBillNew, { ...request(team), type: 2, status: 1 })
  const { id } = team.w.all('RentOtherBill').at(-1)!
  const colleague = team.signIn('member')
  // Without `adminFlag: 0`, the deletion could succeed merely because an administrator asks.
  team.does(() => team.w.put('EnterpriseEmp', colleague.w.member!.id, { roleIds: [fullRoleId], adminFlag: 0 }))
  expect(team.signIn('member').answer(deleteRentOtherBill, { reqId: id }).code).toBe(200)
})
