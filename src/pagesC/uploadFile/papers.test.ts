/*
 * Covers papers attached to contracts and the contract templates of a company, from choosing a
 * file to opening it again. Files are made in memory and handed to the app's file chooser. Opening
 * is replaced by a spy on openFile, so the tests look at the name a document would open under. One
 * test also writes to the service's store to play a colleague who saves at the same time.
 */
import { expect, test, vi } from 'vitest'
import { leaseApi } from '@/api/leaseApi'
import { workOvertimeApi } from '@/api/workOvertimeApi'
import * as files from '@/platform/files'
import { phoneStorage } from '@/platform/storage'
import { surfaces } from '@/shell/feedback'
import { openApp } from '../../../tests/app'

/**
 * The content begins like a PDF whatever the name says, so a refusal of such a file is due to its
 * extension.
 */
const file = (name: string) => new File(['%PDF-1.7 …'], name)

test('the files of a contract are stored with it, and open under their own name', async () => {
  const openFile = vi.spyOn(files, 'openFile').mockResolvedValue()
  const app = await openApp('pagesB/delegateContarct/index')
  const id = app.service.sample('contract.draft')
  await app.open('/pagesB/delegateContarct/detail', { id, showOpt: 2 })
  await app.tap('附件')
  await app.tap('上传')
  await app.choose(file('合同.exe'))
  expect([surfaces.toast?.text, app.screen()]).toEqual(['不支持的文件类型', expect.not.stringContaining('预览')])
  await app.tap('上传')
  // The space and the # would break a name put into a link unescaped. The stored path only has to
  // end in .pdf, as the original name is kept in its own field.
  await app.choose(file('合同 #1.pdf'))
  await app.tap('保 存')
  await app.tap('确定')
  expect(app.request(leaseApi.saveRentContractAttach)).toEqual({
    fkContractId: id,
    revision: expect.any(String),
    attachPdf: expect.stringMatching(/\.pdf$/),
    attachPdfName: '合同 #1.pdf',
  })
  await app.tap('合约详情')
  await app.tap('合同 #1.pdf')
  expect([app.title, openFile.mock.lastCall![0].name]).toEqual(['合约详情', '合同 #1.pdf'])
})

test('papers that a colleague has attached meanwhile are kept', async () => {
  const app = await openApp('pagesB/delegateContarct/index')
  const w = app.service.world(phoneStorage.mobileInfo!.token)!
  const id = app.service.sample('contract.draft')
  // Replaces the stored papers directly, bypassing the page, which therefore still holds the older
  // state.
  const attach = (papers: object) => w.store.transaction(() => w.put('RentContract', id, { attachFormList: [papers] }))
  const images = ['upload/1.png', 'upload/2.png']
  attach({ attachImg: images.join() })
  await app.open('/pagesC/uploadFile/index', { id, contractType: 1 })
  await app.tap('上传')
  await app.choose(file('合同.pdf'))
  // Removes the first image, upload/1.png, from this user's copy only.
  await app.tap('删除')
  attach({ attachImg: [...images, 'upload/3.png'].join(), attachPdf: 'upload/4.pdf', attachPdfName: '草稿.pdf' })
  // Returns the toast together with the stored papers, so each attempt can be judged by both.
  const save = async () => {
    for (const text of ['保 存', '确定']) await app.tap(text)
    return [surfaces.toast?.text, w.get('RentContract', id)!.attachFormList![0]]
  }
  // The first attempt reports that both sides set a PDF. The second stores the merge: images 1 and
  // 2 without the deleted 1, plus the colleague's 3, and this user's own PDF.
  expect((await save())[0]).toContain('您填写的内容已保留（对方填写的是：草稿.pdf）')
  expect((await save())[1]).toMatchObject({ attachImg: 'upload/2.png,upload/3.png', attachPdfName: '合同.pdf' })
})

test('each company has its own templates beside the common ones', async () => {
  const openFile = vi.spyOn(files, 'openFile').mockResolvedValue()
  const app = await openApp('pagesD/exportData/index')
  await app.tap('下载出租合约模板')
  expect(app.screen()).toContain('确认下载出租合约模板?')
  await app.tap('确定')
  // the download takes a moment, and its success message is shown before the document opens
  await expect.poll(() => surfaces.toast?.text).toBe('下载成功')
  await app.wait(2000)
  expect(openFile.mock.lastCall![0].name).toBe('出租合约模板.docx')

  // Skips the first button of the rows and takes the second, which belongs to the tenant
  // contract's template, as the state shown after the upload confirms.
  const [upload] = [...document.querySelectorAll<HTMLElement>('.form-row button')].slice(1)
  for (const [wrong, refusal] of [
    [new File(['\xff\xd8'], '照片.docx'), '该文件不是Word或PDF文档'],
    [file('租约.xlsx'), '请上传Word或PDF文档'],
  ] as const) {
    // The chooser is opened anew for every file. The first is refused for its content despite the
    // .docx name, the second for its extension despite its PDF content.
    upload!.click()
    await app.choose(wrong)
    expect(surfaces.toast?.text).toBe(refusal)
  }
  upload!.click()
  await app.choose(file('租约.pdf'))
  const company = app.service.sample('company.main')
  expect(app.request(workOvertimeApi.uploadTemplate)).toMatchObject({ source: '1', fkCompanyId: company })
  expect(app.screen()).toMatch(/业主合约\s+未上传[^]*出租合约\s+已上传/)
  await app.tap('预览')
  expect(openFile.mock.lastCall![0].name).toMatch(/出租合约模板\.pdf$/)

  // browsers that need another tap to open a file get a question first
  openFile.mockImplementationOnce(async (_, __, tap) => void (await tap!()))
  for (const text of ['下载出租合约模板', '确定']) await app.tap(text)
  await expect.poll(() => surfaces.toast?.text).toBe('下载成功')
  await app.wait(2000)
  // The question must be on the screen by then, and the success toast must be gone.
  expect([app.screen().includes('文档已下载，是否打开?'), surfaces.toast]).toEqual([true, undefined])
})
