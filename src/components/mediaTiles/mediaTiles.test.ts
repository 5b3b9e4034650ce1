/*
 * Tests picture tiles whose uploads stay open until the test answers them by file name, so that it
 * controls the order of answers and failures. The results are read from the comma-separated
 * addresses in `getImgUrl`, from the running tasks in `surfaces` and from `layers`, whose
 * functions stand for the back key. The last test puts the tiles into forms and checks which
 * buttons a failed file holds back.
 */
import { flushPromises, mount } from '@vue/test-utils'
import { expect, test } from 'vitest'
import { ref } from 'vue'
import { surfaces, toastSuccess } from '@/shell/feedback'
import { footerKey, pageKey } from '@/shell/page'
import type { UploadAnswer } from '@/utils/upload'
import CusSubmit from '../cusSubmit/cusSubmit.vue'
import CusSubmitMore from '../cusSubmitMore/cusSubmitMore.vue'
import FormPopup from '../formPopup/formPopup.vue'
import MediaTiles from './mediaTiles.vue'

/** Mounts tiles whose uploads the test answers, by the name of the file. */
function tiles(imageSize: number, imgurl: string, ...names: string[]) {
  const answers: Record<string, (answer: UploadAnswer) => void> = {}
  const layers = new Set<() => void>()
  const wrapper = mount(MediaTiles, {
    global: { provide: { [pageKey as symbol]: { layers } } },
    props: {
      imageSize,
      imgurl,
      addText: '添加图片',
      // Offers no more files than the tiles ask for: with 5 places and A, B stored, c, d and e are
      // chosen and f is left out.
      choose: async (most) => names.slice(0, most).map((name) => new File(['x'], name)),
      onGetImgUrl: () => toastSuccess('上传成功'), // as `PictureGrid` does
      // Sending a file again replaces the function under its name, so `answer` settles the latest
      // attempt.
      upload: ({ name }) => new Promise<UploadAnswer>((resolve) => (answers[name] = resolve)),
    },
  })
  return {
    wrapper,
    layers,
    // One entry for each event, or an empty list if none was emitted.
    handed: () => (wrapper.emitted('getImgUrl') ?? []).flat(),
    tap: async (name: string) => {
      const buttons = wrapper.findAll('button')
      // The label goes before the text, and the first match is tapped; with several pictures, 删除
      // therefore removes the first.
      await buttons.find((one) => (one.attributes('aria-label') ?? one.text()) === name)!.trigger('click')
      await flushPromises()
    },
    answer: async (name: string, answer: UploadAnswer = { code: 200, msg: name }) => {
      answers[name]!(answer)
      await flushPromises()
    },
  }
}

test('uploads block taps until all have an answer, and a failed one can be sent again', async () => {
  const { wrapper, handed, tap, answer } = tiles(5, 'A,B', 'c', 'd', 'e', 'f')
  await tap('添加图片')
  await answer('e')
  await answer('d', { code: 500, msg: '图片过大' })
  // Two of three uploads have their answer, yet the one task with its mask has to stay until c is
  // answered too.
  expect(surfaces.tasks.map(({ text, mask }) => [text, mask])).toEqual([['上传中', true]])
  await answer('c')
  // The reason of the failure must remain visible, although the listener reports success for the
  // other pictures.
  expect([surfaces.tasks, surfaces.toast?.text]).toEqual([[], '图片过大'])
  expect(wrapper.find('.add').exists()).toBe(false)

  await tap('重试')
  // An answer without a code counts as a failure, so the picture has to offer 重试 once more.
  await answer('d', {})
  await tap('重试')
  await answer('d')
  // Addresses are handed over only when a round has ended, and in the order of choosing: c stands
  // before e, though e was answered first. The round that failed again adds no event.
  expect(handed()).toEqual(['A,B,c,e', 'A,B,c,e,d'])
  expect([wrapper.find('.waiting').exists(), surfaces.tasks]).toEqual([false, []])
})

test('the back key stops a slow upload, keeps stored pictures, and lets the others be sent again', async () => {
  const { layers, handed, tap, answer } = tiles(2, '', 'x', 'y')
  await tap('添加图片')
  await answer('y')
  layers.forEach((close) => close())
  await flushPromises()
  // This answers the upload that was stopped. Its address must not reach the form, where only y
  // has been handed over.
  await answer('x', { code: 200, msg: 'late' })
  expect([handed(), surfaces.tasks, layers.size]).toEqual([['y'], [], 0])
  await tap('重试')
  await answer('x')
  expect(handed()).toEqual(['y', 'y,x'])
})

// Deleting makes room for one file, so x is taken and y is not. The form hears of the deletion at
// once, before the new picture arrives.
test.each([
  ['a single one', 1, 'A', ['', 'x']],
  ['several', 3, 'A,B,C', ['B,C', 'B,C,x']],
])('%s: deleted and added pictures are returned to the form', async (_, imageSize, imgurl, expected) => {
  const { wrapper, handed, tap, answer } = tiles(imageSize, imgurl, 'x', 'y')
  expect(wrapper.find('.add').exists()).toBe(false)
  await tap('删除')
  await tap('添加图片')
  await answer('x')
  expect(handed()).toEqual(expected)
})

test('a form that is cleared ignores pictures still being uploaded', async () => {
  const { wrapper, handed, tap, answer } = tiles(3, 'A', 'x')
  await tap('添加图片')
  // The form is emptied while x is under way. Its later answer must neither bring a picture back
  // nor leave a task behind.
  await wrapper.setProps({ imgurl: '' })
  await answer('x')
  expect([handed(), wrapper.findAll('.medium').length, surfaces.tasks]).toEqual([[], 0, []])
})

// The last two columns are the events that get through while the failed file is visible, and after
// it is hidden. Deleting a record stays possible, but saving a draft waits like a submit.
test.each([
  ['提 交', CusSubmit, { isMore: true, showText1: '删除' }, ['handleOrther'], ['handleOrther', 'submit']],
  ['存为草稿', CusSubmit, { isMore: true, showText1: '存为草稿' }, [], ['handleOrther', 'submit']],
  ['保存提交', CusSubmitMore, { status: 1 }, ['handleDelete'], ['handleDelete', 'handleSubmit']],
  ['a popup', FormPopup, { show: true, button: '确认提交' }, [], ['confirm']],
])('the button %s waits while a visible file has failed to upload', async (_, component, props, free, all) => {
  const { wrapper, tap, answer } = tiles(3, '', 'x')
  const provide = { [pageKey as symbol]: { layers: new Set() }, [footerKey as symbol]: ref(document.body) }
  const form = mount(component as typeof CusSubmit, { props, global: { provide }, attachTo: document.body })
  const row = document.createElement('div')
  // Imitates the cell of a form, since the message names the field by its title, without the
  // colon.
  row.innerHTML = '<div class="van-cell"><div class="van-cell__title">凭证图片：</div></div>'
  row.firstElementChild!.append(wrapper.element)
  document.body.querySelector('.van-popup, .bottom-bar')!.append(row)
  const tapAll = () => {
    document.querySelectorAll<HTMLElement>('.van-button').forEach((button) => button.click())
    // The names add up over both rounds, so the second list also contains what got through in the
    // first.
    return Object.keys(form.emitted())
  }

  await tap('添加图片')
  await answer('x', {})
  expect(tapAll()).toEqual(free)
  expect(surfaces.toast?.text).toBe('“凭证图片”中有文件未上传成功，请点“重试”或将其删除')
  row.style.display = 'none'
  expect(tapAll().sort()).toEqual(all)
  // The form is attached to the document, so if left there its buttons would be tapped in the next
  // case, too.
  form.unmount()
})
