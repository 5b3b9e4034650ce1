/*
 * Lists the report pages of the menu in three groups: flows, financial reports and operating
 * statistics.
 */
import { group } from '../../model/menu'

/**
 * The spreads join the results of the three `group` calls into one flat array, in the order
 * written here. Where a path has a `title` in its query, it repeats the entry's label, so renaming
 * such an entry means changing both.
 */
export const menu = [
  ...group('流水', [
    ['收支明细', 'Schedule', 'pagesC/statistics/incomeExpensesFlow/index'],
    ['流水明细', 'List', 'pagesD/statistics/allFlow'],
    ['流水查询', 'Search', 'pagesC/statistics/incomeExpensesFlow/showAllFlow?title=流水查询'],
    ['账单详情', 'DocDetail', 'pagesD/statistics/allBill'],
    ['其他流水日报', 'Log', 'pagesC/statistics/ortherBill?title=其他流水日报'],
  ]),
  ...group('财务报表', [
    ['财务报表', 'TableFile', 'pagesD/statistics/enterpriseStatistics/index'],
    ['团队财报', 'ChartPieOne', 'pagesD/statistics/enterpriseStatistics/groupCharts'],
    ['营业收支统计', 'ChartHistogramTwo', 'pagesD/statistics/incomeExpensesStatistics/index'],
    ['账户余额表', 'Balance', 'pagesC/statistics/capitalAccount/index'],
    ['科目收支表', 'TreeList', 'pagesC/statistics/subject/index'],
    ['股东利润统计', 'ChartProportion', 'pagesC/statistics/shareholder/index?title=股东利润统计'],
    ['押金报表', 'TreasureChest', 'pagesD/statistics/deposit/index'],
    ['装修统计', 'Layers', 'pagesC/statistics/decoration/index'],
    ['装修报表', 'ChartLine', 'pagesD/statistics/decoration/indexNew'],
  ]),
  ...group('经营统计', [
    ['经营分析表', 'Analysis', 'pagesD/statistics/manageStatistics/index'],
    ['租金分析表', 'StockMarket', 'pagesD/statistics/rentPrice/index'],
  ]),
]
