import { mobileApi } from '@/api/mobileApi'
import { useLoad } from '@/blocks/useLoad'
import type { SystemInfo } from '@/records/operator'

/** The operator's contact details and certificates. */
export function useSystemInfo() {
  const { data, busy, reload } = useLoad<SystemInfo>(() => mobileApi.systemInfoDetail(), {})
  return { info: data, busy, loaded: reload() }
}
