/*
 * Builds the menu group 基础资料, in which each row gives a label, an icon name and the path of a
 * page, in the order listed.
 */
import { group } from '../../model/menu'

export const menu = group('基础资料', [
  ['运营公司', 'BuildingTwo', 'pagesB/manager/filialeManager/filialeManager'],
  ['物业公司', 'BuildingFour', 'pagesB/manager/filialeManager/filialeWyManager'],
  ['项目管理', 'FolderOpen', 'pagesB/manager/projectManager/projectManager'],
  ['科目管理', 'TreeDiagram', 'pagesB/manager/freeItemManager/freeItemManager'],
  ['资金账户', 'Bank', 'pagesB/manager/fundAccountManager/fundAccountManager'],
  ['外部联系人', 'PeopleSpeak', 'pagesB/manager/companyerManager/companyerManager'],
])
