import { expect, test } from 'vitest'
import { leaseBaseApi } from '@/api/leaseBaseApi'
import { openApp } from '../../../../tests/app'

const entry = (id: string, type: number, houseName: string) => ({ id, type, houseName, typeDesc: '', content: '' })

test('the calendar opens today, lists only follow-ups for a chosen day, and is empty in a new month', async () => {
  const app = await openApp('pagesD/statistics/follow/followStatistics')
  const day = { showDateStr: '22', staticDateStr: '2026-12-22', totalLook: 1, totalFollow: 0 }
  const list = [entry('1', 1, '东城101'), entry('2', 5, '东城102')]
  app.answer(leaseBaseApi.getPageStaticFollowByYM, ({ staticParam }) => ({
    data: { list: staticParam === '2026-12' ? [{ ...day, list }] : [] },
  }))
  await app.pullDown()
  expect(app.screen()).toMatch(/1\/0[^]*带看：\s*1\s*沟通：\s*0\s*东城101[^]*东城102/)
  await app.tap('22日 1/0')
  expect(app.screen()).toContain('东城101')
  expect(app.screen()).not.toContain('东城102')
  await app.tap('上一个')
  expect(app.request(leaseBaseApi.getPageStaticFollowByYM)).toEqual({
    pageNo: 1,
    pageSize: 40,
    staticType: 12,
    staticParam: '2026-11',
    fkPersonName: '选择人员',
    fkPersonId: '',
  })
  expect(app.screen()).toMatch(/带看：\s*0/)
  expect(app.screen()).not.toContain('东城101')
})

test('the number of reminders opens those of the whole month, read-only', async () => {
  const app = await openApp('pagesD/statistics/follow/followMoneyStatistics')
  expect(app.screen()).not.toContain('催款账单：')
  await app.tap('催款：')
  expect(app.request(leaseBaseApi.getPageStaticFollowTwoByM)).toMatchObject({ staticParam: '2026-12', type: 4 })
  await app.tap('梧桐1栋103-姜一宁')
  expect([app.path, app.screen()]).toEqual(['pagesB/follow/detail', expect.stringContaining('租金账单')])
  expect(app.screen()).not.toContain('修 改')
  await app.back()
  await app.tap('22日 十四')
  expect(app.screen()).not.toContain('催款账单：')
})
