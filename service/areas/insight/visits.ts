/*
 * Registers visits as a record kind and answers the mobile calls that list, add, change and delete
 * them, for users whom followsClients admits. A visit can go from valid to invalid and back, or
 * from valid to archived, and deletion is refused unless it is invalid.
 */
import { mobileApi } from '../../../src/api/mobileApi'
import { visitStates } from '../../../src/records/visit'
import { add, declareKind, page, remove, select, show } from '../../kernel/kind'
import { serveTo } from '../../kernel/serve'
import { refuse } from '../../kernel/world'
import { followsClients, teamOf } from '../../model/people'
import { weekday } from '../../model/period'

const visitKind = 'Visit'
const { invalid, valid, archived } = visitStates

declareKind(visitKind, {
  search: ['fkContactName', 'content'],
  filters: ['objectType'],
  own: ['status', 'createName'],
  showAll: true,
  // Yields the message for the first empty field, or false when all three are filled.
  check: ({ fkContactName, content, visitTime }) =>
    (!fkContactName && '请选择跟进对象') || (!content && '请选择跟进内容') || (!visitTime && '请选择跟进时间'),
  view: ({ visitTime }, w) => ({
    weekName: weekday(visitTime),
    ddEnterpriseName: teamOf(w)?.fullName,
  }),
})

/** The states to which a visit can change. Archived ones stay archived. */
const nextStates: Record<number, readonly number[]> = {
  [valid]: [invalid, archived],
  [invalid]: [valid],
  [archived]: [],
}

serveTo(followsClients, mobileApi, {
  listVisit(query, w) {
    const found = select(visitKind, query, w).sort((a, b) => (a.visitTime < b.visitTime ? 1 : -1))
    return page(found, query, (visit) => show(visitKind, visit, w))
  },
  addVisit: (form, w) => w.put(visitKind, add(visitKind)(form, w).id, { createName: w.member?.name }),
  setVisitStatus({ id, status }, w) {
    const visit = w.need(visitKind, id)
    // The status may arrive as text and includes compares strictly, so it is converted first. The
    // refusal comes before the write, which leaves the stored state as it was.
    if (!nextStates[visit.status]!.includes(Number(status))) refuse('当前状态下不能进行该操作，请刷新查看')
    w.put(visitKind, id, { status: Number(status) })
  },
  deleteVisit(body, w) {
    if (w.need(visitKind, body.reqId).status !== invalid) refuse('只能删除失效的跟进')
    remove(visitKind)(body, w)
  },
})
