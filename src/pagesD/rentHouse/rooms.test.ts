import { expect, test, vi } from 'vitest'
import { nextTick } from 'vue'
import { appApi } from '@/api/appApi'
import { leaseApi } from '@/api/leaseApi'
import { newfunctionApi } from '@/api/newfunctionApi'
import { phoneStorage } from '@/platform/storage'
import { callOn, relaunch, restorePages, stack, topPage } from '@/shell/stack'
import { formOf } from '@/utils/submissions'
import { endpointAddress } from '../../../service/kernel/serve'
import { end, openApp } from '../../../tests/app'

type App = Awaited<ReturnType<typeof openApp>>
const tapAll = async (app: App, ...texts: string[]) => {
  for (const text of texts) await app.tap(text)
}

test('a batch adds only the ticked rooms, and leaves nothing behind when it is switched off', async () => {
  const app = await openApp('pagesD/rentHouse/addOwnerHouse')
  await tapAll(app, '所属楼盘', '东城国际广场', '所属公司', '上海恒居房屋租赁有限公司', '楼栋单元', '确认', '批量添加')
  await tapAll(app, '选择房间')
  expect(app.screen()).toContain('请先选择房间信息')
  await tapAll(app, '房间信息', '共2楼', '每楼10间', '确认', '选择房间', '第2楼', '110', '确认选择')
  await app.type('房源面积(㎡)', '88')
  await tapAll(app, '朝向', '正南', '提 交', '确定')
  const request = app.request(leaseApi.addHouse)
  expect(request).toMatchObject({ batchAddFlag: 1, housingNum: 11, noPrefix: '东城', houseSize: '88', source: '2' })
  expect(request.layerFormList).toMatchObject([
    { layerNo: '1楼', houseNoList: ['110'] },
    { layerNo: '2楼', houseNoList: expect.arrayContaining(['201', '210']) },
  ])

  await app.open('pagesD/rentHouse/addOwnerHouse')
  await tapAll(app, '所属楼盘', '东城国际广场', '所属公司', '上海恒居房屋租赁有限公司', '楼栋单元', '确认')
  await tapAll(app, '批量添加', '房间信息', '确认', '选择房间', '101', '确认选择', '批量添加', '提 交')
  expect(app.screen()).toContain('请选择楼层信息')
  await tapAll(app, '楼层信息', '第2楼', '确认')
  expect(app.screen()).toContain('当前楼层应不能超过总楼层')
  await tapAll(app, '共2楼', '确认')
  await app.type('房源编号', '201')
  await app.type('房源面积(㎡)', '88')
  await tapAll(app, '朝向', '正南', '提 交', '确定')
  expect(app.request(leaseApi.addHouse)).toMatchObject({ layerNo: '2楼', housingNum: 1, layerFormList: [] })
  expect(app.screen()).toContain('已存在') // the batch has made it
})

test('a room made of owners’ rooms takes at most their free area, and has the total as its own', async () => {
  const app = await openApp('pagesD/rentHouse/addRentHouse')
  await tapAll(app, '包租房源')
  expect(app.screen()).toContain('请选择楼盘')
  await app.type('参考租金(元)', '4321')
  await tapAll(app, '所属楼盘', '云栖创意园', '提 交')
  expect(app.screen()).toMatch(/4321[^]*请先选择房源/)
  await tapAll(app, '包租房源', '云栖创意园1栋1单元云栖103', '云栖创意园1栋1单元云栖301', '确认选择')
  expect(app.screen()).toMatch(/房源编号\s*103/)
  await app.type('103的面积', '12.5')
  await app.type('301的面积', '1600')
  expect(app.screen()).toMatch(/不可超过可用面积/)
  expect(app.screen()).toContain('总面积：172.50㎡')
  await app.type('房源编号', '103A')
  await tapAll(app, '提 交', '确定')
  const request = app.request(leaseApi.addRentHouse)
  expect(request).toMatchObject({ source: '2', houseNo: '103A', houseSize: '172.50', housingNum: 1, batchAddFlag: 0 })
  expect(request.id).toBeUndefined()
  expect(request.sizesFormList).toMatchObject([{ tenantSize: '12.5' }, { tenantSize: 160 }])
})

