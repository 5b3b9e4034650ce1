/** The payment cycles that the forms of contracts offer. For the names of stored ones see `usualCycleName`. */
export const leaseCycles = [
  { periodVal: 0, periodValName: '一次性付', unitName: '', periodUnit: '0' },
  { periodVal: 1, periodValName: '月付', unitName: '月', periodUnit: '1' },
  { periodVal: 3, periodValName: '季度付', unitName: '月', periodUnit: '1' },
  { periodVal: 6, periodValName: '半年付', unitName: '月', periodUnit: '1' },
  { periodVal: 12, periodValName: '年付', unitName: '月', periodUnit: '1' },
  { periodVal: '-1', periodValName: '日付', unitName: '日', periodUnit: '2' },
]

/** Owners are paid by the month. */
export const ownerCycles = leaseCycles.filter(({ periodUnit }) => periodUnit === '1')
