/*
 * Fills the sample world with billing work by calling the same endpoints as the pages, so the data
 * passes their checks. The order in `fill` matters: late tenants exist before others pay ahead,
 * and collections are registered before some are returned. The steps share the clock of the
 * sample, which some of them move.
 */
import { leaseApi } from '../../../src/api/leaseApi'
import { leaseBaseApi } from '../../../src/api/leaseBaseApi'
import { newfunctionApi } from '../../../src/api/newfunctionApi'
import type { Sample } from '../../kernel/sample'
import { collectBills, fillBehind, lateTenantNames } from './sampleBehind'
import { fillSettlements } from './sampleSettlements'
import { fillSheets, voucher } from './sampleSheets'

export const after = ['contracts', 'reservations', 'repairs']

export function fill(sample: Sample) {
  fillBehind(sample)
  fillSettlements(sample)
  fillSheets(sample)
  collectAhead(sample)
  returnCollections(sample)
  addOpinions(sample)
  applyForRoomStates(sample)
  // `returnCollections` leaves the clock on the pay date of a collection, so it is set back to
  // today at the end.
  sample.at(sample.today)
}

/** Some tenants pay ahead, a few of them several bills at once. */
function collectAhead(sample: Sample) {
  const { dataList } = sample.call(newfunctionApi.getShowPannelStaticAgreementBillNew, { timeFlag: 5 })
  const bills = (dataList as { tenantName: string; itemList: Record<string, any>[] }[])
    .filter(({ tenantName }) => !lateTenantNames.includes(tenantName))
    .flatMap(({ itemList }) => itemList)
  // `splice` takes bills out of the list, so the four single payments and the two groups of two
  // and three never share a bill. A repeated one would carry an outdated open amount.
  for (const bill of bills.splice(0, 4)) {
    const { id: fkAgreementBillId, totalAmountSurplus: planAmount } = bill
    const paid = { payDate: sample.today, payMethod: '1', img: voucher, planAmount, commission: 0 }
    sample.call(leaseApi.saveRentAgreementBillPayNew, { fkAgreementBillId, ...paid })
  }
  collectBills(sample, bills.splice(0, 2), '元旦前预收房租')
  collectBills(sample, bills.splice(0, 3), '写字楼租金一并转账')
}

/** Some collections were registered wrongly. */
function returnCollections(sample: Sample) {
  // The list is read once, so the indexes still fit after the first refusals have changed the
  // queue.
  const receipts = sample.call(leaseBaseApi.getPageList, { status: 0 })
  const reasons = ['金额与银行到账不符', '凭证看不清，请重新上传', '收款日期有误']
  for (const [index, memo] of reasons.entries()) {
    const { id, payDate } = receipts[index]
    // A refusal is dated on the pay date, but no later than today.
    sample.at(payDate > sample.today ? sample.today : payDate)
    sample.call(leaseBaseApi.receiveRentFlowNew, { ids: [id], status: '4', memo, cashDate: '' })
    if (!index) sample.mark('collection.returned', id)
  }
}

/** Opinions of a head of department on some payments. */
function addOpinions(sample: Sample) {
  const rows = sample.call(leaseApi.getPageListAuditBill, { fromBillType: 2, pageSize: 12 })
  for (const { fromBillPayId, fromBillTable, billAmount } of rows.slice(0, 3))
    sample.call(leaseApi.saveAuditBill, {
      fromBillPayId,
      fromBillTable,
      formType: 1,
      deptAuditAmount: billAmount,
      deptAuditMemo: '金额无误',
    })
}

/** Applications for rooms whose tenants want to sublet or to leave. */
function applyForRoomStates(sample: Sample) {
  const { world } = sample
  const rooms = world.by('RentHousing', 'type', 2).filter(({ agreementStatus }) => agreementStatus === 1)
  const reasons = ['租客工作调动', '公司搬迁', '换大面积办公室', '预算调整', '团队转为远程办公']
  // The last eight rooms alternate between the two states. The five reasons repeat, so index 5
  // gets the first one again.
  for (const [index, { id }] of rooms.slice(-8).entries()) {
    const applyAgreementStatus = index % 2 ? 4 : 3
    const billMemo = reasons[index % reasons.length]
    sample.call(leaseBaseApi.addRentHousingBill, { fkHousingId: id, applyAgreementStatus, billMemo, status: 2 })
  }
  const waiting: { id: string }[] = sample.call(leaseBaseApi.getPageListRentHousingBill, { status: 1, queryType: 20 })
  // Decides on a slice of the list read above; `to` is exclusive. The calls below agree to the
  // first application and refuse the next two, and the rest keep waiting.
  const decide = (status: string, memo: string, from: number, to: number) => {
    const ids = waiting.slice(from, to).map(({ id }) => id)
    sample.call(leaseBaseApi.auditRentHousingBill, { ids, status, memo })
    return ids
  }
  decide('3', '同意', 0, 1)
  const refused = decide('4', '请先与租客确认最后交租日', 1, 3)
  // The first refused application is saved again with status 1 and otherwise unchanged fields,
  // while the second stays refused.
  const draft = sample.call(leaseBaseApi.getDetailRentHousingBill, { reqId: refused[0] })
  sample.call(leaseBaseApi.editRentHousingBill, { ...draft, status: 1 })
}
