/*
 * Builds one form with a hidden and a visible section and checks, for each message, the title of
 * the row that `showFault` scrolls to.
 */
import { afterEach, expect, test } from 'vitest'
import { showFault } from './fault'

afterEach(() => document.body.replaceChildren())

const row = (title: string, value = '', rest = '') =>
  `<div class="van-cell" ${rest}><div class="van-cell__title">${title}</div>${value}</div>`

// 账单对象 1 and 2 both share just 对象 with 明细2的对象, so the one reading 请选择 wins as empty. 逾期判断 and 逾期费用
// tie, and the earlier one stays first.
test.each([
  ['请填写物业费', '物业管理费'],
  ['请填写逾期天数', '逾期判断'],
  ['请选择明细2的对象', '账单对象 2'],
  ['请上传凭证', '转账截图'],
  ['请输入仓库名称', '名称'],
  ['请输入楼盘简称', '简 称'],
  ['两次密码不一致', undefined],
])('the message "%s" scrolls to the field %s', (text, title) => {
  document.body.innerHTML = `
    <section style="display: none">${row('物业管理费')}</section>
    <section>
      ${row('租金', '<input>')}${row('物业管理费', '<input>')}${row('逾期判断')}${row('逾期费用')}
      ${row('账单对象 1', '李女士')}${row('账单对象 2', '请选择')}
      ${row('简 称')}${row('转账截图', '', 'data-fault="凭证"')}${row('名称', '<input placeholder="请输入仓库名称">')}
    </section>`
  let led: string | null | undefined
  Element.prototype.scrollIntoView = function () {
    led = this.querySelector('.van-cell__title')?.textContent
  }
  showFault(text)
  expect(led).toBe(title)
})
