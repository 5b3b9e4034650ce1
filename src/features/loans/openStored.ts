import { download, openFile } from '@/platform/files'
import { loading, toast } from '@/shell/feedback'
import { fileAddress } from '@/utils/paths'

/** Shows a stored document with what the phone has for it. */
export async function openStored(path: string) {
  try {
    await openFile(await loading('下载中', download(fileAddress(path))))
  } catch {
    toast('文件下载失败')
  }
}
