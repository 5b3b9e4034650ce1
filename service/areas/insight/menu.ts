/*
 * Lists the menu entries of this area in three groups: clients, pending work and statistics. An
 * entry consists of its caption, the name of its icon and the path of its page.
 */
import { group } from '../../model/menu'

/**
 * Where a path has a `title`, it repeats the caption, so change both together. The first two
 * entries share a page and differ by `type`. Unlike the links in messages, these paths start
 * without a slash.
 */
export const menu = [
  ...group('客户', [
    ['带看记录', 'PreviewOpen', 'pagesB/follow/follow?title=带看记录&type=2'],
    ['业主跟进', 'Communication', 'pagesB/follow/follow?title=业主跟进&type=1'],
    ['催款记录', 'PhoneCall', 'pagesB/follow/followMoney?title=催款记录'],
    ['跟进管理', 'Flag', 'pagesA/visit/visit'],
    ['联系管理', 'PhoneTwo', 'pagesA/contactManager/contactManager'],
    ['客户分析', 'DataUser', 'pagesD/statistics/personal/clientAnalyse'],
    ['签约收款分析', 'MarketAnalysis', 'pagesD/statistics/personal/signAnalyse'],
  ]),
  ...group('待办', [
    ['我的待办', 'Plan', 'pagesD/myAgenda/myAgenda'],
    ['待审核账单', 'Stamp', 'pagesD/myAgenda/auditIndex'],
    ['待支付', 'Hourglass', 'pagesD/myAgenda/payIndex'],
    ['待办分类', 'CategoryManagement', 'pagesA/waitWork/index?title=待办分类'],
    ['待办总览', 'ViewGridList', 'pagesA/waitWork/waitWork?title=待办总览'],
    ['全部消息', 'Message', 'pagesA/waitWork/message?title=全部消息'],
  ]),
  ...group('经营统计', [
    ['统计面板', 'DashboardOne', 'pagesB/pannel/index'],
    ['客户趋势', 'TrendTwo', 'pagesD/statistics/clientNum/index?title=客户趋势'],
    ['签约收款', 'ChartStock', 'pagesD/statistics/signAmount/index'],
    ['跟进统计', 'ChartHistogramOne', 'pagesD/statistics/clientFollow/index?title=跟进统计'],
  ]),
]
