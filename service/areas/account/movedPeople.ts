import { inUse } from '../../kernel/kind'
import type { Doc } from '../../kernel/store'
import type { Records } from '../../kernel/world'

/**
 * Returns the id of the member to whom moved records refer in the new team. People are known by their account, or by
 * name and phone number, which may have changed there. Those who aren't there become former members, whom the founder
 * replaces, with the days on which they can be paid wages. Their bank account comes along only if a moved bill names
 * them, or they get dividends.
 */
export function ensureMember(there: Records, founder: string, company: Doc, member: Doc, isPaid: boolean): string {
  const withLogin = (user: string) => there.by('EnterpriseEmp', 'fkUserId', user).find(inUse)
  const { name, mobile, fkUserId, createTime, joinDate, leaveDate, accountName, accountMemo, accountNo } = member
  // whoever gets their number with the company must prove it, as in the former team
  const formerPhones = { ...member.formerPhones, ...(fkUserId && { [mobile]: there.store.nextId() }) }
  const hadNumber = (one: Doc) => one.mobile === mobile || one.formerPhones?.[mobile]
  const alike = there.all('EnterpriseEmp').filter((one) => one.name === name && hadNumber(one))
  const known = (fkUserId && withLogin(fkUserId)) || (alike.find(inUse) ?? alike[0])
  const account = isPaid && accountNo && !known?.accountNo ? { accountName, accountMemo, accountNo } : {}
  if (known && inUse(known)) return there.put('EnterpriseEmp', known.id, account).id
  const worked = {
    heirId: known?.heirId || withLogin(founder)?.id,
    joinDate: known?.joinDate || joinDate,
    formerPhones: known?.formerPhones ?? formerPhones,
    leaveDate: [known?.leaveDate ?? '', leaveDate || there.today].sort()[1],
    ...(member.fkCompanyId === company.id && { fkCompanyId: company.id }),
    ...account,
  }
  if (known) return there.put('EnterpriseEmp', known.id, worked).id
  const left = { name, mobile, status: 0, roleIds: [], fkUserId: '', ...worked }
  const id = there.store.nextId()
  // the time of the former record: on a new one's first day, those who join would lose their days in the former team
  there.store.write(there.team, 'EnterpriseEmp', { ...left, id, createTime, revision: `${id}.1` })
  return id
}
