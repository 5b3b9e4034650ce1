/** What a report of profit may be about, by its `dateRangeType`. */
export const periodNames = ['自定义', '本月', '本季度', '半年', '全年']
