import { expect, test } from 'vitest'
import { appApi } from '@/api/appApi'
import { openApp } from '../../../../tests/app'

test('figures open the rows that they count, for the same days and person', async () => {
  const app = await openApp('pagesD/statistics/personal/clientAnalyse')
  await app.tap('请选择人员')
  await app.tap('周敏')
  await app.tap('自定义')
  await app.tap('带看')
  const days = { timeType: '4', startTime: '2026-12-01', endTime: '2026-12-22' }
  const fkPersonId = app.request(appApi.statisticsFollowCountAndTenantCount).fkPersonId
  expect(app.request(appApi.detailForFollowOne)).toEqual({
    ...days,
    queryType: '1',
    fkPersonId,
    pageNo: 1,
    keyWord: '',
  })
  expect(app.screen()).toMatch(/周敏[^]*创 建 人 ：周敏/)

  await app.back()
  await app.tap('本年')
  await app.tap('陈嘉禾')
  expect(app.request(appApi.detailForFollowOne)).toMatchObject({ timeType: '3', fkPersonId: expect.any(String) })
  expect(app.request(appApi.detailForFollowOne)).not.toHaveProperty('startTime')
  expect(app.screen()).not.toContain('周敏')
})

test('only administrators can choose whose figures are shown', async () => {
  const app = await openApp('pagesD/statistics/personal/clientAnalyse', {}, { as: 'member' })
  expect(app.screen()).not.toContain('请选择人员')
})

test('a chosen company filters the figures of signed leases and the lists behind them', async () => {
  const app = await openApp('pagesD/statistics/personal/signAnalyse')
  await app.tap('本年')
  await app.tap('请选择所属公司')
  await app.tap('恒居商务空间运营（上海）有限公司')
  const { fkCompanyId } = app.request(appApi.statisticsCountAndAmountWithTime)
  const count = Number(/新签合同\s*(\d+)/.exec(app.screen())![1])
  await app.tap('新签合同')
  expect(app.request(appApi.statisticsCountAndPersonNewDetailGroupByTime)).toMatchObject({ fkCompanyId })
  expect([count, app.screen().match(/合约租金/g)]).toEqual([5, expect.objectContaining({ length: 5 })])
})

test('a search among collected money shows each part of a bill once', async () => {
  const app = await openApp('pagesD/statistics/personal/signAnalyse')
  const rows = (...all: [id: string, amount: number][]) => ({
    data: [{ name: '2026-12', list: all.map(([id, auditAmount]) => ({ id, auditAmount })) }],
  })
  app.answer(appApi.statisticsCountAndPersonNewDetailForAmount, rows(['1', 10], ['2', 11], ['2', 12], ['3', 13]))
  await app.open('/pagesD/statistics/personal/signDetail', { queryType: 2 })
  app.answer(appApi.statisticsCountAndPersonNewDetailForAmount, rows(['2', 11], ['2', 12]))
  await app.type('请输入关键字搜索', '苏婉\n')
  expect(app.screen().match(/1\d\.00/g)).toEqual(['11.00', '12.00'])
})
