/*
 * Mounts small components one at a time, acts on them as a user would, and compares the events
 * they emit with the text they show. Most expectations list the emitted events in full, so an
 * additional or missing event fails as well as a wrong value.
 */
import { mount } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { defineComponent, h } from 'vue'
import ChangeYearQuarter from './changeYearQuarter/changeYearQuarter.vue'
import ClickSelect from './clickSelect/clickSelect.vue'
import CommonCreateInfo from './commonCreateInfo/commonCreateInfo.vue'
import CusAuditRecord from './cusAuditRecord/cusAuditRecord.vue'
import CusSelectData from './cusSelectData/cusSelectData.vue'
import InputRow from './inputRow/inputRow.vue'
import LayerList from './layerList/layerList.vue'
import NumberInput from './numberInput/numberInput.vue'
import SearchBox from './searchBox/searchBox.vue'

test('a cleared search is sent at once, and typing sends nothing', async () => {
  // `addText` is empty on purpose: the button must then fall back to its own text, which the last
  // expectation reads.
  const box = mount(SearchBox, { props: { showAddBtn: true, addText: '' } })
  await box.get('input').setValue('东城')
  expect(box.emitted()).not.toHaveProperty('confirm')
  await box.get('form').trigger('submit')
  await box.get('.van-button').trigger('click')
  await box.get('[aria-label=清空]').trigger('click')
  // The add button hands over the text in the box, and the cross sends an empty search without a
  // further submit.
  expect([box.emitted('confirm'), box.emitted('handleAdd')]).toEqual([[['东城'], ['']], [['东城']]])
  // also when it is deleted with the keyboard, but only once something was searched
  for (const text of ['江', '', '滨']) await box.get('input').setValue(text)
  // So far 江 was typed and deleted without being searched, which must send nothing. After 滨 is
  // submitted, the first deletion sends '', while typing and deleting 江 again sends nothing more.
  // `slice(2)` skips the two searches checked above.
  await box.get('form').trigger('submit')
  for (const text of ['', '江', '']) await box.get('input').setValue(text)
  expect(box.emitted('confirm')!.slice(2)).toEqual([['滨'], ['']])
  expect([box.vm.keyword, box.get('.van-button').text()]).toEqual(['', '新增'])
})

test('a field refuses text above its limit, but keeps longer stored text', async () => {
  // The stored name has 7 characters against a limit of 6. Showing it must not emit a shortened
  // value, or opening a form would already change its record.
  const row = mount(InputRow<string>, { props: { title: '公司简称', maxlength: 6, modelValue: '恒居东城分公司' } })
  expect(row.emitted()).not.toHaveProperty('update:modelValue')
  await row.setProps({ modelValue: '恒居东城' })
  // `setValue` writes to the element by script, which the browser's own `maxlength` doesn't stop,
  // so the component itself has to refuse the text and put the old one back.
  await row.get('input').setValue('恒居东城分公司')
  expect(row.emitted('update:modelValue')).toBeUndefined()
  expect(row.get('input').element.value).toBe('恒居东城')
})

test.each([
  ['1,200.50', '1200.50'],
  ['￥１，２００。５', '1200.5'],
  ['-3元', '-3'],
])('the number typed as %s becomes %s', async (typed, value) => {
  const input = mount(NumberInput<string>, { props: { modelValue: '' } })
  await input.get('input').setValue(typed)
  // Exactly one event is expected, and the field must show the same cleaned text that was emitted.
  // Full-width digits become plain ones, 。 becomes the decimal point, and separators and currency
  // signs are dropped.
  expect([input.emitted('update:modelValue'), input.element.value]).toEqual([[[value]], value])
})

test('the wheel of quarters offers the present year and the shown one, also after 2030', async () => {
  // Only `Date` is faked, so timers go on working as usual while the component renders.
  vi.useFakeTimers({ now: new Date(2033, 0, 1), toFake: ['Date'] })
  // The stub renders the slot in place, so that the wheel can be found inside the switcher.
  const stubs = {
    PagePopup: defineComponent(
      (_, { slots }) =>
        () =>
          h('div', slots.default!()),
    ),
  }
  const props = { billYear: 2033, billQuarter: 4 }
  const switcher = mount(ChangeYearQuarter, { props, global: { stubs } })
  const wheel = () => switcher.get('[role=status]').text()
  await switcher.get('.tap:not(.arrow)').trigger('click')
  expect(wheel()).toBe('2033 4季度')
  await switcher.get('[aria-label=下一个]').trigger('click')
  // The props still say quarter 4 of 2033, so the wheel has to follow the quarter reached with the
  // arrow, here the first of the next year.
  await switcher.get('.tap:not(.arrow)').trigger('click')
  expect(wheel()).toBe('2034 1季度')
})

