export const quarterNames = ['第一季度', '第二季度', '第三季度', '第四季度']

/** Whether a row of a year's table is the total of a quarter. */
export const isQuarter = ([name]: readonly unknown[]) => String(name ?? '').includes('季')
