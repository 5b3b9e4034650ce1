import { uploadTime, type Answer } from '@/api/endpoints'
import { workOvertimeApi } from '@/api/workOvertimeApi'
import { compress } from '@/platform/pictures'
import { config } from './config'
import { tokenHeaders } from './request'

/**
 * With `code` 200, `msg` is the path of the stored file, else an error message. Undefined if the file didn't reach the
 * service.
 */
export type UploadAnswer = Partial<Answer> | undefined

async function send(path: string, file: File, fields: Record<string, string>): Promise<UploadAnswer> {
  const body = new FormData()
  body.append('file', file)
  for (const [name, value] of Object.entries(fields)) body.append(name, value)
  try {
    const response = await fetch(config.api_url + path, {
      method: 'POST',
      headers: tokenHeaders(),
      body,
      signal: AbortSignal.timeout(uploadTime(file.size)),
    })
    if (response.status === 200) return (await response.json()) as Partial<Answer>
  } catch (error) {
    console.debug('upload', error)
  }
}

/** Uploads a picture. `small` lets the service shrink it further; `fields` are sent along. */
export const uploadPicture = async (file: File, small: boolean, fields: Record<string, string> = {}) =>
  send(`/api/upload/uploadPic${small ? '?isCompressed=true' : ''}`, await compress(file), fields)

/** Uploads a team's own contract template; `fields` say for which company and side. */
export const uploadTemplate = (file: File, fields: Record<string, string>) =>
  send(workOvertimeApi.uploadTemplate.path, file, fields)

/** Videos and documents. */
export const uploadFile = (file: File, fields: Record<string, string> = {}) =>
  send('/api/upload/uploadFile', file, fields)
