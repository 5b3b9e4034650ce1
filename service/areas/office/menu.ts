import { group } from '../../model/menu'

export const menu = [
  ...group('账单与资金', [
    ['每日对账', 'CalendarThree', 'pagesC/dayAccount/dayAccount'],
    ['对账明细', 'TableReport', 'pagesC/dayAccount/dayAccountStatics'],
    ['内部转账', 'Transfer', 'pagesB/tranDeposit/tranDeposit'],
    ['收支登记', 'BookOpen', 'pagesA/incomeRegister/incomeRegister'],
  ]),
  ...group('待办', [
    ['审批记录', 'History', 'pagesA/billRecord/auditRecord'],
    ['支付记录', 'TransactionOrder', 'pagesA/billRecord/payRecord'],
    ['复核记录', 'FolderSearch', 'pagesA/billRecord/reviewRecord'],
  ]),
  ...group('审核', [['发票审核', 'TicketsChecked', 'pagesC/batch/ticket/batchAudit']]),
  ...group('发票', [
    ['发票申请', 'Ticket', 'pagesC/ticket/ticket'],
    ['发票作废', 'InvalidFiles', 'pagesD/auditRecord/ticketAudit'],
    ['发票统计', 'ChartRing', 'pagesC/statistics/ticket/index'],
    ['纳税统计', 'Percentage', 'pagesC/statistics/ticket/taxIndex'],
  ]),
  ...group('办公', [
    ['考勤打卡', 'Fingerprint', 'pagesA/attend/attend'],
    ['我的报销', 'ExpensesOne', 'pagesD/myApply/myApply'],
    ['通知管理', 'VolumeNotice', 'pagesB/manager/noticeManager/noticeManager'],
    ['产品管理', 'Commodity', 'pagesA/productManager/productManager'],
    ['仓库管理', 'Box', 'pagesA/stockManager/stockManager'],
    ['仓库库存', 'Cube', 'pagesA/stockManager/stockGoodsList'],
    ['视频中心', 'VideoTwo', 'pagesA/helpVideo/index'],
    ['意见反馈', 'Comment', 'pagesC/contactUs/add?title=意见反馈'],
  ]),
  ...group('流水', [
    ['其他流水', 'ListView', 'pagesC/flow/ortherFlow'],
    ['装修流水', 'Ladder', 'pagesC/flow/decorationFlow'],
    ['工资流水', 'BankCardOne', 'pagesC/flow/wageFlow'],
    ['借贷流水', 'Cycle', 'pagesC/flow/lendFlow'],
  ]),
  ...group('人员', [
    ['人员管理', 'Peoples', 'pagesA/empManage/index'],
    ['账号管理', 'PeopleSafe', 'pagesA/empManage/empManage?title=账号管理'],
    ['内部人员', 'AddressBook', 'pagesA/empManage/innerManage'],
    ['人员审核', 'PeoplePlus', 'pagesA/checkEmp/checkEmp'],
    ['部门管理', 'NetworkTree', 'pagesA/rentDepartment/rentDepartment'],
    ['角色管理', 'Permissions', 'pagesA/roleManage/roleManage'],
    ['管理员管理', 'UserPositioning', 'pagesA/adminManage/index'],
    ['考勤班次', 'AlarmClock', 'pagesA/admin/attendClass'],
    ['考勤位置', 'Local', 'pagesA/admin/attendAddress'],
  ]),
  ...group('其他设置', [
    ['流程配置', 'ConnectionPoint', 'pagesA/dynamicFlow/index'],
    ['数据配置', 'DatabaseSetting', 'pagesD/dictConfig/typeIndex'],
    ['团队信息维护', 'Announcement', 'pagesA/companyInfo/companyInfo'],
    ['删除流水', 'Delete', 'pagesD/superRight/deleteFlow'],
    ['公司转团队', 'Branch', 'pagesD/superRight/turnCompanyToGroup'],
  ]),
]
