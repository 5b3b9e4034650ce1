/*
 * Checks on the page for the people of a role that a choice saved as a whole loses nobody whose
 * row isn't loaded yet. The 250 people come in two pages, and the stored choice has ids on both
 * and one without any row.
 */
import { expect, test } from 'vitest'
import { mobileApi } from '@/api/mobileApi'
import { roleShiftApi } from '@/api/roleShiftApi'
import { openApp } from '../../tests/app'

/**
 * `to` is not included: `people(0, 200)` gives the ids '0' to '199'.
 */
const people = (from: number, to: number) =>
  Array.from({ length: to - from }, (_, index) => ({ id: `${from + index}`, name: `员工${from + index}号` }))

/** Opens a team of 250 people. The role has the first one, one of the second page, and one who was deleted. */
async function openPeople() {
  const app = await openApp('pagesA/roleManage/roleManage')
  app.answer(mobileApi.listMobileEmp, ({ pageNo }) => ({
    data: pageNo === 1 ? people(0, 200) : people(200, 250),
    recordCount: 250,
  }))
  // One id is a number, to show that ids are compared and saved as text.
  const stored = { data: { roleEmpList: ['0', 220, '999'].map((fkEmpId) => ({ fkEmpId })) } }
  return { app, stored }
}
const query = { id: '7', name: '财务' }
const ticked = () => document.querySelectorAll('.line [aria-checked=true]').length

test('nothing can be ticked or saved before the stored choice is loaded', async () => {
  const { app, stored } = await openPeople()
  app.answer(roleShiftApi.detailRole, { code: 500, msg: '系统处理失败' })
  await app.open('/pagesA/admin/contactEmp', query)
  expect(app.screen()).not.toMatch(/员工0号|保 存/)
  app.answer(roleShiftApi.detailRole, stored)
  await app.tap('加载失败，点击重试')
  // Three are stored, but only person 0 has a row on the first page.
  expect([app.screen(), ticked()]).toEqual([expect.stringContaining('共250个人员，已关联人员(3人)'), 1])
})

test('a stored choice keeps rows of later pages; once all are loaded, only ticked ones are saved', async () => {
  const { app, stored } = await openPeople()
  app.answer(roleShiftApi.detailRole, stored)
  // Saving fails, so the page stays open for the next steps.
  app.answer(roleShiftApi.addRoleEmp, { code: 500, msg: '系统处理失败' })
  await app.open('/pagesA/admin/contactEmp', query)
  const saved = async () => {
    await app.tap('保 存')
    await app.tap('确定')
    return app.request(roleShiftApi.addRoleEmp)
  }
  await app.tap('员工1号')
  // Ids without a loaded row are sent too, but names are known only for loaded ones.
  expect(await saved()).toEqual({
    fkRoleId: '7',
    fkRoleName: '财务',
    fkEmpIdList: ['0', '220', '999', '1'],
    fkEmpNameList: ['员工0号', '员工1号'],
  })
  await app.bottom()
  expect(ticked()).toBe(3)
  await app.tap('员工1号')
  // With all rows loaded, this change of ticks also drops '999', which has no row.
  expect((await saved()).fkEmpIdList).toEqual(['0', '220'])
  await app.tap('全选')
  expect(ticked()).toBe(250)
  await app.tap('全选')
  expect((await saved()).fkEmpIdList).toEqual([])
})
