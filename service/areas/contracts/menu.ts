/*
 * Declares the menu group 合约. Each entry gives a label, a name such as `FileLock` and the path of
 * a page, in this order.
 */
import { group } from '../../model/menu'

export const menu = group('合约', [
  ['出租合约', 'Agreement', 'pagesB/rentContarct/index'],
  ['业主合约', 'UserBusiness', 'pagesB/delegateContarct/index'],
  ['租客管理', 'EveryUser', 'pagesB/rentManager/rentManager'],
  ['业主管理', 'IdCardH', 'pagesB/ownerManager/ownerManager'],
  ['批量锁定', 'FileLock', 'pagesB/batch/batchLock'],
  ['批量设置', 'SettingTwo', 'pagesD/batchOpt/index'],
  ['合约模板', 'FileWord', 'pagesD/exportData/index'],
  ['调整维护人员', 'UserToUserTransmission', 'pagesD/changeEmp/changeEmp'],
])
