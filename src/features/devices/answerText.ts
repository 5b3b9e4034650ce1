import type { Answer } from '@/api/endpoints'

/** What a device answers to a command, for the message of its success. */
export const answerText = ({ msg }: Answer) => msg || '操作成功'
