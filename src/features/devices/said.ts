import type { Answer } from '@/api/endpoints'

/** What a device answers to a command, for the message of its success. */
export const said = ({ msg }: Answer) => msg || '操作成功'