test('clearing a choice does not open the selection', async () => {
  const chip = mount(CusSelectData, { props: { resultId: '1', resultName: '恒居东城' } })
  await chip.get('[aria-label=清空]').trigger('click')
  const row = mount(ClickSelect, { props: { isClear: true, showResult: '恒居东城' } })
  await row.get('[aria-label=清空]').trigger('click')
  // `toMatchObject` compares the length of arrays too, so one more event, such as one that opens
  // the selection, would fail here.
  expect([Object.keys(chip.emitted()), Object.keys(row.emitted())]).toMatchObject([['clearData', 'click'], ['clear']])

  // The cross goes away for different reasons: the chip is told not to offer it, while the row
  // still has `isClear` but no result left to clear.
  await chip.setProps({ isClear: false })
  await row.setProps({ showResult: null })
  expect([chip, row].map((one) => one.find('[aria-label=清空]').exists())).toEqual([false, false])
  expect(row.get('button').text()).toBe('请选择')
})

test('the approval history shows each person’s decision, and hides the remark of a pending step', () => {
  const step = { curAuditEmpName: '周敏', curAuditMemo: '请核对' }
  const history = mount(CusAuditRecord, {
    props: {
      dataSource: [
        { ...step, curAuditStatus: 3, applicantTag: 1 },
        { ...step, curAuditStatus: '4' },
        { ...step, curAuditStatus: 1 },
        { ...step, curAuditStatus: 2 },
      ],
    },
  })
  // Spaces and line breaks of the template are removed before comparing. The same remark is passed
  // to all four steps, so its absence from the last one is due to status 2 alone. The second
  // status is a string, which must be understood like a number.
  expect(history.findAll('li').map((item) => item.text().replace(/\s+/g, ''))).toEqual([
    '同意提交人：周敏请核对',
    '不同意审核人：周敏审核意见：请核对',
    '审核人：周敏审核意见：请核对',
    '待审核审核人：周敏',
  ])
})

// A separator needs a text on both sides. With the middle text empty neither place has that, so
// none is shown; with the first one missing, only the second place has it.
test.each([
  [['林晓', '2026-12-20', '恒居东城'], 2],
  [['林晓', '', '恒居东城'], 0],
  [[null, '2026-12-20', '恒居东城'], 1],
])('separators are shown only between existing texts: %j', ([text1, text2, text3], bars) => {
  expect(mount(CommonCreateInfo, { props: { text1, text2, text3 } }).findAll('i')).toHaveLength(bars)
})

test('a tap on a line with a link does not also count as a tap on its card', async () => {
  const card = vi.fn()
  const lead = vi.fn()
  const inCard = (onHandleClick?: () => void) =>
    mount({ render: () => h('div', { onClick: card }, h(CommonCreateInfo, { text1: '林晓', onHandleClick })) })
  // With a handler the tap must stop at the line. Without one it has to bubble, or a part of the
  // card would not react to taps; the count of the card therefore rises from 0 to 1.
  await inCard(lead).get('.common-create-info').trigger('click')
  expect([lead.mock.calls.length, card.mock.calls.length]).toEqual([1, 0])
  await inCard().get('.common-create-info').trigger('click')
  expect(card).toHaveBeenCalledOnce()
})

test('a second tap clears a chosen chip', async () => {
  const chips = mount(LayerList, { props: { listSource: [{ id: 7, name: '自营' }], initIndex: '0' } })
  // The chip starts as chosen through `initIndex`, so the first tap clears it and the second
  // chooses it again. The name is sent in both cases; only the null `id` tells that nothing is
  // chosen.
  for (let tap = 0; tap < 2; tap++) await chips.get('button').trigger('click')
  expect(chips.emitted('result')).toEqual([[{ id: null, name: '自营' }], [{ id: 7, name: '自营' }]])
})
