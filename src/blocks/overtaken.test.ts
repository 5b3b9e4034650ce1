/*
 * Plays two people who change the same record. A form is opened, the record is then changed
 * directly in the store of the service, and the form is saved twice. The first save has to be
 * refused, which leaves the other person's change stored and brings it into the form; the second
 * one goes through. The tables run this for many forms, and the tests after them cover drafts with
 * a second step, amounts within a list, and a bill where both set the same field.
 */
import { expect, test } from 'vitest'
import { phoneStorage } from '@/platform/storage'
import type { WageFeeItem } from '@/records/wage'
import { surfaces } from '@/shell/feedback'
import { openApp } from '../../tests/app'
import { inUse, show } from '../../service/kernel/kind'

/**
 * `typed` is the text by which the input is found, `save` the caption of the button, `theirs` the
 * fields that the other person changes. These must not include the typed field, since both changes
 * are expected in the record at the end. Without a `status`, the first record in use will do.
 */
type Form = [page: string, kind: string, typed: string, save: string, theirs: Record<string, unknown>, status?: number]

/** Forms that get their record from the row of a list. */
// prettier-ignore
const handed: Form[] = [
  ['pagesB/manager/filialeManager/add', 'RentCompany', '联系电话', '保 存', { bankNo: '6222' }],
  ['pagesB/manager/fundAccountManager/add', 'RentAccount', '开户银行', '确认修改', { memo: '年底注销' }],
  ['pagesB/manager/projectManager/add', 'RentProject', '项目名称', '保 存', { memo: '年底完工' }],
  ['pagesB/manager/companyerManager/add', 'RentPeople', '人员名称', '保 存', { mobile: '13600136000' }],
  ['pagesB/manager/noticeManager/add', 'RentNotice', '标题', '保 存', { content: '改到周日' }],
  ['pagesD/dictConfig/add', 'RentDict', '名称', '修改保存', { memo: '停用' }],
  ['pagesA/productManager/add', 'Product', '名称', '确认修改', { unit: '箱' }],
  ['pagesA/stockManager/add', 'Stock', '名称', '确认修改', { memo: '二楼' }],
  ['pagesB/rentHouse/addRentHouse', 'RentHousing', '房源编号', '保存', { feature: '近地铁' }],
  ['pagesB/buildManager/detail', 'RentBuilding', '简 称', '保 存', { propertyRate: '9.5' }],
  ['pagesA/previewHouse/add', 'PredetermineHome', '定 金', '提 交', { moonRent: '7200' }, 2],
  ['pagesA/contactManager/detail', 'Contact', '名称', '确认修改', { tel: '13600136000' }],
  ['pagesD/manager/holder/add', 'RentPeople', '账户名称', '保存提交', { accountNo: '6222' }],
  ['pagesA/rentDepartment/add', 'RentDepartment', '部门名称', '确认修改', { memo: '二楼' }],
  ['pagesA/decorationManage/add', 'RentHousingRenovation', '验收备注', '修改', { decorationBudgetMoney: '20000' }],
  ['pagesC/ticket/addComTicketObj', 'InvoiceUser', '税号', '提 交', { email: 'new@example.com' }],
  ['pagesA/mindDevice/add', 'Device', '设备名称', '保 存', { money: '3000' }],
]
/** Forms that load their record. */
// prettier-ignore
const loaded: Form[] = [
  ['pagesB/ownerManager/add', 'RentOwner', '通讯地址', '保 存', { bankNo: '6222' }],
  ['pagesC/ticket/add', 'RentInvoiceApply', '收票电子邮箱', '存为草稿', { memo: '抬头有误' }, 1],
  ['pagesB/tranDeposit/add', 'RentTransfer', '备注', '存为草稿', { financeTime: '2026-12-01' }, 1],
  ['pagesC/noHouseBill/pay/add', 'RentOtherBill', '备注说明', '存为草稿', { applyAmount: 99 }, 1],
  ['pagesB/decoration/base/add', 'RentNovationBill', '账单事件', '存为草稿', { billDate: '2026-12-01' }, 1],
  ['pagesA/empManage/empTips', 'EnterpriseEmp', '工 号', '提 交', { nation: '苗族' }],
  ['pagesA/repaireManage/add', 'RentRepairReport', '故障描述', '修改', { maintenancePeople: '王师傅' }],
  ['pagesB/shareInto/add', 'RentInvest', '备注', '提 交', { financeTime: '2026-12-01' }, 1],
  ['pagesC/batch/borrow/returnPay/add', 'RentLendBill', '复核备注', '提 交', { billMemo: '已核对' }, 4],
  ['pagesC/rentHouse/clearRent/add', 'RentAgreementBill', '账户账号', '提 交', { objPersonAccountName: '许诺' }, 4],
  ['pagesB/follow/add', 'RentFollow', '跟进内容', '提 交', { followTime: '2026-12-01 09:00:00' }, 1],
  ['pagesC/rentHouse/turnRent/add', 'RentHousingBill', '备注', '存为草稿', { picPaths: 'upload/a.png' }, 1],
  ['pagesA/contactCompany/add', 'Enterprise', '负责人', '保 存', { address: '云栖路8号' }],
]
const all = [...handed, ...loaded]

