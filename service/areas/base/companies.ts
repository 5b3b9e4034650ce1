/*
 * Keeps a team's companies, their money accounts and its projects, and refuses changes that would
 * break what refers to them. The declared kinds supply the checks, filters and references that the
 * shared handlers work by. Many requests go straight to those handlers, while companies and
 * accounts get extra steps around them: a single default company, comparisons that follow their
 * account to another company, and a deletion that depends on the balance. Accounts hang on
 * companies by fkCompanyId.
 */
import { appApi } from '../../../src/api/appApi'
import { leaseApi } from '../../../src/api/leaseApi'
import { leaseBaseApi } from '../../../src/api/leaseBaseApi'
import { workOvertimeApi } from '../../../src/api/workOvertimeApi'
import { price } from '../../../src/utils/money'
import {
  add,
  detail,
  edit,
  hasReferences,
  idOf,
  inUse,
  isGiven,
  declareKind,
  list,
  page,
  remove,
  select,
  show,
} from '../../kernel/kind'
import { serve, serveTo } from '../../kernel/serve'
import type { Doc } from '../../kernel/store'
import { refuse, type World } from '../../kernel/world'
import { balance, neverCompared, setsOpening } from '../../model/balance'
import { accountChanges, addPayee, editPayee } from '../../model/payee'
import { keepsBase, may, seesMoney, worksIn, worldIn } from '../../model/people'
import { listCounterparts } from './people'

declareKind('RentCompany', {
  search: ['name', 'simpleName'],
  filters: ['type'],
  showAll: true,
  own: ['accountItems', 'accountChanges'],
  check: ({ name }) => !name && '请输入公司名称',
  // accountsOf is a const declared further down, which works because view runs when a company is
  // shown, after the module has loaded.
  view: ({ id }, w) => ({ accountItems: accountsOf(w, id) }),
  usedBy: { '*': ['fkCompanyId', 'objPersonId', 'payeeId'], RentDepartment: 'companyId' },
})
// A transfer names accounts in two fields of its own. Without both in usedBy, an account known
// only from transfers would seem unused and be removed.
declareKind('RentAccount', {
  filters: ['type'],
  own: ['opening', 'carried'],
  closed: [['opening', 'carried'], seesMoney],
  check: ({ fkCompanyId, name }) => (!fkCompanyId && '请选择所属公司') || (!name && '请填写账户名称'),
  usedBy: { '*': 'fkAccountId', RentTransfer: ['fromFkAccountId', 'toFkAccountId'] },
})
declareKind('RentProject', {
  check: ({ fkCompanyId, name }) => (!fkCompanyId && '请选择所属公司') || (!name && '请填写项目名称'),
  usedBy: { '*': 'fkProjectId' },
})

/**
 * fkCompanyId is spread last, so a query can't replace it. Without a status the result holds the
 * accounts in use; status 0 gives the deleted ones.
 */
const accountsOf = (w: World, fkCompanyId: string, query: object = {}) =>
  select('RentAccount', { ...query, fkCompanyId }, w).map((account) => show('RentAccount', account, w))

/** Saves a company. If it is the new default company, it replaces the former one. */
const saveCompany = (save: ReturnType<typeof add>) => (body: Record<string, any>, w: World) => {
  const company = save(body, w)
  // Read from the saved record and not from the body, so an edit that doesn't mention the tag is
  // judged by the stored one.
  if (Number(company.defaultTag) !== 1) return company
  if (!keepsBase(w)) refuse('您没有设置默认公司的权限')
  for (const { id } of w.all('RentCompany')) if (id !== company.id) w.put('RentCompany', id, { defaultTag: 0 })
  return company
}

/** Sorts the default company first and stopped ones last, since forms preset the first one. */
const rank = (company: Doc) => (!inUse(company) ? 2 : Number(company.defaultTag) === 1 ? 0 : 1)