test('each change of a room is saved by itself, and the page shows the stored values', async () => {
  const { service } = await openApp('pages/index/index')
  const id = service.sample('room.joined')
  const app = await openApp('pagesD/rentHouse/updateOwnerHouse', { id })
  await tapAll(app, '朝向', '东南')
  expect(app.request(appApi.updateRentHousing)).toEqual({ id, orientation: '东南' })
  expect(app.screen()).toMatch(/朝向\s*东南/)

  await app.type('101的面积', '60')
  await app.tap('简装')
  expect(app.request(appApi.updateRentHousing)).toEqual({ id, decoration: '1' })
  expect(app.screen()).toContain('总面积：180.00㎡') // not saved yet, and not lost
  await app.tap('保存')
  expect(app.request(newfunctionApi.edithouseSize)).toMatchObject({ id, houseSize: '180.00' })

  const saves = () => app.sent.filter(({ path }) => path === appApi.updateRentHousing.path).length
  const before = saves()
  await app.tap('包租')
  expect([saves(), app.screen()]).toEqual([before, expect.stringContaining('总面积')])

  await app.tap('房源编号')
  await app.type('请输入房源编号', '101甲')
  await app.tap('保 存')
  expect(app.request(appApi.updateRentHousing)).toMatchObject({ id, houseNo: '101甲' })
  expect([app.title, app.screen()]).toEqual(['编辑房源', expect.stringMatching(/房源编号\s*101甲/)])
})

test('pictures uploaded together are all stored', async () => {
  const { service } = await openApp('pages/index/index')
  const id = service.sample('room.joined')
  const app = await openApp('pagesD/rentHouse/updateOwnerHouse', { id })
  await app.tap('添加图片')
  const choose = async (...names: string[]) => {
    await app.tap('上 传')
    await app.choose(...names.map((name) => new File(['x'], name, { type: 'image/png' })))
  }
  await choose('a.png', 'b.png')
  const w = app.service.root.of(app.service.sample('team.main'))
  const pictures = () => w.get('RentHousing', id)!.topImg!.split(',')
  const [deleted, ...others] = pictures()
  expect(others).toHaveLength(4)

  // a colleague changes them, too
  w.store.transaction(() => w.put('RentHousing', id, { topImg: [...others, 'theirs.png'].join() }))
  await choose('c.png')
  expect(pictures()).toEqual([...others, 'theirs.png', expect.any(String)])
  expect(pictures()).not.toContain(deleted)

  app.answer({ method: 'POST', path: '/api/upload/uploadPic' }, { code: 500, msg: '上传失败' })
  await choose('d.png')
  await app.tap('返 回')
  expect([app.title, app.screen()]).toEqual(['房源图片', expect.stringContaining('有文件未上传成功')])
  app.answer({ method: 'POST', path: '/api/upload/uploadPic' })
  await app.tap('重试')
  await app.tap('返 回')
  expect(app.title).toBe('编辑房源')
})

/** Opens the page for the pictures of a room, which has two. */
async function openPictures() {
  const app = await openApp('pagesB/select/selectBank')
  const id = app.service.sample('room.joined')
  const w = app.service.root.of(app.service.sample('team.main'))
  w.store.transaction(() => w.put('RentHousing', id, { topImg: 'a.png,b.png' }))
  await app.open('/pagesD/rentHouse/updateOwnerHouse', { id })
  await app.tap('添加图片')
  return {
    app,
    pictures: () => w.get('RentHousing', id)!.topImg!.split(',').length,
    shown: () => document.querySelectorAll('.picture-grid .medium').length,
    async add() {
      await app.tap('上 传')
      await app.choose(new File(['x'], 'c.png', { type: 'image/png' }))
    },
    /** From now on the answers to changes are lost, whether these arrive or not. */
    lose: (arrives: boolean) =>
      app.answer(appApi.updateRentHousing, (body) => {
        if (arrives) app.service.answer(endpointAddress(appApi.updateRentHousing), body, phoneStorage.mobileInfo!.token)
        throw new TypeError('the line was lost')
      }),
  }
}

test.each([
  ['重试', true, 3],
  ['重试', false, 3],
  ['放弃', true, 3],
  ['放弃', false, 2],
])(
  'after a picture of a room got no answer, and %s, the page shows what is stored (arrived: %s)',
  async (choice, arrives, left) => {
    const { app, pictures, shown, add, lose } = await openPictures()
    lose(arrives)
    await add()
    expect(app.screen()).toContain('连接中断，刚才的修改可能没有保存。')
    app.answer(appApi.updateRentHousing)
    await app.tap(choice)
    expect([pictures(), shown()]).toEqual([left, left])
  },
)

test('a video of a room disappears when its unanswered change is given up', async () => {
  const { app, lose } = await openPictures()
  await app.back()
  lose(false)
  await app.tap('添加视频')
  await app.choose(new File(['x'], 'a.mp4', { type: 'video/mp4' }))
  const shown = () => document.querySelectorAll('.upload-video .medium').length
  const before = shown()
  await app.tap('放弃')
  expect([before, shown()]).toEqual([2, 1])
})

