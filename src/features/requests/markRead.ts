import { appApi } from '@/api/appApi'

/** Messages about a bill need not be read by those who have it before them. */
export function markRead(fkBillId: string | undefined) {
  if (fkBillId) void appApi.updateMessageIsRead({ fkBillId }).catch(() => undefined)
}
