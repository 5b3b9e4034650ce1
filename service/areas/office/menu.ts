/*
 * Lists the office entries of the app's menu under four headings. Each row gives a title, an icon
 * name and the path of a page, and the groups are spread into one flat array, so the order here is
 * the order in `menu`.
 */
import { group } from '../../model/menu'

/**
 * A path may repeat its row's title as a parameter, as for 账号管理 and 意见反馈, so both must change
 * together. The texts 部门管理 and 人员管理 are also passed to `asEntitled` in departments.ts; look there
 * before renaming these rows.
 */
export const menu = [
  ...group('待办', [
    ['审批记录', 'History', 'pagesA/billRecord/auditRecord'],
    ['支付记录', 'TransactionOrder', 'pagesA/billRecord/payRecord'],
    ['复核记录', 'FolderSearch', 'pagesA/billRecord/reviewRecord'],
  ]),
  ...group('办公', [
    ['考勤打卡', 'Fingerprint', 'pagesA/attend/attend'],
    ['我的报销', 'ExpensesOne', 'pagesD/myApply/myApply'],
    ['收支登记', 'BookOpen', 'pagesA/incomeRegister/incomeRegister'],
    ['通知管理', 'VolumeNotice', 'pagesB/manager/noticeManager/noticeManager'],
    ['产品管理', 'Commodity', 'pagesA/productManager/productManager'],
    ['仓库管理', 'Box', 'pagesA/stockManager/stockManager'],
    ['仓库库存', 'Cube', 'pagesA/stockManager/stockGoodsList'],
    ['视频中心', 'VideoTwo', 'pagesA/helpVideo/index'],
    ['意见反馈', 'Comment', 'pagesC/contactUs/add?title=意见反馈'],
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
