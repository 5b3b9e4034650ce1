import type { Doc } from '../kernel/store'
import { once, refuse, type World } from '../kernel/world'
import { isNamed } from './approvals'
import type { FunctionId } from './menu'
import { may } from './people'

/**
 * What somebody earns is known to themselves, and to those who work with wages. Here are the team's records for those
 * who make its sheets.
 */
export const asWageClerk = (w: World, ...functions: FunctionId[]): World =>
  may(w, '发工资', ...functions) ? w : refuse('您没有处理工资的权限')

/** The same for what companies' shareholders hold and get. */
export const asShareClerk = (w: World, ...functions: FunctionId[]): World =>
  may(w, '股东管理', ...functions) ? w : refuse('您没有处理股东事务的权限')

const isClerk = once((w) => may(w, '发工资', '工资审核', '工资支付', '工资复核'))

/** Whether the user sees what everybody gets, or what all get on sheets and payments that they are to approve. */
export const seesAll = (w: World, ...approved: Doc[]) => isClerk(w) || approved.some((doc) => isNamed(w, doc))
