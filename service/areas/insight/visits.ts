import { mobileApi } from '../../../src/api/mobileApi'
import { visitState } from '../../../src/records/visit'
import { add, kind, page, remove, select, show } from '../../kernel/kind'
import { serveTo } from '../../kernel/serve'
import { refuse } from '../../kernel/world'
import { keepsClients, teamOf } from '../../model/people'
import { weekday } from '../../model/period'

const name = 'Visit'
const { invalid, valid, archived } = visitState

kind(name, {
  search: ['fkContactName', 'content'],
  filters: ['objectType'],
  own: ['status', 'createName'],
  showAll: true,
  check: ({ fkContactName, content, visitTime }) =>
    (!fkContactName && '请选择跟进对象') || (!content && '请选择跟进内容') || (!visitTime && '请选择跟进时间'),
  view: ({ visitTime }, w) => ({
    weekName: weekday(visitTime),
    ddEnterpriseName: teamOf(w)?.fullName,
  }),
})

/** The states to which a visit can change. Archived ones stay archived. */
const next: Record<number, readonly number[]> = { [valid]: [invalid, archived], [invalid]: [valid], [archived]: [] }

serveTo(keepsClients, mobileApi, {
  listVisit(query, w) {
    const found = select(name, query, w).sort((a, b) => (a.visitTime < b.visitTime ? 1 : -1))
    return page(found, query, (visit) => show(name, visit, w))
  },
  addVisit: (form, w) => w.put(name, add(name)(form, w).id, { createName: w.member?.name }),
  setVisitStatus({ id, status }, w) {
    const visit = w.need(name, id)
    if (!next[visit.status]!.includes(Number(status))) refuse('当前状态下不能进行该操作，请刷新查看')
    w.put(name, id, { status: Number(status) })
  },
  deleteVisit(body, w) {
    if (w.need(name, body.reqId).status !== invalid) refuse('只能删除失效的跟进')
    remove(name)(body, w)
  },
})
