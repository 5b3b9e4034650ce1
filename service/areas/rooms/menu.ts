/*
 * Lists the menu entries of this area under three groups: rooms, approval and statistics. Each
 * entry holds its label, an icon name and the path of its page, which may carry a query such as
 * the `title` of two of them. The groups are spread into one flat array.
 */
import { group } from '../../model/menu'

export const menu = [
  ...group('房源', [
    ['出租房源', 'BuildingOne', 'pagesB/manager/rentHouseManager/index'],
    ['业主房源', 'HomeTwo', 'pagesB/manager/delegateHouseManager/index'],
    ['预定管理', 'CalendarThirty', 'pagesA/previewHouse/previewHouse'],
    ['楼盘管理', 'City', 'pagesB/buildManager/buildManager'],
    ['报事报修', 'PhoneTelephone', 'pagesA/handleRepaire/index'],
    ['我的报修', 'Editor', 'pagesA/handleRepaire/myRepaire'],
    ['报修登记', 'Notepad', 'pagesC/allRepaire/allRepaire?title=报修登记'],
    ['维修管理', 'Tool', 'pagesA/repaireManage/index'],
    ['装修管理', 'FormatBrush', 'pagesA/decorationManage/index'],
    ['房源转租', 'Return', 'pagesC/rentHouse/turnRent/turnRent?title=房源转租'],
    ['转让房源', 'Switch', 'pagesA/changeCompany/index'],
    ['新增出租房源', 'AddSubset', 'pagesB/rentHouse/addRentHouse'],
    ['新增业主房源', 'AddItem', 'pagesD/rentHouse/addOwnerHouse'],
  ]),
  ...group('审核', [['房态审核', 'Key', 'pagesC/batch/houseState/batchAudit']]),
  ...group('经营统计', [['房源面积', 'AreaMap', 'pagesA/houseStatics/index']]),
]
