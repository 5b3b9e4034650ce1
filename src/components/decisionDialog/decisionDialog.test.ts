/*
 * Opens the approval and payment dialogs, taps their controls by visible text and compares what
 * they emit as `confirm`. A submit leads either to a message in `surfaces.toast` or to a question
 * in `dialogs`, which the test has to answer before it looks at the event.
 */
import { flushPromises, mount, type VueWrapper } from '@vue/test-utils'
import { beforeEach, expect, test, vi } from 'vitest'
import { leaseApi } from '@/api/leaseApi'
import { dialogs } from '@/shell/dialog'
import { surfaces } from '@/shell/feedback'
import { pageKey } from '@/shell/page'
import { getNowDate } from '@/utils/common'
import BatchAudit from '../batchAudit/batchAudit.vue'
import BatchPay from '../batchPay/batchPay.vue'

// Both stores belong to modules and outlive a test. The array is emptied in place, since the
// dialogs hold the same one.
beforeEach(() => {
  dialogs.splice(0)
  surfaces.toast = undefined
})

const global = { provide: { [pageKey as symbol]: { layers: new Set() } } }

async function tap(dialog: VueWrapper<any>, ...texts: string[]) {
  for (const text of texts) {
    // The whole text has to match, so 同意 doesn't hit a longer label that contains it. A missing
    // text throws with the dialog's content, which shows why a step could not be taken.
    const found = dialog.findAll('button, .van-radio').find((one) => one.text() === text)
    if (!found) throw new Error(`no "${text}" in ${dialog.text()}`)
    await found.trigger('click')
    await flushPromises()
  }
}
/** Confirms the question, and returns its text. */
async function agree() {
  // Takes the newest question. If none was asked, the result is undefined and a comparison with
  // the expected text fails.
  const question = dialogs.at(-1)
  question?.end(true)
  await flushPromises()
  return question?.content
}

test.each([
  ['nothing', [], 3, '确认同意?'],
  ['驳回', ['驳回'], '4', '确认驳回?'],
  ['驳回 and 同意 again', ['驳回', '同意'], '3', '确认同意?'],
])('an approval with %s chosen sends its decision after a confirmation', async (_, choices, status, question) => {
  const dialog = mount(BatchAudit, { global })
  dialog.vm.open()
  await flushPromises()
  await tap(dialog, ...choices, '确认审核')
  expect(await agree()).toBe(question)
  // Opening again must forget the last choice: after 驳回 the second confirmation sends status 3
  // once more. An untouched dialog sends the number 3, a tapped option the string.
  dialog.vm.open()
  await flushPromises()
  await tap(dialog, '确认审核')
  expect(await agree()).toBe('确认同意?')
  expect(dialog.emitted('confirm')).toEqual([[{ status, memo: '' }], [{ status: 3, memo: '' }]])
})

test('a payment offers the accounts of its own company, also when those of another arrive late', async () => {
  const answers: Record<string, () => void> = {}
  vi.spyOn(leaseApi, 'listShowFundAccount').mockImplementation(
    (({ fkCompanyId }: { fkCompanyId: string }) =>
      new Promise((resolve) => {
        // Keeps each answer back under its company, so that the test decides when it arrives.
        answers[fkCompanyId] = () => resolve({ code: 200, data: [{ id: fkCompanyId, name: `${fkCompanyId}基本户` }] })
      })) as never,
  )
  const dialog = mount(BatchPay, { global })
  dialog.vm.open('东城', '批量付款')
  dialog.vm.open('西城', '批量收款')
  // The company opened last is answered first. The late answer for the one opened before must not
  // replace its accounts.
  answers.西城!()
  answers.东城!()
  await flushPromises()
  await tap(dialog, '确认提交')
  expect(surfaces.toast?.text).toBe('请选择资金账户')
  await tap(dialog, '请选择')
  expect(dialog.text()).not.toContain('东城')
  await tap(dialog, '西城基本户', '确认提交')
  // With an account chosen, the voucher is asked for next, and no question may appear before that.
  expect([surfaces.toast?.text, dialogs]).toEqual(['请上传凭证', []])

  // A rejection gets by without a voucher, but the account chosen earlier is still sent along.
  await tap(dialog, '驳回', '确认提交')
  expect(await agree()).toBe('确认驳回?')
  expect(dialog.emitted('confirm')).toMatchObject([[{ status: '4', fkAccountId: '西城', fkAccountName: '西城基本户' }]])
})

test('a payment that moves no money needs neither account nor voucher', async () => {
  const dialog = mount(BatchPay, { global })
  // The third argument says that no money moves, which removes both fields and their checks.
  dialog.vm.open('东城', '批量收款', false)
  await flushPromises()
  expect(dialog.text()).not.toMatch(/资金账户|凭证/)
  await tap(dialog, '确认提交')
  await agree()
  expect(dialog.emitted('confirm')).toMatchObject([[{ status: '3', fkAccountId: '' }]])
})

// One known day is taken over. Days that differ, or one that is missing, leave the date empty for
// want of a common one, and a day in the future is replaced by today.
test.each([
  [['2025-03-10'], '2025-03-10'],
  [['2025-03-10', '2024-06-28'], ''],
  [['2025-03-10', undefined], ''],
  [['2999-01-01'], getNowDate()],
])('a booking takes its date from the payments registered on %s', async (days, cashDate) => {
  const dialog = mount(BatchPay, { global })
  dialog.vm.open('东城', '批量收款', false, days)
  await flushPromises()
  await tap(dialog, '确认提交')
  await agree()
  expect(dialog.emitted('confirm')).toMatchObject([[{ cashDate }]])
})
