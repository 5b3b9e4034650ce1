import { mobileApi } from '@/api/mobileApi'
import type { EmployeeAccount } from '@/records/employee'
import { successfulAnswer } from '@/utils/successfulAnswer'

type Account = Pick<EmployeeAccount, 'name' | 'mobile'> & { id?: string }

/**
 * Names the colleagues who have had the phone number of a new or changed account, and what its new holder has to do;
 * empty if there are none. `fkEnterpriseId` is the account's team, if it isn't the current one.
 */
export async function formerHoldersWarning({ id, name, mobile }: Account, fkEnterpriseId?: string): Promise<string> {
  const query = { formerMobile: mobile, fkEnterpriseId }
  const found = await successfulAnswer(mobileApi.listEmp<{ records: FormerHolder[] } | null>(query))
  /** a new account with the number and name of a former member gets their record */
  const isSame = (one: FormerHolder) =>
    id ? one.id === id : one.status === '0' && one.name === name && one.mobile === mobile
  const others = found?.data?.records.filter((one) => one.formerMobile === mobile && !isSame(one)) ?? []
  if (!others.length) return ''
  const names = others.map((one) => `“${one.name}”`).join('、')
  const password = `${name}须先在登录页通过“忘记密码”设置新密码（换号后已设置的除外），才能进入团队。`
  const correct = id ? '' : '如果是同一人，请取消，并先在账号管理中改正原来的姓名或手机号。'
  return `${mobile}曾是${names}的手机号。${password}${correct}`
}

interface FormerHolder extends EmployeeAccount {
  formerMobile?: string
}