serve(leaseApi, {
  listFiliale({ fkEnterpriseId, ...query }, own) {
    const w = worldIn(own, fkEnterpriseId)
    // Sorting comes before paging, so the default company opens the first page. A stopped company
    // ranks 2 even if it still has the default tag.
    const companies = select('RentCompany', query, w).sort((a, b) => rank(a) - rank(b))
    return page(companies, query, (company) => show('RentCompany', company, w))
  },
  addFiliale(body, w) {
    // The right 股东管理 is enough to add a company of type 1, but not to make it the default, which
    // saveCompany checks separately.
    if (Number(body.type) === 1 && !keepsBase(w) && !may(w, '股东管理')) refuse('您没有新增公司的权限')
    return saveCompany(addPayee('RentCompany'))(body, w)
  },
  listFundAccount: list('RentAccount'),
  listShowFundAccount: list('RentAccount'),
  /**
   * The choices of a report's filter by account: the team's companies with their accounts, the stopped companies and
   * deleted accounts last; or the counterparts of one type.
   */
  getCompanyAccount(query, w) {
    if (query.objPersonType) return listCounterparts(w, query)
    const companies = select('RentCompany', { keyWord: query.key, type: 1 }, w)
    const stoppedLast = companies.sort((a, b) => Number(inUse(b)) - Number(inUse(a)))
    return page(stoppedLast, query, ({ id, name, status }) => ({
      fkCompanyId: id,
      fkCompanyName: name,
      status,
      objPersonId: id,
      objPersonName: name,
      accountList: [...accountsOf(w, id), ...accountsOf(w, id, { status: 0 })],
    }))
  },
  listProject: list('RentProject'),
  listShowProject: list('RentProject'),
  addProject: add('RentProject'),
})
// This guard already demands keepsBase, so the refusal about the default company in saveCompany
// matters for addFiliale.
serveTo(keepsBase, leaseApi, { updateFiliale: saveCompany(editPayee('RentCompany', keepsBase)) })
serveTo((w) => keepsBase(w) || may(w, '项目管理'), leaseApi, {
  updateProject: edit('RentProject'),
  deleteProject: remove('RentProject'),
})

serve(appApi, {
  companyDetail(body, w) {
    const company = detail('RentCompany')(body, w)
    return { ...company, ...(seesMoney(w) && { accountChanges: accountChanges(w, company.id) }) }
  },
})
serveTo(keepsBase, workOvertimeApi, {
  companyDel(body, w) {
    // deleted accounts stay in reports, which list them by company
    if (w.by('RentAccount', 'fkCompanyId', idOf(body)).length) refuse('该记录已被使用，不能删除')
    // Refuses on the remaining references, such as a payment that names the company as payeeId.
    remove('RentCompany')(body, w)
  },
})

/** Saves an account. Until money has moved, it can go to another company, with its comparisons. */
function editAccount(body: Record<string, any>, w: World) {
  const account = w.need('RentAccount', body.id)
  // Determined before the save, which overwrites the company. A form that leaves the company out
  // moves nothing, and String lets a numeric id equal the stored text.
  const moves = isGiven(body.fkCompanyId) && String(body.fkCompanyId) !== account.fkCompanyId
  // Comparisons are exempt from the references because they move along below; a payment or
  // transfer still blocks the move.
  if (moves && hasReferences('RentAccount', account, w, 'RentReconcile')) refuse('该账户已有资金往来，不能更换所属公司')
  const saved = edit('RentAccount')(body, w)
  const { fkCompanyId } = saved
  if (moves)
    for (const { id } of w.by('RentReconcile', 'fkAccountId', account.id)) w.put('RentReconcile', id, { fkCompanyId })
  return saved
}

/** Deletes an account without money. If it was used, its payments stay, and so do the balances of past months. */
function deleteAccount(body: Record<string, any>, w: World) {
  const account = w.need('RentAccount', idOf(body))
  const held = balance(w, account)
  // A negative balance blocks the deletion as well, since anything but zero is truthy. An account
  // never compared gets this request first, before its amount is mentioned.
  if (held && neverCompared(w, account)) refuse('请先在每日对账中填写该账户的银行余额，再删除')
  if (held) refuse(seesMoney(w) ? `该账户余额为${price(held)}，不能删除` : '该账户仍有余额，不能删除')
  // An account can stand at zero while a payment to it awaits review, so the balance alone doesn't
  // settle whether it can go.
  if (w.by('Payment', 'fkAccountId', account.id).some(({ stage }) => stage === 'review'))
    refuse('该账户有流水待复核，不能删除')
  // Status 0 hides a used account from the usual lists but keeps the record that its payments and
  // reports point to. Without references, nothing needs it.
  if (hasReferences('RentAccount', account, w)) w.put('RentAccount', account.id, { status: 0 })
  else w.remove('RentAccount', account.id)
}

/** also for members who handle money, since they may need a new account */
serveTo((w) => keepsBase(w) || worksIn(w, '账单与资金'), leaseApi, {
  addFundAccount: add('RentAccount'),
  updateFundAccount: editAccount,
  deleteFundAccount: deleteAccount,
})
serveTo(seesMoney, leaseBaseApi, {
  getSelListFormAccount: (query, w) =>
    page(select('RentAccount', query, w), query, (account) => ({
      id: account.id,
      fkAccountId: account.id,
      fkAccountName: account.name,
      surplusAble: balance(w, account, w.today),
      begins: setsOpening(w, account),
      neverCompared: neverCompared(w, account),
    })),
})
