import { leaseApi } from '@/api/leaseApi'
import type { RentCompany } from '@/records/company'
import { usePage } from '@/shell/page'

export type Company = Partial<RentCompany> & { id: string; name: string }

/** the value after a company was cleared */
export const noCompany: Company = { id: '', name: '请选择所属公司' }

/** Forms offer the running companies only; reports and lists include stopped ones. */
export const runningCompaniesQuery = { state: 1, title: '选择公司' }
export const allCompaniesQuery = { ...runningCompaniesQuery, stopped: 1 }

type Asked = typeof runningCompaniesQuery & { stopped?: number }

/** Loads the team's own companies; returns none if that fails. */
const ownCompanies = <C>({ stopped }: Asked = runningCompaniesQuery) =>
  leaseApi.listFiliale<C[]>({ pageNo: 1, pageSize: 100, type: 1, ...(!stopped && { status: 1 }) }).then(
    ({ data }) => data ?? [],
    () => [],
  )
/**
 * The team's only company, since there is nothing to choose then. In queues, pass `allCompaniesQuery`: the money of
 * stopped companies waits there, too.
 */
export async function onlyCompany(asked?: Asked): Promise<Company | undefined> {
  const [only, ...others] = await ownCompanies<Company>(asked)
  return others.length ? undefined : only
}
/** Sets the team's only company on a new record. `choose` is the form's own handler of a chosen company. */
export async function presetCompany(
  form: { id?: string; fkCompanyId?: string; fkCompanyName?: string },
  choose = ({ id, name }: Company): unknown => Object.assign(form, { fkCompanyId: id, fkCompanyName: name }),
) {
  const only = !form.id && !form.fkCompanyId && (await onlyCompany())
  if (only && !form.fkCompanyId) choose(only)
}
/** The company of new contracts: the team's default one, or the only one. */
export async function usualCompany(): Promise<RentCompany | undefined> {
  const companies = await ownCompanies<RentCompany>()
  return companies.find(({ defaultTag }) => Number(defaultTag) === 1 || companies.length === 1)
}

/** Opens the selection page, which hands the choice over as `selectCompanyResult`. */
export function useCompanyPicker(asks: object = allCompaniesQuery) {
  const { open } = usePage()
  return () => open('/pagesB/select/selectSonCompany', asks)
}
