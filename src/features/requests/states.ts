import type { OtherBillType } from '@/records/otherBill'

export const draftState = 1
/** The states of bills as tabs of their list; a draft opens in its form again. */
export const requestTabs = {
  1: [
    { id: 1, name: '草稿' },
    { id: 2, name: '待支付' },
    { id: 6, name: '已支付' },
    { id: 4, name: '驳回' },
  ],
  2: [
    { id: 1, name: '草稿' },
    { id: 2, name: '未付完' },
    { id: 5, name: '已付完' },
    { id: 4, name: '驳回' },
  ],
} satisfies Record<OtherBillType, object>

/** The page of a bill outside contracts. */
export const otherBillPage = (type: unknown, id: string | undefined): [path: string, query: object] => [
  Number(type) === 1 ? '/pagesC/noHouseBill/receive/detail' : '/pagesC/noHouseBill/pay/detail',
  { id },
]