test.each(all)(
  '%s: when two people change a %s, both changes are kept',
  async (page, kind, typed, save, theirs, status) => {
    // Another page comes first: the record has to be picked with the token of the session before
    // its form can be opened.
    const app = await openApp('pagesB/select/selectBank')
    const own = app.service.world(phoneStorage.mobileInfo!.token)!
    // `Enterprise` records are looked up in the root world, all other kinds in the user's own.
    const w = kind === 'Enterprise' ? own.root : own
    const doc = status
      ? // a refused payment of a loan is shown as one that can be sent again
        (w.all(kind).find((doc) => show(kind, doc, own).status === status) ?? w.by(kind, 'status', status)[0]!)
      : w.all(kind).find(inUse)!
    const isLoaded = loaded.some(([path]) => path === page)
    // A form that loads its record gets only the id. The others get the row as it is now, so what
    // they begin with is out of date after the next step.
    await app.open(`/${page}`, isLoaded ? { id: doc.id, billDetail: 2 } : { str: show(kind, doc, own) })
    // Has to come after the form is open. Earlier, the form could begin with this change, and the
    // first save would not be refused.
    w.store.transaction(() => w.put(kind, doc.id, theirs))

    await app.type(typed, '4321')
    // Saving takes two taps, the button of the form and the confirmation.
    const tapSave = async () => {
      await app.tap(save)
      await app.tap('确定')
    }
    await tapSave()
    // After the refusal the form is still open, and the record has the other person's values.
    expect([app.path, surfaces.toast?.text, w.get(kind, doc.id)]).toMatchObject([
      page,
      expect.stringContaining('有人刚修改了这条记录'),
      theirs,
    ])
    // Nothing of the refused save may be stored, not even the typed field alone.
    expect(JSON.stringify(w.get(kind, doc.id))).not.toContain('"4321"')
    // Nothing is typed again, so this passes only if the form has kept the input and sends it
    // along with the other person's change.
    await tapSave()
    expect(w.get(kind, doc.id)).toMatchObject(theirs)
    // The number may be stored as text or as a number, depending on the form. The word boundary
    // keeps a longer number such as `:43210` from matching.
    expect(JSON.stringify(w.get(kind, doc.id))).toMatch(/"4321"|:4321\b/)
  },
)

