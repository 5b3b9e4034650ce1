import type { MenuRow } from '../kernel/areas'
import { icon } from '../kernel/icons'

/** The groups of the menu, as the workbench shows them one below the other. */
export const groups = [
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

/** Functions of one group, which may have more of them from other areas. Neighbours differ in colour, in a group and across. */
export const group = (
  typeName: (typeof groups)[number],
  rows: [name: string, icon: Parameters<typeof icon>[0], link: string][],
): MenuRow[] =>
  rows.map(([name, picture, link], index) => ({
    typeName,
    name,
    icon: icon(picture, colors[(groups.indexOf(typeName) + index) % colors.length]!),
    wxUrl: `/${link}`,
  }))

/** An entry by its name, for the queue whose page it leads to. */
export function rowOf(menu: readonly MenuRow[], name: string): MenuRow {
  const row = menu.find((one) => one.name === name)
  if (!row) throw new Error(`the menu has no entry ${name}`)
  return row
}
