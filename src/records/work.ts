/** A kind of pending work; each has a tab in the messages. */
export interface WorkItem {
  /** 10 all, 11 to approve, 12 to pay or receive, 13 messages */
  itemCode: string
  itemName: string
  staticCount: number
}

/** The topics of tasks. */
export const taskTypes = {
  tenant: '101',
  owner: '102',
  rent: '103',
  income: '104',
  expense: '105',
  wage: '106',
  loan: '107',
  decoration: '108',
  invoice: '109',
  property: '110',
  other: '111',
} as const

/** The pending work of one queue. */
export interface WorkTask {
  itemName: string
  staticCount: number
  linkUrl: string
  /** one of `taskTypes` */
  itemType?: string
}

/** Pending work, summed up in one row for each page that handles it. */
export interface WorkGroup {
  /** 1 money that comes in, 2 money that goes out */
  groupOne: number
  groupOneDesc: string
  groupOneTotalAmount: number
  groupOneTotalCount: number
  groupOneList: WorkRow[]
}
export interface WorkRow {
  groupName: string
  /** the name of the page that handles it */
  groupMemo: string
  staticCount: number
  staticAmount: number
  linkUrl: string
}

/** A bill or document that waits for approval. */
export interface WaitingBill {
  billName: string
  feeItemName?: string
  amount: number
  houseName?: string
  companyName?: string
  dateDesc: string
}

/** The messages of one source. */
export interface MessageGroup {
  source: number | string
  groupName: string
  imgUrl?: string
  count: number
  newTime?: string
  newMessage?: { message: string } | null
}

export interface Message {
  id: string
  header?: string
  message?: string
  /** the person concerned, and the amount */
  objPerson?: string
  money?: number | string | null
  isRead: 0 | 1
  createName?: string
  createTime: string
  /** the page of the record concerned */
  sourceUrl?: string
}
/** The messages of one day. */
export interface MessageDay {
  dataTime: string
  messagesList: Message[]
}
