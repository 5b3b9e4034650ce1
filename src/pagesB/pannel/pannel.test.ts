/*
 * Opens the figures of the panel and the lists behind them, and checks what travels from page to
 * page. Values that pass through a link arrive as strings, so '4' is expected where 4 was given.
 * Queries are mostly compared with toEqual, which also catches a filter that was sent by mistake.
 */
import { expect, test } from 'vitest'
import { leaseApi } from '@/api/leaseApi'
import { leaseBaseApi } from '@/api/leaseBaseApi'
import { topPage } from '@/shell/stack'
import { openApp } from '../../../tests/app'

test('a figure opens its list with its own link, or with its title and the chosen period', async () => {
  const app = await openApp('pagesB/pannel/index')
  // Three kinds of figure: one whose name holds an ampersand, one with both `url` and `wxUrl`, and
  // one without a link, which does nothing when tapped.
  app.answer(leaseApi.getShowPannelStatic, {
    data: [
      {
        titleFlag: true,
        name: '账单',
        showType: 2,
        staticAmountVal: '12.50',
        childName: '',
        typeName: '租&客',
        url: '/pagesB/pannel/agreementBill/agreementBill?code=201',
      },
      {
        showType: 1,
        staticNumVal: 7,
        childName: '到期',
        url: '/pagesB/pannel/index',
        wxUrl: '/pagesB/pannel/remind/rentContract?daysPrev=3',
      },
      { showType: 3, staticNumVal: 99, childName: '无链接' },
    ],
  })
  await app.tap('截止本月')
  expect(app.request(leaseApi.getShowPannelStatic)).toEqual({ timeFlag: 4 })
  expect(app.screen()).not.toContain('99')
  await app.tap('无链接')
  await app.tap('12.50')
  // The code comes from the link itself, the title and the period are added. Unencoded, the
  // ampersand would cut the title off after its first character.
  expect(topPage.value!.query).toEqual({ code: '201', title: '租&客', timeFlag: '4' })
  expect(app.request(leaseBaseApi.getShowPannelStaticAgreementBill)).toMatchObject({
    status: 1,
    code: '201',
    timeFlag: '4',
  })
  await app.back()
  await app.tap('到期')
  // wxUrl wins over url. Its link goes unchanged, so the period chosen on the panel is not passed
  // on and the list asks with its own timeFlag of 1.
  expect(app.request(leaseApi.getShowPannelStatic301Agreement)).toEqual({
    pageNo: 1,
    pageSize: 30,
    timeFlag: 1,
    daysPrev: '3',
  })
})

test('new contracts with tenants and owners have their own tabs with counts, and open their own pages', async () => {
  const app = await openApp('pagesB/pannel/contract/index', { timeFlag: 4, code: 102 })
  // The count stands only on the open tab and moves along with it, as the check after the tap
  // shows.
  expect(app.screen()).toMatch(/出租\(\d+\)\s委托\s/)
  await app.tap('委托')
  expect(app.request(leaseApi.getShowPannelStatic102Contract)).toEqual({
    pageNo: 1,
    pageSize: 30,
    status: 2,
    timeFlag: '4',
    code: '102',
  })
  expect(app.screen()).toMatch(/出租\s委托\(\d+\)\s/)
  await app.tap('签约日期：')
  expect(app.path).toBe('pagesB/delegateContarct/detail')
})

test('owners’ bills can be filtered by company and type, and open with the amounts of the list', async () => {
  const app = await openApp('pagesB/pannel/contractBill/contractBill', { timeFlag: 4 })
  await app.tap('所属公司')
  await app.tap('上海恒居房屋租赁有限公司')
  await app.tap('全部')
  await app.tap('租金')
  // The names of the chosen company and type are sent next to their ids.
  expect(app.request(leaseBaseApi.getShowPannelStaticContractBill)).toEqual({
    pageNo: 1,
    pageSize: 30,
    status: 1,
    timeFlag: '4',
    billType: 2,
    billNameType: '租金',
    fkCompanyId: app.service.sample('company.main'),
    fkCompanyName: '上海恒居房屋租赁有限公司',
  })
  await app.tap('账单对象：')
  expect(app.screen()).toMatch(/已付金额[^]*未付金额[^]*计划收款[^]*租金账单/)
})

test('a search text stays when another type of client is chosen, and each type opens its own page', async () => {
  const app = await openApp('pagesB/pannel/client/index')
  // The line break starts the search. Changing the type afterwards must query the other list with
  // the same text and from page 1.
  await app.type('请输入关键字搜索', '上海\n')
  await app.tap('业主')
  expect(app.request(leaseApi.listOwner)).toEqual({ pageNo: 1, pageSize: 30, status: '1', name: '上海' })
  await app.tap('客户需求：')
  expect(app.path).toBe('pagesB/ownerManager/detail')
})
