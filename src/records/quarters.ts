export const quarterNames = ['第一季度', '第二季度', '第三季度', '第四季度']

/** A line of a year's table that sums up a quarter. */
export const isQuarter = ([name]: readonly unknown[]) => String(name ?? '').includes('季')
