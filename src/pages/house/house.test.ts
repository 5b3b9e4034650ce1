/*
 * Checks the tabs and the grouped payments of the house page by what is on screen and what is
 * sent. Fixed answers are set before the action that queries them, and apply from then on in place
 * of those of the sample service.
 */
import { expect, test } from 'vitest'
import { leaseApi } from '@/api/leaseApi'
import { workApi } from '@/api/workApi'
import { topPage } from '@/shell/stack'
import { openApp } from '../../../tests/app'

const kind = (itemCode: string, itemName: string, staticCount = 0) => ({ itemCode, itemName, staticCount })
const chosen = () => document.querySelector('.kinds [aria-selected=true]')?.textContent
/**
 * The values are chosen for their display: 1200.5 becomes ￥1,200.50, the count 150 is cut to 99+,
 * and the empty group name appears as 无. The link has only `type`, so all else in the query of the
 * opened page must come from the list.
 */
const groups = {
  data: [
    {
      groupOne: 2,
      groupOneDesc: '支出',
      groupOneTotalAmount: 1200.5,
      groupOneTotalCount: 150,
      groupOneList: [
        {
          groupName: '',
          groupMemo: '装修流水付款',
          staticCount: 150,
          staticAmount: 1200.5,
          linkUrl: '/pagesD/groupInfo/index?type=2',
        },
      ],
    },
  ],
}

test('the marked tab stays with its list when the service returns the kinds in another order', async () => {
  const app = await openApp('pages/house/house')
  expect([chosen(), app.screen()]).toEqual(['通知', expect.stringContaining('团队消息')])
  await app.tap('待办')
  // A mark kept by position instead of by kind could end up on 通知 here, above the list of 待办.
  app.answer(workApi.getDealListShowFunItem, { data: [kind('10', '待办', 3), kind('13', '通知')] })
  await app.pullDown()
  expect([chosen(), app.screen()]).toEqual(['待办', expect.stringContaining('账单收款')])
})

test('pending payments can be filtered by company, and open the page that handles them', async () => {
  const app = await openApp('pages/house/house')
  app.answer(workApi.getListShowGroupByFlowInOut, groups)
  await app.tap('支付')
  // Until a company is chosen, its name field carries the placeholder and there is no
  // `fkCompanyId`.
  const first = { fkCompanyName: '请选择所属公司', fkFeeItemName: '科目汇总', groupType: '1', pageNo: 1, pageSize: 30 }
  expect(app.request(workApi.getListShowGroupByFlowInOut)).toEqual(first)
  expect(app.screen()).toMatch(/支出[^]*￥1,200\.50[^]*99\+[^]*无/)

  app.answer(leaseApi.listFiliale, { data: [{ id: '7', name: '恒居东城' }] })
  await app.tap('日期汇总')
  await app.tap('请选择所属公司')
  await app.tap('恒居东城')
  // `toEqual` tells 3 from '3': the first grouping is sent as text, the tapped one as a number.
  // The page number is 1 again for the new filter.
  expect(app.request(workApi.getListShowGroupByFlowInOut)).toEqual({
    ...first,
    groupType: 3,
    fkCompanyId: '7',
    fkCompanyName: '恒居东城',
  })
  await app.tap('装修流水付款')
  // `type` comes from the link, the company from the filter, and the title from `groupMemo`, since
  // the group has no name.
  expect(topPage.value!.query).toEqual({
    type: '2',
    fkCompanyId: '7',
    fkCompanyName: '恒居东城',
    optStatus: '2',
    cusTitle: '装修流水付款',
  })
})
