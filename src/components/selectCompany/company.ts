import { usePage } from '@/shell/page'

export interface Company {
  id: string
  name: string
  simpleName?: string | null
  [field: string]: any
}

/** what takes the place of a company that was cleared */
export const noCompany: Company = { id: '', name: '请选择所属公司' }

/** Forms offer the companies that are running; reports and lists also tell of those that were stopped. */
export const running = { state: 1, title: '选择公司' }
export const ofAll = { ...running, stopped: 1 }

/** The choice arrives at the page, as `selectCompanyResult`. */
export function useCompanyPicker(asks: object = ofAll) {
  const { open } = usePage()
  return () => open('/pagesB/select/selectSonCompany', asks)
}
