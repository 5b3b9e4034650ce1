import { chooseFile, download, openFile } from '@/platform/files'
import { ask } from '@/shell/dialog'
import { withLoading, surfaces, toast } from '@/shell/feedback'
import { fileAddress } from './paths'
import type { UploadAnswer } from './upload'

export const openDocument = (file: File, address: string) =>
  openFile(file, address, () => {
    surfaces.toast = undefined // the question replaces the message
    return ask('文档已下载，是否打开?')
  })

/** Opens a stored document with the phone's own viewer, under the given file name. */
export async function openStoredDocument(path: string, name?: string) {
  const address = fileAddress(path)
  try {
    const file = await withLoading('正在下载', download(address))
    await openDocument(name ? new File([file], name, { type: file.type }) : file, address)
  } catch (error) {
    console.debug('document', path, error)
    toast('文件下载失败')
  }
}

/**
 * Lets the user choose a file and uploads it. Returns its name and path, or nothing after a failure, which the user was
 * told.
 */
export async function uploadChosenFile(upload: (file: File) => Promise<UploadAnswer>) {
  const file = await chooseFile()
  if (!file) return
  const answer = await withLoading('上传中', upload(file))
  if (Number(answer?.code) === 200) return { name: file.name, path: answer!.msg ?? '' }
  toast(answer?.msg || '上传失败')
}
