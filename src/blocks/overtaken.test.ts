import { expect, test } from 'vitest'
import { stored } from '@/platform/storage'
import { surfaces } from '@/shell/feedback'
import { openApp } from '../../tests/app'
import { inUse, show } from '../../service/kernel/kind'

type Form = [page: string, kind: string, typed: string, save: string, theirs: Record<string, unknown>, status?: number]

/** Forms that are opened with the row of a list. */
// prettier-ignore
const handed: Form[] = [
  ['pagesB/manager/filialeManager/add', 'RentCompany', '联系电话', '保 存', { bankNo: '6222' }],
  ['pagesB/manager/fundAccountManager/add', 'RentAccount', '开户银行', '确认修改', { memo: '年底注销' }],
  ['pagesB/manager/projectManager/add', 'RentProject', '项目名称', '保 存', { memo: '年底完工' }],
  ['pagesB/manager/companyerManager/add', 'RentPeople', '人员名称', '保 存', { mobile: '13600136000' }],
  ['pagesB/manager/noticeManager/add', 'RentNotice', '标题', '保 存', { content: '改到周日' }],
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
  ['pagesC/noHouseBill/pay/add', 'RentOtherBill', '备注说明', '存为草稿', { billDate: '2026-12-01' }, 1],
  ['pagesB/decoration/base/add', 'RentNovationBill', '账单事件', '存为草稿', { billDate: '2026-12-01' }, 1],
  ['pagesA/empManage/empTips', 'EnterpriseEmp', '工 号', '提 交', { nation: '苗族' }],
]
const all = [...handed, ...loaded]

test.each(all)('%s: two people change a %s, and both changes live', async (page, kind, typed, save, theirs, status) => {
  const app = await openApp('pagesB/select/selectBank')
  const w = app.service.world(stored.mobileInfo!.token)!
  const doc = w.all(kind).find((doc) => (status ? doc.status === status : inUse(doc)))!
  const isLoaded = loaded.some(([path]) => path === page)
  await app.open(`/${page}`, isLoaded ? { id: doc.id } : { str: show(kind, doc, w) })
  w.store.transaction(() => w.put(kind, doc.id, theirs))

  await app.type(typed, '4321')
  const tapSave = async () => {
    await app.tap(save)
    await app.tap('确定')
  }
  await tapSave()
  expect([app.path, surfaces.toast?.text, w.get(kind, doc.id)]).toMatchObject([
    page,
    expect.stringContaining('此记录刚被修改过'),
    theirs,
  ])
  expect(JSON.stringify(w.get(kind, doc.id))).not.toContain('"4321"')
  await tapSave()
  expect(w.get(kind, doc.id)).toMatchObject(theirs)
  expect(JSON.stringify(w.get(kind, doc.id))).toMatch(/"4321"|:4321\b/)
})
