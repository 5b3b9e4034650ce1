/*
 * Compares the figures on the panel with the lists that open from them, by following each tile's
 * link as a page would. The tests only query, so they share one service. Two further tests check
 * which bills the reminder and settlement lists leave out.
 */
import { expect, test } from 'vitest'
import { leaseApi } from '@/api/leaseApi'
import { leaseBaseApi } from '@/api/leaseBaseApi'
import { readLink } from '@/shell/links'
import { showAmount } from '@/utils/money'
import type { PanelTile } from '@/records/panel'
import { openService } from '../../../tests/service'

const { ask, answer } = await openService()

/** The query of each page that a tile of the panel opens. */
const lists: Record<string, (query: Record<string, any>) => { recordCount: number; recordAmount?: number }> = {
  'pannel/client/index': () => answer(leaseApi.listRenter, { status: '1' }) as never,
  'pannel/contract/index': (query) =>
    answer(leaseApi.getShowPannelStatic102Agreement, { status: 1, ...query }) as never,
  'remind/rentContract': (query) => answer(leaseApi.getShowPannelStatic301Agreement, { ...query }) as never,
  'remind/delegateContract': (query) => answer(leaseApi.getShowPannelStatic301Contract, { ...query }) as never,
  'agreementBill/agreementBill': (query) =>
    answer(leaseBaseApi.getShowPannelStaticAgreementBill, { status: 1, ...query }) as never,
  'contractBill/contractBill': (query) =>
    answer(leaseBaseApi.getShowPannelStaticContractBill, { status: 1, billType: 0, ...query }) as never,
}

// Tiles whose link has no entry in `lists`, such as those for rooms, are skipped. The name stands
// on both sides of the comparison only to show which tile failed.
test.each([1, 2, 3, 4])('each figure of period %i equals the list behind it', (timeFlag) => {
  const tiles: PanelTile[] = ask(leaseApi.getShowPannelStatic, { timeFlag })
  const checked = tiles.flatMap(({ wxUrl, url, showType, staticNumVal, staticAmountVal, childName }) => {
    // A `wxUrl` is used as it is, while a `url` lacks the period and gets it here.
    const { path, query } = readLink(wxUrl || `${url}&timeFlag=${timeFlag}`)
    const list = Object.entries(lists).find(([name]) => path.endsWith(name))?.[1]
    if (!list) return []
    const { recordCount, recordAmount } = list({ ...query, pageNo: 1, pageSize: 30 })
    expect([childName, showType === 1 ? staticNumVal : staticAmountVal]).toEqual([
      childName,
      showType === 1 ? recordCount : showAmount(recordAmount),
    ])
    return recordCount
  })
  // Four tiles for tenants and contracts and four for bills.
  expect(checked).toHaveLength(8)
  // Makes sure that the match isn't just zero against zero.
  expect(checked.filter(Boolean).length).toBeGreaterThan(5)
})

test('reminders for tenants show only bills with an open amount, and no refunds', () => {
  // `dataFlag` is 0 here, so the code alone must limit the list to open bills.
  const bills: { totalAmountSurplus: number; fkFeeItemTypeDesc?: string }[] = ask(
    leaseBaseApi.getShowPannelStaticAgreementBill,
    { code: '104', dataFlag: '0', pageNo: 1 },
  )
  // An empty list would pass the next two checks without proving anything.
  expect(bills.length).toBeGreaterThan(0)
  expect(bills.filter(({ totalAmountSurplus }) => totalAmountSurplus <= 0)).toEqual([])
  expect(bills.filter(({ fkFeeItemTypeDesc }) => fkFeeItemTypeDesc === '支出')).toEqual([])
})

test('the list of settlements with owners holds only those that pay the owner', () => {
  const bills = ask(leaseBaseApi.getShowPannelStaticContractBill, { status: 1, billType: 4, timeFlag: 4 })
  expect(bills.map((bill: { fkFeeItemTypeDesc: string }) => bill.fkFeeItemTypeDesc)).toEqual(['支出'])
})