test.each([
  ['pagesB/rentContarct/add', 'RentAgreement', '提 交'],
  ['pagesB/delegateContarct/add', 'RentContract', '保 存'],
])('%s: the first page of a draft takes the changes of others and keeps what was typed', async (form, kind, save) => {
  const app = await openApp('pagesB/select/selectBank')
  const w = app.service.world(phoneStorage.mobileInfo!.token)!
  const { id } = w.all(kind).find(({ status }) => status === 1)!
  await app.open(`/${form}`, { id })
  await app.type('每月租金（元）', '4321')
  // Changes another field than the typed one, so that both can be kept.
  w.store.transaction(() => w.put(kind, id, { deposit: 1234 }))

  // The draft is sent from the step after the form, so each attempt has to go through it again.
  const saveBills = async () => {
    for (const tapped of ['下一步', save, '确定']) await app.tap(tapped)
  }
  await saveBills()
  // The refusal has to bring the user back to the first page, where the changed field can be seen.
  expect([app.path, surfaces.toast?.text]).toEqual([form, expect.stringContaining('有人刚修改了这条记录')])
  // `[^]*` also spans line breaks: the typed rent and, somewhere after it, the deposit of the
  // other person.
  expect(app.screen()).toMatch(/4321[^]*1234/)
  await saveBills()
  expect(w.get(kind, id)).toMatchObject({ priceIssue: '4321', deposit: 1234 })
})

test('a wage keeps the amounts of both users who entered some', async () => {
  const app = await openApp('pagesB/select/selectBank')
  const w = app.service.world(phoneStorage.mobileInfo!.token)!
  const sheet = w.all('RentWageBill').find(({ status }) => status === 1)!
  const line = w.by('RentWageBillEmp', 'fkWageBillId', sheet.id)[0]!
  await app.open('/pagesC/salary/add', { str: line })
  // Takes the first two fees that have `inputFlag` 1, one for each user.
  const [mine, theirs] = line.empFeeList.filter(({ inputFlag }: WageFeeItem) => inputFlag === 1)
  const change = (item: WageFeeItem) => (item.fkFeeItemId === theirs.fkFeeItemId ? { ...item, amount: 555 } : item)
  // All fees are one field of the record. If the form just sent its own list, the 555 would be
  // lost, so the lists have to be merged fee by fee.
  w.store.transaction(() => w.put('RentWageBillEmp', line.id, { empFeeList: line.empFeeList.map(change) }))

  await app.type(mine.fkFeeItemName, '4321')
  // The path is checked before each save. In the second round this shows that the first save did
  // not close the page.
  for (let times = 0; times < 2; times++) {
    expect(app.path).toBe('pagesC/salary/add')
    await app.tap('完成录入')
    await app.tap('确定')
  }
  // Keyed by fee, so that the check doesn't depend on the order of the list.
  const amounts = new Map(
    w.get('RentWageBillEmp', line.id)!.empFeeList.map((item: WageFeeItem) => [item.fkFeeItemId, item.amount]),
  )
  expect([amounts.get(mine.fkFeeItemId), amounts.get(theirs.fkFeeItemId)]).toEqual([4321, 555])
})

test('a user who adjusts a bill sees the amount that somebody else has just set', async () => {
  const app = await openApp('pagesB/select/selectBank')
  const w = app.service.world(phoneStorage.mobileInfo!.token)!
  const lease = w.all('RentAgreement').find(({ status }) => status === 1)!
  const [bill] = w.by('RentAgreementBill', 'contractId', lease.id).filter(({ type }) => type === 1)
  await app.open('/pagesB/rentContarct/billList', { detailId: lease.id, detailState: 1 })
  await app.tap('账单调整')
  // Comes once the adjustment is open, so the user hasn't seen this amount.
  w.store.transaction(() => w.put('RentAgreementBill', bill!.id, { totalAmountReal: 77 }))
  await app.type('确认金额：', '432100') // a smaller deposit would need a confirmation first
  await app.tap('确认调整')
  expect(surfaces.toast?.text).toContain('对方填写的是：77')
  // Both have set the same field, so there is nothing to merge. Having seen the 77, the user
  // confirms again, and 432100 replaces it.
  await app.tap('确认调整')
  expect(w.get('RentAgreementBill', bill!.id)!.totalAmountReal).toBe(432100)
})
