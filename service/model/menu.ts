import type { MenuRow } from '../kernel/areas'
import { icon } from '../kernel/icons'

/** The groups of the menu, in the order of the workbench. */
export const menuGroups = [
  '房源',
  '合约',
  '客户',
  '账单与资金',
  '待办',
  '审核',
  '收付款',
  '复核',
  '发票',
  '工资与借款',
  '股东',
  '办公',
  '智能设备',
  '流水',
  '财务报表',
  '经营统计',
  '人员',
  '基础资料',
  '其他设置',
] as const

const colors = ['blue', 'green', 'orange', 'violet', 'red'] as const

/**
 * Declares functions of one group, to which other areas may add. Neighbours get different colours. Roles refer to a
 * function by its `id`, its first name: to rename it, add the new name at the end of its row, which also becomes its
 * page's title.
 */
export const group = <const Id extends string>(
  typeName: (typeof menuGroups)[number],
  rows: [id: Id, icon: Parameters<typeof icon>[0], link: string, name?: string][],
): MenuRow<Id>[] =>
  rows.map(([id, picture, link, name = id], index) => ({
    id,
    typeName,
    name,
    icon: icon(picture, colors[(menuGroups.indexOf(typeName) + index) % colors.length]!),
    wxUrl: `/${link.replace(`title=${id}`, `title=${name}`)}`,
  }))

/** A function of a menu, for the queue on its page. */
export const rowOf = <Id extends string>(menu: readonly MenuRow<Id>[], id: NoInfer<Id>): MenuRow =>
  menu.find((row) => row.id === id)!

/**
 * The ids of all functions, as a type, since checking a right with a misspelt name would silently lock everybody out.
 */
export type FunctionId = Menus['menu'][number]['id']
type Menus =
  | typeof import('../areas/base/menu')
  | typeof import('../areas/billing/menu')
  | typeof import('../areas/contracts/menu')
  | typeof import('../areas/devices/menu')
  | typeof import('../areas/expenses/menu')
  | typeof import('../areas/funds/menu')
  | typeof import('../areas/insight/menu')
  | typeof import('../areas/invoices/menu')
  | typeof import('../areas/loans/menu')
  | typeof import('../areas/office/menu')
  | typeof import('../areas/payroll/menu')
  | typeof import('../areas/reports/menu')
  | typeof import('../areas/rooms/menu')
