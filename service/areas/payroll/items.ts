/*
 * Supplies the items of a wage line for one staff group and keeps their default amounts. Every
 * path starts from wageSubjects, which picks the subjects under the group's parent; defaultItems
 * turns these into items with amounts and flags, and both the entry form and the page of default
 * amounts are built from its result. Defaults live in records of one kind, of which the last one
 * counts, so saving adds a record that editItemStard has merged with the one before.
 */
import { leaseBaseApi } from '../../../src/api/leaseBaseApi'
import { newfunctionApi } from '../../../src/api/newfunctionApi'
import { workOvertimeApi } from '../../../src/api/workOvertimeApi'
import { wageSides, staffGroups, standardItems, type WageFeeItem } from '../../../src/records/wage'
import { validAmount } from '../../../src/utils/money'
import { add, isGiven } from '../../kernel/kind'
import { serve, serveTo } from '../../kernel/serve'
import type { Doc } from '../../kernel/store'
import { refuse, type World } from '../../kernel/world'
import { writeLog } from '../../model/log'
import { hadLeft } from '../../model/membership'
import { subjects } from '../../model/subjects'
import { asWageClerk } from '../../model/wageRights'
import { staffGroupOf, wageLines, wageSheetKind } from './sheet'

/** Wage items are subjects: built-in ones, and those of the team. This kind stores their default amounts. */
const wageStandardKind = 'WageStandard'
/**
 * Keyed by name over all staff groups, so of two items with the same name the later one wins.
 * Look-ups use a subject's key.
 */
const builtInItems = new Map(
  Object.values(standardItems())
    .flat()
    .map((item) => [item.fkFeeItemName, item]),
)

const wageSubjects = (w: World, empTag: unknown) =>
  subjects(w).filter(({ parentId }) => parentId === staffGroupOf(empTag).subjectId)
/**
 * Gives '' when no default was stored, while a stored 0 survives because of the ??.
 */
const defaultAmount = (w: World, { id }: Doc) => w.all(wageStandardKind).at(-1)?.amounts[id] ?? ''

/** A team's own items are typed for each person, and their income is paid to that person. */
const ownItem = ({ staticsType }: Doc): Pick<WageFeeItem, 'inputFlag' | 'usingFlag' | 'usingFlagStatus'> => ({
  inputFlag: 1,
  usingFlag: staticsType === 2 ? 2 : 1,
  usingFlagStatus: 1,
})

/** The items of new lines with their default amounts, income first. */
export function defaultItems(w: World, empTag: unknown): WageFeeItem[] {
  const items = wageSubjects(w, empTag).map((subject): WageFeeItem => {
    const { inputFlag, usingFlag, usingFlagStatus } = builtInItems.get(subject.key) || ownItem(subject)
    return {
      fkFeeItemId: subject.id,
      fkFeeItemName: subject.name,
      amount: defaultAmount(w, subject),
      inputFlag,
      usingFlag,
      ...(usingFlag === 1 && { usingFlagStatus }),
    }
  })
  return Object.values(wageSides(items)).flat()
}

/** The other companies that pay somebody for the month. */
function otherPayers(w: World, { fkEmpId, yearMonthVal, fkCompanyId }: Record<string, any>) {
  // Ids are compared as strings, since a query may carry a number.
  const sheets = w
    .by(wageSheetKind, 'yearMonthVal', yearMonthVal)
    .filter((sheet) => sheet.fkCompanyId !== String(fkCompanyId))
    .filter(({ id }) => wageLines(w, id).some(({ objPersonId }) => objPersonId === fkEmpId))
  // A company can have two sheets for one month, hence the Set.
  return [...new Set(sheets.map((sheet) => w.get('RentCompany', sheet.fkCompanyId)?.name as string))]
}

serve(leaseBaseApi, {
  getObjRentFeeItemByWage({ empTag, ...asked }, w) {
    const items = defaultItems(asWageClerk(w), empTag)
    // If no person is found, the default amounts stay as they are.
    const person = w.get('EnterpriseEmp', asked.fkEmpId)
    // who had left before may still get a commission, but no wage
    const proposed =
      person && hadLeft(person, asked.yearMonthVal) ? items.map((item) => ({ ...item, amount: 0 })) : items
    const { income: inFeeItemList, deductions: outFeeItemList } = wageSides(proposed)
    return { inFeeItemList, outFeeItemList, payers: otherPayers(w, asked) }
  },
})

serveTo((w) => asWageClerk(w, '工资明细调整'), workOvertimeApi, {
  itemStardListNew({ empTag }, w) {
    const known = new Map(wageSubjects(w, empTag).map((subject) => [subject.id, subject]))
    const rows = (items: WageFeeItem[]) =>
      items.map(({ fkFeeItemId, amount: defaultVal }) => {
        // The subject is found, because defaultItems starts from the same wageSubjects for this
        // empTag.
        const subject = known.get(fkFeeItemId)!
        return { ...subject, defaultVal, flag: subject.flag ?? 2 }
      })
    const { income, deductions } = wageSides(defaultItems(w, empTag))
    return { retListIn: rows(income), retListOut: rows(deductions) }
  },
  editItemStard(body, w) {
    const sent = Object.values(body) as Doc[]
    // An empty field is allowed here and clears the default below.
    const wrong = sent.find(({ defaultVal }) => isGiven(defaultVal) && validAmount(defaultVal) === undefined)
    if (wrong) refuse(`请正确填写${wrong.name}`)
    const typed = Object.fromEntries(sent.map(({ id, defaultVal }) => [id, validAmount(defaultVal) ?? '']))
    // A page sends the items of one group, so the former amounts are spread first; without them
    // the defaults of the other groups would be lost.
    w.add(wageStandardKind, { amounts: { ...w.all(wageStandardKind).at(-1)?.amounts, ...typed } })
  },
})

serveTo((w) => asWageClerk(w, '工资明细调整'), newfunctionApi, {
  addfeeWage({ name, parentId, staticsType }, w) {
    const upper = staffGroups.find(({ subjectId }) => subjectId === String(parentId)) ?? refuse('请选择人员类别')
    // Names are unique within a group only; two groups may each have an item of the same name.
    if (wageSubjects(w, upper.empTag).some((subject) => subject.name === name)) refuse(`科目“${name}”已存在`)
    const subject = {
      name,
      type: 2,
      level: 3,
      parentId: upper.subjectId,
      staticsType: Number(staticsType) === 2 ? 2 : 1,
    }
    add('RentFeeItem')(subject, w)
    writeLog(w, 'subject', `新增科目“${name}”`)
  },
})
