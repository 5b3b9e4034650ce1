import { appApi } from '../../../src/api/appApi'
import { sharesAddUp, type HolderRatio, type Shareholders } from '../../../src/records/dividend'
import { add, detail, edit, inUse, isGiven, list, page } from '../../kernel/kind'
import { serve } from '../../kernel/serve'
import type { Doc } from '../../kernel/store'
import { refuse, type World } from '../../kernel/world'
import { companyName, ownCompanies } from '../../model/companies'
import { accountOnCard } from '../../model/payee'
import { may, worldOfRecord } from '../../model/people'
import { asShareClerk } from '../../model/wageRights'

const shareholdingKind = 'Shareholding'
const shareVersions = (w: World, companyId: unknown) => w.by(shareholdingKind, 'companyId', companyId)

/** A shareholder is a person outside the team, or a member. */
const personOf = (w: World, id: unknown) => w.get('RentPeople', id) ?? w.get('EnterpriseEmp', id)

export const noShareAccount = {
  accountMemo: undefined,
  accountName: undefined,
  account: undefined,
  cardAccount: undefined,
}

/**
 * Drops the account of a share that is also on the shareholder's card, or was when the form began: if it is replaced
 * there, dividends follow. A bank or name that the card lacks stays, with the number on the card as `cardAccount`.
 */
export function withoutCardAccount<Row extends HolderRatio>(w: World, { cardAccount, ...row }: Row) {
  const { accountName, bankName, bankNo } = accountOnCard(w, row.fkRentPeopleId)
  if (!isGiven(row.account) || ![cardAccount, bankNo].includes(row.account)) return row
  const adds = (isGiven(row.accountMemo) && !bankName) || (isGiven(row.accountName) && !accountName)
  return adds && row.account === bankNo ? { ...row, cardAccount: bankNo } : { ...row, ...noShareAccount }
}

/** Whether the user may read the account on a shareholder's card. That of a colleague is confidential. */
const seesCardAccount = (w: World, id: unknown, readsAll = may(w, '股东管理')) =>
  readsAll || Boolean(w.get('RentPeople', id))

/** The account on a shareholder's card, with what their share adds to it. */
function cardAccount(w: World, { fkRentPeopleId: id, ...share }: HolderRatio, readsAll?: boolean) {
  const { accountName, bankName, bankNo: account } = accountOnCard(w, id)
  if (!account || !seesCardAccount(w, id, readsAll)) return share.cardAccount ? noShareAccount : undefined
  const added = share.cardAccount === account ? share : undefined
  return {
    accountName: accountName || added?.accountName,
    accountMemo: bankName || added?.accountMemo,
    account,
    cardAccount: account,
  }
}

const shareRows = (w: World, { id, rows, createTime }: Doc, readsAll?: boolean): HolderRatio[] =>
  (rows as HolderRatio[]).map((row, index) => ({
    ...row,
    ...((!row.account || row.cardAccount) && cardAccount(w, row, readsAll)),
    id: `${id}-${index}`,
    fkPeopleName: personOf(w, row.fkRentPeopleId)?.name ?? '',
    objPersonType: w.get('RentPeople', row.fkRentPeopleId) ? 10 : 7,
    version: createTime.slice(0, 10),
    createTime,
  }))
/** `readsAll` includes the accounts on the cards of colleagues, by default only for members who may see them. */
export const currentShares = (w: World, companyId: unknown, readsAll?: boolean) =>
  shareVersions(w, companyId)
    .slice(-1)
    .flatMap((version) => shareRows(w, version, readsAll))

/** Members who manage companies change the shares; those who distribute dividends read them, too. */
const asShareKeeper = (w: World) => asShareClerk(w, '运营公司')
const asShareReader = (w: World) => asShareClerk(w, '运营公司', '投资分红')

serve(appApi, {
  shareholderList: (query, w) => list('RentPeople')({ ...query, type: 1 }, asShareReader(w)),
  shareholderAdd: (body, w) => add('RentPeople')({ ...body, type: 1 }, asShareKeeper(w)),
  shareholderEdit: (body, w) => edit('RentPeople')({ ...body, type: 1 }, asShareKeeper(w)),
  shareholderDelete({ id }, w) {
    const held = asShareKeeper(w)
      .all('RentCompany')
      .some((company) => currentShares(w, company.id).some((row) => row.fkRentPeopleId === id))
    if (held) refuse('该股东仍持有公司股份，请先调整股份')
    w.put('RentPeople', id, { status: 0 }) // bills may refer to them
  },
  /** Open to everybody, since the contact book links here. */
  holderDetail: (body, w) => detail('RentPeople')(body, worldOfRecord(w, body.id)),

  shareholderGroup: (query, w) =>
    page(ownCompanies(asShareReader(w)).filter(inUse), query, ({ id, name }): Shareholders => ({
      fkCompanyId: id,
      fkCompanyName: name,
      list: currentShares(w, id),
    })),
  groupByVerson({ fkCompanyId, ...query }, w) {
    const fkCompanyName = companyName(w, fkCompanyId)
    return page(shareVersions(asShareReader(w), fkCompanyId).toReversed(), query, (version): Shareholders => ({
      fkCompanyId,
      fkCompanyName,
      version: version.createTime.slice(0, 10),
      list: shareRows(w, version),
    }))
  },

  /**
   * Adds a version of a company's shareholders, of which the last one counts. Blank rows name only the company, so that
   * it can be left without shareholders.
   */
  addHolder(body, w) {
    const sent = Object.values(body)
    const company = asShareKeeper(w).need('RentCompany', sent[0]?.companyId)
    const last = shareVersions(w, company.id).at(-1)
    /** The stored share of a colleague whose card the user may not read, if it adds a bank or name to that card. */
    const unread = (id: unknown) =>
      seesCardAccount(w, id)
        ? undefined
        : last?.rows.find((row: HolderRatio) => row.fkRentPeopleId === id && row.cardAccount)
    const rows = sent
      .map(({ peopleId: fkRentPeopleId, ratio, ...typed }) => {
        const held = isGiven(typed.account) ? undefined : unread(fkRentPeopleId)
        const { accountMemo, accountName, account, cardAccount } = held ?? typed
        return withoutCardAccount(w, { fkRentPeopleId, ratio, accountMemo, accountName, account, cardAccount })
      })
      .filter((row) => Object.values(row).some(isGiven))
    if (!rows.every(({ fkRentPeopleId }) => personOf(w, fkRentPeopleId))) refuse('请选择股东')
    if (new Set(rows.map(({ fkRentPeopleId }) => String(fkRentPeopleId))).size < rows.length)
      refuse('同一股东只能添加一次')
    if (rows.length && !sharesAddUp(rows)) refuse('所占总比例必须为100%')
    const begun = sent.map(({ id }) => id?.split('-')[0]).find(isGiven)
    if (begun && begun !== last?.id) refuse('股东比例刚被他人调整，请重新打开后再修改')
    w.add(shareholdingKind, { companyId: company.id, rows })
  },
  getHolderList: ({ companyId }, w) => currentShares(asShareReader(w), companyId),
})
