/*
 * Compares the function ids that the loaded areas declare with a list kept by hand, in both
 * directions, so that no id disappears or appears unnoticed. Roles store these ids, so a lost one
 * takes rights away from users. The areas are loaded before the functions are read, and each
 * comparison carries a message that tells whoever changed a menu what to do next.
 */
import { expect, test } from 'vitest'
import { loadAreas } from '../kernel/areas'
import { allFunctions } from './people'

/** The ids of all functions, which roles store. */
const keys = `
  出租房源 业主房源 预定管理 楼盘管理 报事报修 我的报修 报修登记 维修管理 装修管理 房源转租 转让房源
  新增出租房源 新增业主房源
  出租合约 业主合约 租客管理 业主管理 批量锁定 批量设置 合约模板 调整维护人员
  带看记录 业主跟进 催款记录 跟进管理 联系管理 客户分析 签约收款分析
  收房租 交房租 交物业费 批量收款 批量汇总 租客应收 截止本月应收 应收房租账单 业主应付 业主租金汇总
  业主押金汇总 业主结算汇总 租客结算汇总 物业费明细 收款修改 租客结算修改 业主结算修改 其他收支 其他收入
  付款申请 记装修 无房流水分解 每日对账 对账明细 内部转账 收支登记
  我的待办 待审核账单 待支付 待办分类 待办总览 全部消息 审批记录 支付记录 复核记录
  账单审核 汇总审核 汇总付款审核 汇总单审核 汇总支付审核 账单收款审核 批量收款审核 租客结算审核
  业主结算审核 其他账单审核 其他收入审核 付款申请审核 收款登记审核 付款登记审核 装修账单审核 装修批量审核
  装修支付审核 发票审核 借款审核 工资审核 房态审核
  系统流水收款 系统流水付款 流水批量收款 账单收款 批量账单收款 发起支付 租金记账 押金记账 物业费记账
  结算单记账 租客结算付款 业主结算付款 其他流水收款 其他流水付款 其他收入记账 付款申请记账 装修流水付款
  装修支付记账 借款支付 借款收款 工资支付
  系统流水复核 收款流水复核 租客结算复核 业主结算复核 其他流水复核 装修流水复核 借款复核 工资复核
  发票申请 发票作废 发票统计 纳税统计
  借还款 借款支付退回 借款收款退回 借还款统计 发工资 工资明细调整
  股东管理 股东名单 投资分红
  考勤打卡 我的报销 通知管理 产品管理 仓库管理 仓库库存 视频中心 意见反馈 我的工资
  智能设备 门禁设备
  其他流水 装修流水 工资流水 借贷流水 收支明细 流水明细 流水查询 账单详情 其他流水日报
  财务报表 团队财报 营业收支统计 账户余额表 科目收支表 股东利润统计 押金报表 装修统计 装修报表
  统计面板 客户趋势 签约收款 跟进统计 经营分析表 租金分析表 房源面积
  人员管理 账号管理 内部人员 人员审核 部门管理 角色管理 管理员管理 考勤班次 考勤位置
  运营公司 物业公司 项目管理 科目管理 资金账户 外部联系人
  流程配置 数据配置 团队信息维护 删除流水 公司转团队
`

test('functions keep the ids that roles store, even when they are renamed', async () => {
  await loadAreas()
  const ids: string[] = allFunctions().map(({ id }) => id)
  const known = keys.trim().split(/\s+/)

  // Lost ids are checked on their own first, so that they fail with the advice on renaming and
  // removing, not with that on additions.
  const gone = known.filter((id) => !ids.includes(id))
  const kept =
    'Users lose these functions. Renamed: keep the id, and add the new name at the end of its row in menu.ts. ' +
    'Removed: give their users another one in service/changes, then take them out of this list'
  expect(gone, kept).toEqual([])
  const added =
    'There are new functions. Read in service/README.md, under "Menu and sample data", which rights they give ' +
    'and how users get them, then add them to this list'
  // Both sides are sorted, so the order of the list doesn't matter. Since nothing is gone here, a
  // difference means a new id or one that occurs twice.
  expect(ids.toSorted(), added).toEqual(known.toSorted())
})
