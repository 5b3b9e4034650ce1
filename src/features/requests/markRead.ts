import { appApi } from '@/api/appApi'

/** Marks the messages about a bill as read, once the user sees it. */
export function markRead(fkBillId: string | undefined) {
  if (fkBillId) void appApi.updateMessageIsRead({ fkBillId }).catch(() => undefined)
}
