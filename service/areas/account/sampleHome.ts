/*
 * Signs in as one user after another, reads the functions granted to them, and saves the frequent
 * ones among these through the service's own calls.
 */
import { mobileApi } from '../../../src/api/mobileApi'
import type { FunctionGroup } from '../../../src/records/account'
import type { Sample } from '../../kernel/sample'
import { signIn } from '../../kernel/session'
import type { FunctionId } from '../../model/menu'

const frequentFunctions: FunctionId[] = [
  '收房租',
  '交房租',
  '出租合约',
  '业主合约',
  '出租房源',
  '账单审核',
  '借还款',
  '报事报修',
  '经营分析表',
  '每日对账',
]

/** Puts frequent functions on each user's home page. */
export function fillHome(sample: Sample) {
  const { root } = sample
  for (const user of root.all('User')) {
    sample.as(signIn(root, user))
    const granted = sample.call<FunctionGroup[]>(mobileApi.listRoleFunction).flatMap((group) => group.functionList)
    // Keeps the order of `frequentFunctions`; ids that were not granted, such as 交房租 for the role
    // 租赁专员, drop out.
    const fkFunctionIdList = frequentFunctions.filter((id) => granted.some((entry) => entry.id === id))
    sample.call(mobileApi.addUsuallyFunction, { fkFunctionIdList })
  }
}
