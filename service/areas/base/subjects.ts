import { appApi } from '../../../src/api/appApi'
import { leaseApi } from '../../../src/api/leaseApi'
import { leaseBaseApi } from '../../../src/api/leaseBaseApi'
import { newfunctionApi } from '../../../src/api/newfunctionApi'
import { workOvertimeApi } from '../../../src/api/workOvertimeApi'
import { add, edit, hasReferences, isGiven, declareKind, page, remove } from '../../kernel/kind'
import { serve, serveTo } from '../../kernel/serve'
import type { Doc } from '../../kernel/store'
import type { Records, World } from '../../kernel/world'
import { storeBuiltIn } from '../../model/builtIn'
import { sides } from '../../model/contractBills'
import { isDecorationDeposit } from '../../model/deposits'
import { logOf, writeLog } from '../../model/log'
import { keepsBase, may } from '../../model/people'
import { subjectOf, subjectPath, subjects } from '../../model/subjects'
import { builtInSubjects, subjectIcons } from './delivered'

declareKind('RentFeeItem', {
  builtIn: true,
  own: ['key', 'flag', 'child', 'childThree', 'parentName', 'levelName', 'moduleList'],
  usedBy: { '*': 'fkFeeItemId', RentFeeItem: 'parentId' },
  // the lines of settlements; those of wages keep the name, since a wage item that isn't paid any more has to go
  inLines: ({ id }, w) =>
    Object.values(sides).some(({ bill }) =>
      w.all(bill).some(({ feeItemList }) => feeItemList?.some(({ fkFeeItemId }) => fkFeeItemId === id)),
    ),
  check(subject, w) {
    const under = (lower: Doc, upper?: Doc) =>
      Number(upper?.level) === Number(lower.level) - 1 && Number(upper?.type) === Number(lower.type)
    if (!subject.name) return '请填写科目项名称'
    if (subject.parentId === subject.id || !under(subject, subjectOf(w, subject.parentId))) return '请选择上级科目'
    const lower = subject.id ? w.by('RentFeeItem', 'parentId', subject.id) : []
    return lower.some((each) => !under(each, subject)) && '请先移走下级科目'
  },
})

/** The modules whose forms offer a subject. Lower levels have those of the first one. */
const modulesOf = (w: World, subject: Doc): number[] => {
  const upper = subject.parentId && subjectOf(w, subject.parentId)
  return upper ? modulesOf(w, upper) : (subject.moduleList ?? [])
}

const selectSubjects = (w: World, { type, module }: Record<string, any>) =>
  subjects(w).filter(
    (subject) =>
      (!isGiven(type) || Number(subject.type) === Number(type)) &&
      (!isGiven(module) || modulesOf(w, subject).includes(Number(module))),
  )

const subjectRow = (w: World, subject: Doc) => ({ ...subject, parentName: subjectOf(w, subject.parentId)?.name ?? '' })

/** The subjects as a tree. Pages that choose a subject have another name for the `third` level. */
const subjectTree = (third: 'child' | 'childThree') => (query: Record<string, any>, w: World) => {
  const all = selectSubjects(w, query)
  const under = (upper: Doc) => all.filter(({ parentId }) => parentId === upper.id)
  return all
    .filter(({ level }) => Number(level) === 1)
    .map((first) => ({
      ...subjectRow(w, first),
      child: under(first).map((second) => ({
        ...subjectRow(w, second),
        [third]: under(second).map((subject) => subjectRow(w, subject)),
      })),
    }))
}

/** Logs each change of a subject. */
const withLog =
  (verb: string, change: (body: Record<string, any>, w: World) => unknown) => (body: Record<string, any>, w: World) => {
    const before = verb === '新增' ? undefined : subjectOf(w, body.id ?? body.reqId)?.name
    const { name = before } = body
    const result = change(body, w)
    const isRenamed = before && before !== name
    writeLog(w, 'subject', `${verb}科目“${before ?? name}”${isRenamed ? `为“${name}”` : ''}`)
    return result
  }

/**
 * Whether anything was booked as a deposit under a subject that gets another `name`. If it gets back the name that it
 * had before it was called a deposit, only bills entered since then count; older ones have smaller ids.
 */
function isBooked(w: World, subject: Doc, name: string) {
  const { id, bookedAs, calledSince, calledBefore } = subject
  if (!calledSince || name !== calledBefore) return Boolean(bookedAs) || hasReferences('RentFeeItem', subject, w)
  const isUnder = ({ fkFeeItemId }: Record<string, any>) =>
    subjectPath(w, fkFeeItemId).findLast(isDecorationDeposit)?.id === id
  return ['RentOtherBill', 'RentNovationBill', ...Object.values(sides).map(({ bill }) => bill)]
    .flatMap((bill) => w.all(bill))
    .some((bill) => bill.id > calledSince && (bill.feeItemList ?? [bill]).some(isUnder))
}

/**
 * Changes a subject. Money that was booked under it as a deposit stays one after it is renamed, but costs stay costs if
 * it was called a deposit by mistake.
 */
function changeSubject(body: Record<string, any>, w: World) {
  const before = w.editable('RentFeeItem', body.id)
  const { name = before.name } = body
  const wasDeposit = isDecorationDeposit(before)
  const isDeposit = isDecorationDeposit({ ...before, name, bookedAs: undefined })
  const wasBooked = wasDeposit && (isDeposit ? before.bookedAs : isBooked(w, before, name))
  const bookedAs = wasBooked ? (before.bookedAs ?? before.name) : undefined
  const { calledSince, calledBefore } =
    isDeposit && !wasDeposit ? { calledSince: w.store.nextId(), calledBefore: before.name } : before
  return edit('RentFeeItem')({ ...body, bookedAs, calledSince, calledBefore }, w)
}

serve(leaseApi, {
  listFreeItem: (query, w) => {
    const found = selectSubjects(w, query).filter(
      ({ level }) => !isGiven(query.level) || Number(level) === Number(query.level),
    )
    return page(found, query, (subject) => subjectRow(w, subject))
  },
  listShowFreeItem: subjectTree('childThree'),
})
/** Whether the user may change subjects, which include the items of wages. */
const keepsSubjects = (w: World) => keepsBase(w) || may(w, '科目管理', '工资明细调整')

serveTo(keepsSubjects, leaseApi, { deleteFreeItem: withLog('删除', remove('RentFeeItem')) })
serve(leaseBaseApi, { listCourseOption: subjectTree('childThree') })
serve(appApi, { getRentFeeItemInfo: subjectTree('child') })
serveTo(keepsSubjects, appApi, {
  addRentFeeItem: withLog('新增', add('RentFeeItem')),
  updateRentFeeItem: withLog('修改', changeSubject),
})
serve(workOvertimeApi, { getFeeLog: (query, w) => page(logOf(w, 'subject', query.homeId), query) })
serve(newfunctionApi, { getLogo: () => subjectIcons })

export function deliverSubjects(root: Records) {
  let weight = 0
  function put([key, lower = [], own]: BuiltInSubject, fields: { type: number; level: number; parentId?: string }) {
    const common = { weight: ++weight, status: 1, isUse: 1, flag: 1 }
    const { id: parentId } = storeBuiltIn(root, 'RentFeeItem', key, { ...common, ...fields, ...own })
    for (const each of lower) put(each, { type: fields.type, level: fields.level + 1, parentId })
  }
  for (const { subject, ...first } of builtInSubjects) put(subject, { ...first, level: 1 })
}
/** `key` is the original name, `name` the current one of a renamed subject */
export type BuiltInSubject = [key: string, lower?: BuiltInSubject[], own?: { id?: string; name?: string }]
