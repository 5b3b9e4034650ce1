import type { OwnerBill } from '@/records/ownerBill'
import { fewRooms, getNowDate, isBlank } from '@/utils/common'
import { decimal, type Amount } from '@/utils/money'

/** An application to pay an owner's bill. */
export interface Application {
  payDate: string
  /** the day on which the form was opened */
  openedOn: string
  /** 1 a part, 2 all that is open */
  payStatus: '1' | '2'
  payAmount: Amount
  img: string
  memo?: string
}

export const newApplication = (bill: OwnerBill, memo?: string): Application => ({
  payDate: getNowDate(),
  openedOn: getNowDate(),
  payStatus: '2',
  payAmount: bill.totalAmountSurplus,
  img: '',
  memo,
})

/** The faults of an application, in the order in which the user is told. */
export function applicationFaults({ payAmount, payStatus }: Application, { totalAmountReal }: OwnerBill) {
  const wanted = decimal(payAmount)
  const nothing = isBlank(payAmount) || (payStatus === '2' && wanted.eq(0))
  return [
    nothing && '请输入支付金额',
    wanted.lt(0) && '请输入正确的金额',
    wanted.gt(decimal(totalAmountReal)) && `发起金额应小于等于账单金额${totalAmountReal}`,
  ]
}

/**
 * The sheet for an application: it has one bill, and is submitted at once. It names the day of the payment only if that
 * lies before the day on which the form was opened: the preset would make it another request after midnight.
 */
export function sheetFor({ payDate, openedOn, payAmount, payStatus, img, memo }: Application, bill: OwnerBill) {
  const { houseNamesAgreement, fkFeeItemName = '' } = bill
  const company = { fkCompanyId: bill.fkCompanyIdAgreement ?? '', fkCompanyName: bill.fkCompanyNameAgreement ?? '' }
  return {
    summaryName: `${fewRooms(houseNamesAgreement)}${fkFeeItemName}付款`,
    dataType: 210,
    operaType: 2,
    saveType: 1,
    status: 2,
    objPersonType: 5,
    billType: bill.type,
    ...company,
    childList: [
      {
        id: bill.billPayId,
        newAmount: payAmount,
        oldAmount: Number(bill.totalAmountReal),
        totalAmountSurplus: bill.totalAmountSurplus,
        memo,
        ...company,
        img,
        payDate: payDate < openedOn ? payDate : undefined,
        payStatus: Number(payStatus),
      },
    ],
  }
}
