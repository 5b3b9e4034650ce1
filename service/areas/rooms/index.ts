import type { Records } from '../../kernel/world'
import { storeBuiltIn } from '../../model/builtIn'
import './applications'
import './areas'
import './board'
import './buildings'
import './register'
import './rooms'
import './state'
import './transfers'

/** The built-in types of rooms and furnishings. Forms preset the first type by its id. */
export function start(root: Records) {
  storeBuiltIn(root, 'RentHousingType', '写字楼', { id: '1517049991847067654' })
  for (const type of ['住宅', '公寓', '商铺', '厂房', '仓库', '车位']) storeBuiltIn(root, 'RentHousingType', type)
  const goods =
    '办公桌 办公椅 文件柜 沙发 茶几 空调 床 床垫 衣柜 书桌 电视 冰箱 洗衣机 热水器 抽油烟机 燃气灶 窗帘 智能门锁'
  for (const one of goods.split(' ')) storeBuiltIn(root, 'RentGoods', one, { maintainFlag: 0 })
}
