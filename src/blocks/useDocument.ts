import type { Answer } from '@/api/endpoints'
import { download } from '@/platform/files'
import { toast } from '@/shell/feedback'
import { openDocument } from '@/utils/documents'
import { useSubmit } from './useSubmit'

interface Wanted<Data> {
  ask: string
  loading: string
  find: () => Promise<Answer<Data>>
  /** where it lies, from what was answered */
  address: (data: Data) => string
  /** how long the success can be read */
  pause: number
}

/** Fetches a document that the service has written, and opens it with what the phone has for it. */
export function useDocument() {
  const submit = useSubmit()
  return async function fetchDocument<Data>({ ask, loading, find, address, pause }: Wanted<Data>) {
    let file: File | undefined
    let place = ''
    const fetched = await submit({
      ask,
      loading,
      async send() {
        const answer = await find()
        place = address(answer.data)
        file = await download(place).catch(() => {
          toast('文件下载失败')
          throw '文件下载失败'
        })
        return answer
      },
      toast: '下载成功',
      pause,
    })
    if (fetched) await openDocument(file!, place).catch(() => toast('打开失败'))
  }
}
