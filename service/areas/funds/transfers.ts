/*
 * Keeps transfers between two accounts of one company, and declares a bill for the bank's fee. A
 * form passes through transferFields, which checks it and picks what is stored, and then through
 * saveTransfer, which compares a submitted amount with the balance before it writes. Only a draft
 * can be changed or deleted; submitting sets the state to checked at once. Listing, details and
 * changes each have their own condition for access.
 */
import { leaseApi } from '../../../src/api/leaseApi'
import { transferStates } from '../../../src/records/transfer'
import { minus, round } from '../../../src/utils/money'
import { declareKind, list, show } from '../../kernel/kind'
import { serveTo } from '../../kernel/serve'
import type { Doc } from '../../kernel/store'
import { refuse, type World } from '../../kernel/world'
import { balance, neverCompared, usableAccount } from '../../model/balance'
import { declareBills } from '../../model/bills'
import { may, seesMoney, worksIn } from '../../model/people'
import { builtInSubject } from '../../model/subjects'

type Form = Record<string, any>
const transferKind = 'RentTransfer'

declareKind(transferKind, {
  search: ['fromFkAccountName', 'toFkAccountName', 'fromFkCompanyName', 'memo'],
  // Names aren't stored with a transfer but looked up for each view, and a missing company or
  // account leaves its name undefined.
  view: ({ fkCompanyId, fromFkAccountId, toFkAccountId }, w) => ({
    fromFkCompanyId: fkCompanyId,
    fromFkCompanyName: w.get('RentCompany', fkCompanyId)?.name,
    fromFkAccountName: w.get('RentAccount', fromFkAccountId)?.name,
    toFkAccountName: w.get('RentAccount', toFkAccountId)?.name,
  }),
})

/** A transfer's fee is an expense. The rest stays with the company, and is neither a bill nor a flow. */
declareBills(
  transferKind,
  ({ id, commit, fkCompanyId }, w) => ({
    direction: 2,
    real: commit,
    masterId: id,
    companyId: fkCompanyId,
    person: { type: 0, id: '', name: '' },
    rooms: [],
    feeItemId: builtInSubject(w, '银行手续费').id,
    counts: false,
  }),
  {
    due: ({ financeTime }) => financeTime,
    page: ({ id }) => `/pagesB/tranDeposit/detail?id=${id}`,
    flow: { name: '内部转账', page: ({ billId }) => `/pagesB/tranDeposit/detail?id=${billId}` },
    masters: () => [],
  },
)

/**
 * Checks the form and returns a new record of named fields, so that others, such as the form's id,
 * aren't stored.
 */
function transferFields(w: World, form: Form) {
  const [from, to] = [form.fromFkAccountId, form.toFkAccountId].map((id) => usableAccount(w, id, '请选择账户'))
  if (from === to) refuse('转出账户与转入账户相同')
  if ([from!, to!].some(({ fkCompanyId }) => fkCompanyId !== form.fkCompanyId)) refuse('请选择所属公司的账户')
  const [transferAmount, commit] = [round(form.transferAmount), round(form.commit)]
  // The fee is part of the transferred amount: 5000 with a fee of 5 leaves 4995. A fee as high as
  // the amount leaves 0 and is refused.
  const amount = minus(transferAmount, commit)
  if (commit < 0 || amount <= 0) refuse('请填写转账金额')
  if (!form.financeTime) refuse('请选择账单日期')
  const { type, financeTime, fkCompanyId, fromFkAccountId, toFkAccountId, picPaths, memo } = form
  return {
    type,
    financeTime,
    fkCompanyId,
    fromFkAccountId,
    toFkAccountId,
    picPaths,
    memo,
    transferAmount,
    commit,
    amount,
    // a submitted transfer needs no approval
    status: Number(form.status) === transferStates.submitted ? transferStates.checked : transferStates.draft,
  }
}

/** Once submitted, a transfer changes both balances at once. */
function saveTransfer(w: World, form: Form, before?: Doc) {
  const transfer = transferFields(w, form)
  const from = w.need('RentAccount', transfer.fromFkAccountId)
  const submitted = transfer.status !== transferStates.draft
  // money that comes on a later day can't be spent yet, and money that leaves on one can't be spent twice
  const usable = Math.min(balance(w, from, w.today), balance(w, from))
  // A draft may exceed the balance, as it moves nothing yet. The fee isn't added here, since
  // transferAmount includes it.
  if (submitted && transfer.transferAmount > usable)
    refuse(
      neverCompared(w, from) ? `请先在每日对账中填写${from.name}的银行余额，再转账` : '转账金额不能超过账户可用余额',
    )
  // A submitted transfer takes a new id from the store into submitted; a draft goes without the
  // field.
  const fields = { ...transfer, ...(submitted && { submitted: w.store.nextId() }) }
  // createName is written only when a transfer is added, so whoever edits a draft doesn't replace
  // its author.
  return before
    ? w.put(transferKind, before.id, fields)
    : w.add(transferKind, { ...fields, createName: w.member?.name })
}

/**
 * Compares the stored state, not the form's, so a page opened before somebody else submitted or
 * deleted the draft can't overwrite it.
 */
function transferInState(w: World, id: unknown, status: number) {
  const transfer = w.need(transferKind, id)
  return transfer.status === status ? transfer : refuse('单据已被处理，请返回列表查看')
}

serveTo((w) => worksIn(w, '账单与资金'), leaseApi, { listTransfer: list(transferKind) })
serveTo((w) => worksIn(w, '账单与资金') || seesMoney(w), leaseApi, {
  detailTransfer({ reqId }, w) {
    const transfer = w.need(transferKind, reqId)
    // If the paying account is gone, the details still open, with an amount of 0.
    const from = w.get('RentAccount', transfer.fromFkAccountId)
    return {
      ...show(transferKind, transfer, w),
      fromFkAccountAmount: from ? balance(w, from, w.today) : 0,
      neverCompared: from && neverCompared(w, from),
    }
  },
})
serveTo((w) => may(w, '内部转账'), leaseApi, {
  addTransfer: (form, w) => saveTransfer(w, form),
  // The state is checked before saveTransfer runs, so a transfer that is no longer a draft is
  // refused before its fields are looked at.
  updateTransfer: (form, w) => saveTransfer(w, form, transferInState(w, form.id, transferStates.draft)),
  deleteTransfer: ({ reqId }, w) => w.remove(transferKind, transferInState(w, reqId, transferStates.draft).id),
  // Submitting has already set the state to checked, so this changes nothing and just returns the
  // transfer.
  auditRentTransfer: ({ reqId }, w) => transferInState(w, reqId, transferStates.checked),
})
