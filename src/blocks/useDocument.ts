import type { Answer } from '@/api/endpoints'
import { download } from '@/platform/files'
import { toast } from '@/shell/feedback'
import { openDocument } from '@/utils/documents'
import { useSubmit } from './useSubmit'

interface Wanted<Data> {
  ask: string
  loading: string
  find: () => Promise<Answer<Data>>
  /** gets the file's address from the answer */
  address: (data: Data) => string
  /** how long the success message is shown */
  pause: number
}

/** Downloads a document that the service has made, and opens it with an app of the phone. */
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
