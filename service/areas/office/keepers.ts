import { leaseApi } from '../../../src/api/leaseApi'
import { leaseBaseApi } from '../../../src/api/leaseBaseApi'
import { newfunctionApi } from '../../../src/api/newfunctionApi'
import { inUse, page } from '../../kernel/kind'
import { serve, serveTo } from '../../kernel/serve'
import type { Doc } from '../../kernel/store'
import { refuse, type World } from '../../kernel/world'
import { contracts, described, handOver } from '../../model/contracts'
import { passOn } from '../../model/history'
import { kept } from '../../model/keepers'
import { notify } from '../../model/messages'
import { isAdmin, letsRooms } from '../../model/people'

/** Of one kind, all that the person looks after, or those among them that are `chosen`. Gives how many they were. */
function handAll(w: World, [kind, field]: (typeof kept)[number], from: Doc, to: Doc, chosen?: string[]) {
  const give = field === 'fkDefEmp' ? handOver : passOn
  const given = w.by(kind, `${field}Id`, from.id).filter(({ id }) => !chosen || chosen.includes(id))
  for (const { id } of given) give(w, kind, id, { [`${field}Id`]: to.id, [`${field}Name`]: to.name })
  return given.length
}

/** The two people of a hand-over, which only they who give or an administrator may begin. */
function pair(w: World, from: unknown, to: unknown) {
  if (!isAdmin(w) && w.member?.id !== String(from)) refuse('只有管理员可以办理离职交接')
  const [giver, heir] = [w.need('EnterpriseEmp', from), w.need('EnterpriseEmp', to)] as const
  if (heir.id === giver.id) refuse('不能交接给本人')
  if (!inUse(heir)) refuse('该人员已离职')
  return [giver, heir] as const
}

serve(newfunctionApi, {
  /** Whoever leaves hands over to a colleague what they looked after, what they were allowed and what they approve. */
  empdataToOtheremp({ fkEmpIdsource, fkEmpIdTraget }, w) {
    const [leaving, heir] = pair(w, fkEmpIdsource, fkEmpIdTraget)
    for (const each of kept) handAll(w, each, leaving, heir)
    // who takes over stays, whomever they once handed over to themselves
    w.put('EnterpriseEmp', heir.id, { roleIds: [...new Set([...heir.roleIds, ...leaving.roleIds])], heirId: '' })
    w.put('EnterpriseEmp', leaving.id, { roleIds: [], heirId: heir.id })
  },
})

serveTo(letsRooms, leaseBaseApi, {
  /** Owner contracts can be chosen one by one; without a choice it is all of them, as with every other kind. */
  adjustEmper({ objectType, objPersonId, objPersonId1, data, content }, w) {
    const type = kept[Number(objectType) - 1] ?? refuse('请选择维护类型')
    const chosen = type === kept[0] && data?.length ? data.map(({ id }: Doc) => String(id)) : undefined
    const [giver, heir] = pair(w, objPersonId, objPersonId1)
    const count = handAll(w, type, giver, heir, chosen)
    const message = `${giver.name}的${count}${type[2]}由您维护${content ? `：${content}` : ''}`
    if (count) notify(w, heir.id, { source: 1, header: '维护人员调整', message })
  },
})

serveTo(letsRooms, leaseApi, {
  /** Owner contracts one by one, or only those that one person looks after. */
  listRentContract: (query, w) =>
    page(contracts(w, 'owner', { ...query, fkDefEmpId: query.fkEnterpriseEmpId }), query, (contract) =>
      described(w, contract),
    ),
})
