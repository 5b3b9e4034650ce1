import type { Answer } from '@/api/endpoints'

/** The device's answer to a command, as message. */
export const answerText = ({ msg }: Answer) => msg || '操作成功'
