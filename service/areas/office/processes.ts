/*
 * Lists the approval processes, shows their levels and stores changes to them. A save doesn't
 * overwrite anything: it adds a RentProcess record, and the last record of a process is its
 * current version. Rows carry a version's id in fkProcessBillId, which selects the levels to show
 * and, on saving, reveals that somebody else has saved in between. Levels hold the ids of members;
 * their names, and the successors of those who left, are looked up when the current version is
 * read.
 */
import { appApi } from '../../../src/api/appApi'
import { booksMoney, type RentProcess, type RentProcessObj } from '../../../src/records/process'
import { inUse } from '../../kernel/kind'
import { serve, serveTo } from '../../kernel/serve'
import { refuse, type World } from '../../kernel/world'
import { processes, type Level, type Process } from '../../model/approvals'
import { asAdmin, membersOrSuccessors, teamOf } from '../../model/people'

const allProcesses = Object.values(processes)

/** All versions of a process, the current one last. If that has no levels, everybody with such a role decides. */
const versionsOf = (w: World, id: unknown) => w.by('RentProcess', 'processId', id)
/**
 * Only the very last version is considered. If it has no levels, the result is undefined and not
 * an earlier version that had some.
 */
const currentVersion = (w: World, id: unknown) =>
  versionsOf(w, id)
    .slice(-1)
    .find(({ levels }) => levels.length)
const teamIdentity = (w: World) => ({ ddEnterpriseId: w.team, ddEnterpriseName: teamOf(w)?.fullName })

function processRow(w: World, { id, name, memo }: Process): RentProcess {
  const current = currentVersion(w, id)
  return {
    id: String(id),
    name,
    memo,
    isConfig: current ? '已配置' : '未配置',
    status: 1,
    totalLevel: current?.levels.length ?? 0,
    fkProcessBillId: current?.id ?? '',
    ...teamIdentity(w),
  }
}

const memberName = (w: World, id: string): string => w.get('EnterpriseEmp', id)?.name ?? ''

/** A level with those who decide now and are notified, in place of members who have left. */
const withSuccessors = (w: World, { empIds, ccIds = [], ...level }: Level): Level => ({
  ...level,
  empIds: membersOrSuccessors(w, empIds),
  ccIds: membersOrSuccessors(w, ccIds),
})

/**
 * A row has room for one auditor, so only the first of empIds is shown, while all of ccIds are. A
 * level that names nobody gets an empty objId.
 */
function levelRow(w: World, { name, empIds, ccIds = [], flowFlag }: Level, index: number, id: string): RentProcessObj {
  const member = w.get('EnterpriseEmp', empIds[0])
  return {
    levelNum: index + 1,
    levelName: name ?? '',
    fkProcessId: id,
    objId: empIds[0] ?? '',
    objName: member && `${member.name}(${member.mobile})`,
    objccId: ccIds,
    objccName: ccIds.map((one) => memberName(w, one)),
    ...(booksMoney(id) && { flowFlag: flowFlag ?? 0 }),
    ...teamIdentity(w),
  }
}

/** In a process of payments, one has to book the money. */
const defaultLevels = (id: string): Level[] => (booksMoney(id) ? [{ name: '', empIds: [], flowFlag: 1 }] : [])

function levelFields(w: World, sent: RentProcessObj, index: number): Level {
  const { levelName, objId, objccId = [], flowFlag } = sent
  if (!levelName) refuse(`请输入${index + 1}级名称`)
  const auditor = w.get('EnterpriseEmp', objId)
  if (!auditor || !inUse(auditor)) refuse(`请选择${index + 1}级审核对象`)
  // Members who left are replaced before storing; otherwise clearSuccessors would take them for
  // newly named and clear their successors. The auditor isn't replaced but must be in use.
  const ccIds = membersOrSuccessors(w, objccId.map(String))
  return { name: levelName, empIds: [auditor.id], ccIds, ...(Number(flowFlag) === 1 && { flowFlag: 1 as const }) }
}

const auditors = (levels: Level[]) => levels.flatMap(({ empIds }) => empIds)
const allNamed = (levels: Level[]) => levels.flatMap(({ empIds, ccIds = [] }) => [...empIds, ...ccIds])

/** Clears the successors of members whom a process newly names, since those took over only an earlier job. */
function clearSuccessors(w: World, before: Level[], now: Level[]) {
  // Auditors are also compared on their own, because approving is a new job for somebody who only
  // got copies. With auditor a and copy b before, and auditor b now, the first pass clears the
  // successor of b; the second alone would know b already.
  for (const named of [auditors, allNamed]) {
    // The form shows successors in place of those who left, so saving it unchanged must not count
    // them as new.
    const known = [...named(before), ...membersOrSuccessors(w, named(before))]
    for (const id of named(now)) if (!known.includes(id)) w.put('EnterpriseEmp', id, { heirId: '' })
  }
}

serve(appApi, {
  rentProcessListFor: (_, w) => allProcesses.map((process) => processRow(w, process)),
  getRentProcessObjList({ id, fkProcessBillId }, w) {
    const version = w.get('RentProcess', fkProcessBillId)
    const processId = String(version?.processId ?? id)
    const levels: Level[] = version?.levels ?? defaultLevels(processId)
    // Without any version, both ids are undefined and therefore equal; the default levels then
    // pass through withSuccessors, which has nobody to replace.
    const isCurrent = version?.id === currentVersion(w, processId)?.id
    return levels.map((level, index) => levelRow(w, isCurrent ? withSuccessors(w, level) : level, index, processId))
  },
  rentProcessList: ({ id }, w) =>
    versionsOf(w, id)
      .filter(({ levels }) => levels.length)
      .toReversed()
      .map((version): RentProcess => ({
        id: version.id,
        fkProcessId: String(version.processId),
        name: allProcesses.find((process) => process.id === version.processId)!.name,
        status: version === currentVersion(w, id) ? 1 : 0,
        totalLevel: version.levels.length,
        fkProcessBillId: version.id,
        createTime: version.createTime,
        ...teamIdentity(w),
      })),
})
serveTo(asAdmin, appApi, {
  /** Stores a new version of a process. Documents under way keep their levels. */
  addRentProcessObj({ rentProcess, rentProcessObjList }, w) {
    // Ids are compared as text, but the process's own id is stored, because rentProcessList looks
    // up the name with a strict comparison.
    const processId =
      allProcesses.find(({ id }) => String(id) === String(rentProcess?.fkProcessId))?.id ?? refuse('请选择流程')
    if (!rentProcessObjList?.length) refuse('请至少设置一级审核')
    const begun = rentProcess.fkProcessBillId
    // An empty string stands for a form opened while the process had no levels. A form opened on
    // version a is refused once b is current; one that sends no version skips the check.
    if (begun !== undefined && begun !== (currentVersion(w, processId)?.id ?? ''))
      refuse('该流程刚被他人修改，请重新打开后再调整')
    const levels = (rentProcessObjList as RentProcessObj[]).map((sent, index) => levelFields(w, sent, index))
    // For a process of payments, zero or two booking levels make this true !== false, which
    // refuses; exactly one passes.
    if (booksMoney(processId) !== (levels.filter(({ flowFlag }) => flowFlag).length === 1))
      refuse('请至少选择一个为记账流程')
    // This has to run before the new version is added. Afterwards, currentVersion would return the
    // new levels, and nobody would seem newly named.
    clearSuccessors(w, currentVersion(w, processId)?.levels ?? [], levels)
    w.add('RentProcess', { processId, levels })
  },
})
