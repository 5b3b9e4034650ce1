/** The periods of a profit report, by their `dateRangeType`. */
export const periodNames = ['自定义', '本月', '本季度', '半年', '全年']