test.each([true, false])(
  'the pictures of a room come back after the app was ended, and are stored (answered before: %s)',
  async (answered) => {
    const { app, pictures, shown, add } = await openPictures()
    async function restart() {
      const pages = stack.map(({ info: { path }, query }) => ({ path, query }))
      await end(() => relaunch('pages/index/index'))
      restorePages(pages)
    }
    if (!answered)
      app.answer(appApi.updateRentHousing, async () => {
        app.answer(appApi.updateRentHousing)
        await restart()
        return { code: 500 }
      })
    await add()
    if (answered) await restart()
    await app.wait(1000)
    expect([app.title, shown(), pictures()]).toEqual(['房源图片', 3, 3])
  },
)

test('the pictures of one room never appear in another one', async () => {
  const app = await openApp('pagesD/rentHouse/addOwnerHouse')
  const shown = () => document.querySelectorAll('.picture-grid .medium').length
  await tapAll(app, '添加图片', '上 传')
  await app.choose(new File(['x'], 'a.png', { type: 'image/png' }))
  expect(shown()).toBe(1)
  await end(() => relaunch('pages/index/index'))
  await app.open('/pagesD/rentHouse/addRentHouse')
  await app.tap('添加图片')
  expect([app.title, shown()]).toEqual(['房源图片', 0])
})

test('a change of a room that is refused late leaves the pictures of the next room as they are', async () => {
  const { app, shown, add } = await openPictures()
  app.answer(appApi.updateRentHousing, async () => {
    relaunch('pagesB/rentHouse/addImage')
    await vi.dynamicImportSettled()
    await nextTick()
    return { code: 500 }
  })
  await add()
  expect([app.title, shown()]).toEqual(['房源图片', 0])
})

test('a change of a room that waited for another one leaves the form that was opened meanwhile as it is', async () => {
  const { app, pictures, add } = await openPictures()
  let form: unknown
  app.answer(appApi.updateRentHousing, () => {
    app.answer(appApi.updateRentHousing)
    void callOn(topPage.value!.below!, 'commonUpdateMethod', { topImg: 'a.png' })
    relaunch('pagesA/stockManager/add')
    form = formOf(topPage.value!)
    return { code: 500 }
  })
  await add()
  expect([pictures(), formOf(topPage.value!) === form]).toEqual([1, true])
})

test('the next new room starts like the last one, but without rent and unit in another building', async () => {
  const app = await openApp('pagesD/rentHouse/addOwnerHouse')
  await tapAll(app, '所属楼盘', '东城国际广场', '所属公司', '上海恒居房屋租赁有限公司', '楼栋单元', '确认')
  await tapAll(app, '楼层信息', '共2楼', '确认')
  for (const [field, text] of [
    ['房源编号', '909'],
    ['房源面积(㎡)', '88'],
    ['参考租金(元)', '7654'],
  ] as const)
    await app.type(field, text)
  await tapAll(app, '朝向', '正南', '提 交', '确定')
  await app.open('/pagesD/rentHouse/addOwnerHouse')
  expect(app.screen()).toMatch(/1栋1单元[^]*7654/)
  await tapAll(app, '所属楼盘', '云栖创意园')
  expect(app.screen()).toContain('正南')
  expect(app.screen()).not.toMatch(/1栋1单元|7654/)
})

test('a room can be added while choosing one, and the selection then offers it', async () => {
  const app = await openApp('pagesB/delegateContarct/add')
  const { root, sample } = app.service
  const w = root.of(sample('team.main'))
  root.store.transaction(() =>
    w.by('RentHousing', 'type', 1).forEach(({ id }) => w.put('RentHousing', id, { status: 0 })),
  )
  await tapAll(app, '选择房源', '新增业主房源', '所属楼盘', '东城国际广场', '所属公司', '上海恒居房屋租赁有限公司')
  await tapAll(app, '楼栋单元', '确认', '楼层信息', '确认')
  await app.type('房源编号', '999')
  await app.type('房源面积(㎡)', '88')
  await tapAll(app, '朝向', '正南', '提 交', '确定')
  expect([app.path, app.screen()]).toEqual(['pagesB/select/selectHouse', expect.stringContaining('999')])
})

test('the types of rooms load with a tap if the service has refused them before', async () => {
  const app = await openApp('pagesA/stockManager/stockManager')
  app.answer(leaseApi.typeListHouse, { code: 500, msg: '系统繁忙' })
  await app.open('/pagesD/rentHouse/addOwnerHouse')
  app.answer(leaseApi.typeListHouse)
  await tapAll(app, '房源类型', '商铺')
  expect(app.screen()).toMatch(/房源类型\s*商铺/)
})
