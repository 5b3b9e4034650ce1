import { leaseApi } from '../../../src/api/leaseApi'
import { billNames } from '../../../src/records/billPlan'
import { decimal, round, sum } from '../../../src/utils/money'
import { page } from '../../kernel/kind'
import { serveTo } from '../../kernel/serve'
import { refuse, type World } from '../../kernel/world'
import { billOfPayment } from '../../model/bills'
import { may } from '../../model/people'
import { weekday } from '../../model/period'
import { isDrafted } from '../../model/sheets'
import type { Payment } from '../../model/stored'
import { nameWithPeriod } from './duesRows'

/** The payments on each tab: with and without an opinion, moved and not yet moved. Reviewed ones need no opinion. */
const tabFilters: Record<number, (payment: Payment) => boolean> = {
  1: ({ deptAuditTime }) => Boolean(deptAuditTime),
  2: ({ deptAuditTime, stage }) => !deptAuditTime && stage !== 'done',
  3: ({ cashDate }) => Boolean(cashDate),
  4: ({ cashDate }) => !cashDate,
}
const tableNames: Record<string, string> = { RentContractBill: 'contract', RentAgreementBill: 'agreement' }
const isOnContract = (w: World, { billId }: Payment) => w.find(billId)!.kind in tableNames

function auditRow(w: World, payment: Payment) {
  const { doc, kind, person, masterId, due } = billOfPayment(w, payment)
  const billTime = payment.cashDate || payment.payDate || due
  return {
    id: payment.id,
    seen: payment.revision, // the user must have read the opinions of others
    ...nameWithPeriod({ doc }),
    billAmount: sum([payment.planAmount, payment.deductionAmount]),
    objPersonName: person.name,
    billTime,
    weekName: weekday(billTime),
    billTypeName: billNames[doc.type as keyof typeof billNames],
    fromBillTable: tableNames[kind],
    fromBillPayId: payment.id,
    fromDocumentId: masterId,
  }
}

serveTo((w) => may(w, '账单审核'), leaseApi, {
  getPageListAuditBill({ fromBillType, ...query }, w) {
    const found = w
      .all('Payment')
      .filter((payment) => payment.stage !== 'returned' && tabFilters[Number(fromBillType)]?.(payment))
      // the next save of a draft makes its payments anew, without their opinions
      .filter((payment) => isOnContract(w, payment) && !isDrafted(w, payment))
    return page(found.toReversed(), query, (payment) => auditRow(w, payment))
  },
  /** Stores an opinion on a payment, which has no effect on its money. */
  saveAuditBill({ fromBillPayId, formType, ...form }, w) {
    const by = Number(formType) === 1 ? 'dept' : 'leader'
    const amount = form[`${by}AuditAmount`]
    if (decimal(amount).lte(0)) refuse('请填写大于0的审核金额')
    const payment = w.need('Payment', fromBillPayId)
    if (!isOnContract(w, payment)) refuse('该账单不在此审核')
    w.put('Payment', payment.id, {
      [`${by}AuditAmount`]: round(amount),
      [`${by}AuditMemo`]: form[`${by}AuditMemo`],
      [`${by}AuditName`]: w.member?.name,
      [`${by}AuditTime`]: w.now,
    })
  },
})
