import dayjs from 'dayjs'
import { leaseBaseApi } from '../../../src/api/leaseBaseApi'
import { mobileApi } from '../../../src/api/mobileApi'
import { newfunctionApi } from '../../../src/api/newfunctionApi'
import { inUse, kind, list, page, select, show } from '../../kernel/kind'
import { serve } from '../../kernel/serve'
import { refuse } from '../../kernel/world'
import { isAdmin } from '../../model/people'

/** One id names a member, whatever a page calls it. */
kind('EnterpriseEmp', {
  search: ['name', 'mobile'],
  view: (member) => ({
    fkEnterpriseEmpId: member.id,
    fkPersonId: member.id,
    statusDesc: inUse(member) ? '在职' : '离职',
  }),
})

/** What names a person as the one who looks after it. */
const kept = [
  ['RentOwner', 'fkEnterpriseEmp'],
  ['RentTenant', 'fkEnterpriseEmp'],
  ['RentContract', 'fkDefEmp'],
  ['RentAgreement', 'fkDefEmp'],
] as const

serve(mobileApi, { listMobileEmp: list('EnterpriseEmp') })

serve(leaseBaseApi, {
  /** Those who worked here in that month, for a part of it at least. */
  getListEmpByYearMonth({ yearMonthVal, ...query }, w) {
    const month = dayjs(yearMonthVal ? `${yearMonthVal}-01` : w.today)
    const [first, last] = [month.startOf('month'), month.endOf('month')].map((day) => day.format('YYYY-MM-DD'))
    const staff = [1, 0].flatMap((status) => select('EnterpriseEmp', { ...query, status }, w))
    return page(
      staff.filter(({ joinDate, leaveDate }) => joinDate <= last! && (!leaveDate || leaveDate >= first!)),
      query,
      (member) => show('EnterpriseEmp', member, w),
    )
  },
})

serve(newfunctionApi, {
  /** Whoever leaves hands over to a colleague what they looked after, and what they were allowed. */
  empdataToOtheremp({ fkEmpIdsource, fkEmpIdTraget }, w) {
    if (!isAdmin(w) && w.member?.id !== String(fkEmpIdsource)) refuse('只有管理员可以办理离职交接')
    const leaving = w.need('EnterpriseEmp', fkEmpIdsource)
    const heir = w.need('EnterpriseEmp', fkEmpIdTraget)
    if (heir.id === leaving.id) refuse('不能交接给本人')
    if (!inUse(heir)) refuse('该人员已离职')
    for (const [kind, field] of kept) {
      for (const { id } of w.by(kind, `${field}Id`, leaving.id)) {
        w.put(kind, id, { [`${field}Id`]: heir.id, [`${field}Name`]: heir.name })
      }
    }
    w.put('EnterpriseEmp', heir.id, { roleIds: [...new Set([...heir.roleIds, ...leaving.roleIds])] })
    w.put('EnterpriseEmp', leaving.id, { roleIds: [] })
  },
})
