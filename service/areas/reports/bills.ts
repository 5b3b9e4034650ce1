import { appApi } from '../../../src/api/appApi'
import { groupBy } from '../../../src/utils/groupBy'
import { sum } from '../../../src/utils/money'
import { given } from '../../kernel/kind'
import { serveTo } from '../../kernel/serve'
import type { World } from '../../kernel/world'
import { states } from '../../model/approvals'
import { amounts, bills, type Bill } from '../../model/bills'
import type { Stage } from '../../model/payments'
import { seesMoney } from '../../model/people'
import { roomNames } from '../../model/rooms'
import { subjectOf } from '../../model/subjects'
import { wages } from './ledger'
import { byDay } from './lists'

/** Bills by the number of their kind, which chooses the page that shows them. */
const tables = ['RentAgreementBill', 'RentOtherBill', 'RentContractBill', 'RentLendBill', wages, 'RentNovationBill']

const waitsFor: Partial<Record<Stage, string>> = {
  held: '待汇总审核',
  audit: '待审核',
  book: '待收支',
  review: '待复核',
}

/** How far a bill has come: what on it has not been through everything yet says what it waits for. */
function progress(w: World, bill: Bill) {
  const payments = w.by('Payment', 'billId', bill.doc.id).filter(({ stage }) => stage !== 'returned')
  const open = payments.find(({ stage }) => stage !== 'done')
  const pending = bill.doc.status === states.pending
  const rest = amounts(w, bill).open > 0
  return {
    begun: payments.length > 0 || pending,
    done: !open && !pending && !rest,
    step: pending ? '待审批' : open ? waitsFor[open.stage as Stage] : rest ? '待发起' : '已完成',
  }
}

/** A bill of wages is shown as its whole sheet. */
const idOf = ({ kind, doc, masterId }: Bill) => (kind === wages ? masterId : doc.id)

function row(w: World, found: (Bill & ReturnType<typeof progress>)[]) {
  const { kind, doc, direction, rooms, person, feeItemId, companyId } = found[0]!
  /** plans have no author of their own */
  const source = w.find(found[0]!.masterId)?.doc
  return {
    id: idOf(found[0]!),
    fromBillTable: tables.indexOf(kind) + 1,
    type: direction,
    houseName: roomNames(w, rooms),
    name: kind === wages ? `${found.length}名员工` : person.name,
    ietmName: subjectOf(w, feeItemId)?.name ?? '结算',
    amount: sum(found.map(({ real }) => real)),
    fkProcessName: found.find(({ done }) => !done)?.step ?? found[0]!.step,
    notes: doc.billMemo ?? doc.memo ?? '',
    createBy: doc.createName ?? source?.createName ?? source?.fkDefEmpName ?? '',
    createTime: doc.createTime,
    fkCompanyName: w.get('RentCompany', companyId)?.name ?? '',
    finalAuditFlag: Number(found.every(({ done }) => done)),
  }
}

serveTo(seesMoney, appApi, {
  /** Bills on which something has happened, by their planned day. What is only planned stands with its contract. */
  detailAllBill({ personId, itemId, houseId, finalAuditFlag, ...query }, w) {
    const wanted = { ...query, objPersonId: personId, fkFeeItemId: itemId, fkHousingId: houseId }
    const found = bills(w, wanted, tables)
      .map((bill) => ({ ...bill, ...progress(w, bill) }))
      .filter(({ begun }) => begun)
    const rows = groupBy(found, idOf)
      .filter((group) => !given(finalAuditFlag) || Number(finalAuditFlag) === Number(group.every(({ done }) => done)))
      .sort(([a], [b]) => `${b!.due} ${b!.doc.id}`.localeCompare(`${a!.due} ${a!.doc.id}`))
    return byDay(
      rows,
      query,
      ([first]) => first!.due,
      (time, groups) => ({ time, billRespones: groups.map((group) => row(w, group)) }),
    )
  },
})
