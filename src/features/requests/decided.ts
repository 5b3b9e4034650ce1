/** What lists of decisions are asked for; the service takes no notice of the month. */
export const decidedQuery = { fkCompanyName: '所属公司', groupType: '1', billYearMonth: '2023-05' }
