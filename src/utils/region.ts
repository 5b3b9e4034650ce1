/** A province, a city or a district. */
export interface Region {
  name: string
  code: string
  child?: Region[]
}

/** All provinces with their cities and districts. The large table is loaded on the first call. */
export async function regions(): Promise<Region[]> {
  const { useCascaderAreaData } = await import('@vant/area-data')
  type Option = ReturnType<typeof useCascaderAreaData>[number]
  const region = ({ text, value, children }: Option): Region => ({
    name: text,
    code: value,
    child: children?.map(region),
  })
  return useCascaderAreaData().map(region)
}

/** The path from the province to the region with this code; empty if there is none. */
export function regionPath(table: Region[], code: string | number | null | undefined): Region[] {
  for (const region of table) {
    if (region.code === String(code)) return [region]
    const below = regionPath(region.child ?? [], code)
    if (below.length) return [region, ...below]
  }
  return []
}
