import { leaseApi } from '@/api/leaseApi'
import type { RentCompany } from '@/records/company'
import { usePage } from '@/shell/page'

export type Company = Partial<RentCompany> & { id: string; name: string }

/** what takes the place of a company that was cleared */
export const noCompany: Company = { id: '', name: '请选择所属公司' }

/** Forms offer the companies that are running; reports and lists also tell of those that were stopped. */
export const running = { state: 1, title: '选择公司' }
export const ofAll = { ...running, stopped: 1 }

type Asked = typeof running & { stopped?: number }

/** The team's own companies; none where they don't arrive. */
const ownCompanies = <C>({ stopped }: Asked = running) =>
  leaseApi.listFiliale<C[]>({ pageNo: 1, pageSize: 100, type: 1, ...(!stopped && { status: 1 }) }).then(
    ({ data }) => data ?? [],
    () => [],
  )
/** Where there is only one company there is nothing to choose. At a desk the money of stopped ones waits, too: `ofAll`. */
export async function onlyCompany(asked?: Asked): Promise<Company | undefined> {
  const [only, ...others] = await ownCompanies<Company>(asked)
  return others.length ? undefined : only
}
/** A new record belongs to it. `choose` is what the form does with a company that the user has chosen. */
export async function presetCompany(
  form: { id?: string; fkCompanyId?: string; fkCompanyName?: string },
  choose = ({ id, name }: Company): unknown => Object.assign(form, { fkCompanyId: id, fkCompanyName: name }),
) {
  const only = !form.id && !form.fkCompanyId && (await onlyCompany())
  if (only && !form.fkCompanyId) choose(only)
}
/** The company that new contracts begin with: the team's default one, or the only one. */
export async function usualCompany(): Promise<RentCompany | undefined> {
  const companies = await ownCompanies<RentCompany>()
  return companies.find(({ defaultTag }) => Number(defaultTag) === 1 || companies.length === 1)
}

/** The choice arrives at the page, as `selectCompanyResult`. */
export function useCompanyPicker(asks: object = ofAll) {
  const { open } = usePage()
  return () => open('/pagesB/select/selectSonCompany', asks)
}
