import { leaseApi } from '../../../src/api/leaseApi'
import { newfunctionApi } from '../../../src/api/newfunctionApi'
import { isGiven } from '../../kernel/kind'
import { serveTo } from '../../kernel/serve'
import { refuse, type World } from '../../kernel/world'
import { submit } from '../../model/approvals'
import { billOf } from '../../model/bills'
import { approvalStates, documentName } from '../../model/documents'
import { checkOpenAmounts } from '../../model/payments'
import { handlesBills } from '../../model/people'
import { deleteSheet, saveLines } from '../../model/sheets'

const [deletionCode, submissionCode] = [3, 2]
const propertyCompanyType = 2

/** The payee of a line, if a property company gets its fees in place of the owner. */
function propertyPayee(w: World, companyId: unknown) {
  if (isGiven(companyId) && !w.find(companyId)) refuse('收款对象已删除，请重新选择')
  const company = w.get('RentCompany', companyId)
  return Number(company?.type) === propertyCompanyType ? { payeeId: company!.id } : {}
}

/** Saves a sheet with owners' bills as its lines, and submits it if wanted. */
export function saveSheet({ operaType, fkCollectId, status, childList = [], ...form }: Record<string, any>, w: World) {
  if (Number(operaType) === deletionCode) return deleteSheet(w, fkCollectId)
  if (!form.summaryName) refuse('输入汇总表名称')
  const children = childList as Record<string, any>[]
  checkOpenAmounts(
    w,
    children.map(({ id, totalAmountSurplus }) => [id, totalAmountSurplus]),
  )
  const lines = children.map(({ id, newAmount, memo, img, payDate, ...child }) => ({
    billId: String(id),
    planAmount: newAmount,
    memo,
    picPaths: img,
    payDate,
    ...propertyPayee(w, child.fkCompanyId),
  }))
  if (new Set(lines.map(({ billId }) => billId)).size < lines.length) refuse('同一账单不能重复添加')
  const owed = lines.find(({ billId }) => billOf(w, billId).direction === 1)
  if (owed) refuse(`${documentName(w, owed.billId)}现为应收款，请移除后重试`)
  // a sheet is paid as one, by the company that owes its bills, whatever the form says
  const [fkCompanyId, ...others] = new Set(lines.map(({ billId }) => billOf(w, billId).companyId))
  if (others.length) refuse('请选择相同公司数据操作')
  const { summaryName: name, billType, objPersonType } = form
  const fields = { name, billType: Number(billType), objPersonType, fkCompanyId }
  const sheet = isGiven(fkCollectId)
    ? w.put('RentCollect', fkCollectId, { ...fields, savedAt: w.now }) // a new revision, since its lines have changed
    : w.add('RentCollect', { ...fields, status: approvalStates.draft, createName: w.member?.name })
  saveLines(w, sheet.id, lines)
  if (Number(status) === submissionCode) submit(w, 'RentCollect', sheet.id)
}

serveTo(handlesBills, leaseApi, { saveCollectProperty: saveSheet })
serveTo(handlesBills, newfunctionApi, { saveContractBillPayPart: saveSheet })
