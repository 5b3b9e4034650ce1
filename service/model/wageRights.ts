import type { Doc } from '../kernel/store'
import { cachedForRequest, refuse, type World } from '../kernel/world'
import { namesUser } from './approvals'
import type { FunctionId } from './menu'
import { may } from './people'

/** Returns the world for members who make wage sheets, and refuses others: wages are confidential. */
export const asWageClerk = (w: World, ...functions: FunctionId[]): World =>
  may(w, '发工资', ...functions) ? w : refuse('您没有处理工资的权限')

/** Returns the world for members who manage shareholders, and refuses others. */
export const asShareClerk = (w: World, ...functions: FunctionId[]): World =>
  may(w, '股东管理', '股东名单', ...functions) ? w : refuse('您没有处理股东事务的权限')

const isClerk = cachedForRequest((w) => may(w, '发工资', '工资审核', '工资支付', '工资复核'))

/** Whether the user may see the wages of all members, or those on a sheet or payment that they have to approve. */
export const seesAllWages = (w: World, ...approved: Doc[]) => isClerk(w) || approved.some((doc) => namesUser(w, doc))
