import type { Answer } from '@/api/endpoints'

/** The device's answer to a command, as message. */
export const answerText = ({ msg }: Answer) => msg || '操作成功'

/** The text of a success, with what the service adds to it, such as that the device has to be changed by hand. */
export const withAnswer =
  (text: string) =>
  ({ msg }: Answer) =>
    msg?.startsWith(text) ? msg : text
