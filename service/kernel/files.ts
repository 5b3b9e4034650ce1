import { randomUUID } from 'node:crypto'
import {
  createReadStream,
  existsSync,
  mkdirSync,
  readFileSync,
  renameSync,
  rmSync,
  statSync,
  statfsSync,
  writeFileSync,
} from 'node:fs'
import { open } from 'node:fs/promises'
import { dirname, extname, join, normalize, sep } from 'node:path'
import { Readable } from 'node:stream'
import { drawIcon } from './icons'
import { refuse } from './world'

/** What may be uploaded, and as what it is served. Nothing in this list runs in a browser. */
const types: Record<string, string> = {
  '.jpg': 'image/jpeg',
  '.jpeg': 'image/jpeg',
  '.png': 'image/png',
  '.gif': 'image/gif',
  '.webp': 'image/webp',
  '.heic': 'image/heic',
  '.mp4': 'video/mp4',
  '.mov': 'video/quicktime',
  '.webm': 'video/webm',
  '.pdf': 'application/pdf',
  '.doc': 'application/msword',
  '.docx': 'application/vnd.openxmlformats-officedocument.wordprocessingml.document',
  '.xls': 'application/vnd.ms-excel',
  '.xlsx': 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet',
  '.txt': 'text/plain; charset=utf-8',
}
/** The service's own pages. Nobody can upload one. */
const page = { '.html': 'text/html; charset=utf-8' }
const groups = {
  picture: ['.jpg', '.jpeg', '.png', '.gif', '.webp', '.heic'],
  document: ['.pdf', '.doc', '.docx'],
}
/** How documents begin, those of old versions too. A photo that is only called so opens on no phone. */
const documents = /^(%PDF|PK\x03\x04|\xd0\xcf\x11\xe0|\{\\rt)/
export const most = 100 * 1024 * 1024
/** Files leave this much of the disk free: on a full one nobody could save a record or sign in. */
const reserve = 200 * 1024 * 1024
function spaceIn(folder: string) {
  const { bavail, bsize } = statfsSync(folder)
  return bavail * bsize - reserve
}
export const hasSpace = (folder: string, size: number) => spaceIn(folder) >= size
/** What a person leaves in a day is at most this part of the space that is still free: there is always some for others. */
const share = 1 / 4

/** Resolves when all of a file lies on the disk. */
export async function flush(path: string) {
  const file = await open(path, 'r+')
  await file.datasync().finally(() => file.close())
}

/** Where files lie until they are written: what is found there when a service starts is left of one that was stopped. */
export const unfinished = 'unfinished'

interface Stored {
  type: string
  bytes: Uint8Array<ArrayBuffer>
  /** Of what lies on the disk: its size, and all or a part of it, as fast as whoever asks for it takes it. */
  file?: { size: number; read(part?: { start: number; end: number }): ReadableStream }
}

/** Whole, videos would fill the memory with as many copies as people look at them. */
function stored(file: string, type: string): Stored {
  const { size } = statSync(file)
  return {
    type,
    get bytes() {
      return new Uint8Array(readFileSync(file))
    },
    file: { size, read: (part) => Readable.toWeb(createReadStream(file, part)) as ReadableStream },
  }
}

/** Stored files: uploads in a folder of their own, and pictures that come with the service. */
export class Files {
  /** what the last request, or the one under way, has written: the size of each file */
  written = new Map<string, number>()
  /** who writes, on which day, and how many bytes each person has written on it */
  private who = ''
  private day = ''
  private taken = new Map<string, number>()

  constructor(
    private folder: string,
    /** how many bytes may still be written */
    private room = Infinity,
    private builtIn = join(import.meta.dirname, '..', 'pictures'),
  ) {}

  /** From here on it is this person who writes. */
  begin(who: string, day: string) {
    this.written.clear()
    if (day !== this.day) this.taken.clear()
    Object.assign(this, { who, day })
  }

  /** how many bytes the disk still has for files */
  space() {
    return spaceIn(this.folder)
  }

  /** The path under which the file is found again. Names are the service's own. Who doesn't `wait` has to `keep` it. */
  save(bytes: Uint8Array, name: string, only?: keyof typeof groups, wait = true) {
    const type = extname(name).toLowerCase()
    if (only === 'document' && !groups.document.includes(type)) refuse('请上传Word或PDF文档')
    if (!types[type] || (only && !groups[only].includes(type))) refuse('不支持的文件类型')
    if (!bytes.length || bytes.length > most) refuse('文件为空或超过100MB')
    if (groups.document.includes(type) && !documents.test(Buffer.from(bytes.subarray(0, 4)).toString('latin1')))
      refuse('该文件不是Word或PDF文档')
    const path = `upload/${randomUUID()}${type}`
    this.write({ [path]: bytes }, wait)
    return path
  }

  /** Waits for the disk while others are answered: a slow one takes a second for a film. */
  async keep(path: string) {
    try {
      await flush(join(this.folder, path))
    } catch (error) {
      this.remove(path)
      throw error
    }
  }

  /** One document in several formats. Their path is the same but for the ending; `name` is what the user sees. */
  saveDocument(name: string, formats: Record<string, Uint8Array>) {
    const shown = [...name.replace(/[^\p{L}\p{N}-]+/gu, '')].slice(0, 40).join('') || '文档'
    const path = `upload/${randomUUID()}/${shown}`
    this.write(Object.fromEntries(Object.entries(formats).map(([ending, bytes]) => [path + ending, bytes])))
    return path
  }

  /** All of them or none: what is left of half would take the last space. */
  private write(files: Record<string, Uint8Array>, wait = true) {
    const folder = join(this.folder, dirname(Object.keys(files)[0]!))
    for (const one of [folder, join(this.folder, unfinished)]) mkdirSync(one, { recursive: true })
    const size = Object.values(files).reduce((sum, { length }) => sum + length, 0)
    const taken = (this.taken.get(this.who) ?? 0) + size
    const space = this.space() * share
    if (size > space) refuse('服务器存储空间不足，请联系管理员')
    if (size > this.room || taken > space) refuse('今日上传的内容已达上限')
    this.room -= size
    try {
      for (const [path, bytes] of Object.entries(files)) {
        // whole or not at all, also when the machine stops meanwhile
        const made = join(this.folder, unfinished, randomUUID())
        writeFileSync(made, bytes, { flush: wait })
        renameSync(made, join(this.folder, path))
        this.written.set(path, bytes.length)
      }
      this.taken.set(this.who, taken)
    } catch (error) {
      Object.keys(files).forEach((path) => this.remove(path))
      throw error
    }
  }

  /** Takes back what was saved for nothing. */
  remove(path: string) {
    rmSync(join(this.folder, path), { force: true })
  }

  read(path: string): Stored | undefined {
    const icon = drawIcon(path)
    if (icon) return { bytes: new TextEncoder().encode(icon), type: 'image/svg+xml' }
    const inside = normalize(`/${path}`)
    const type =
      { ...types, ...page }[extname(inside).toLowerCase()] ?? (inside.endsWith('.svg') ? 'image/svg+xml' : undefined)
    if (!type || inside.includes('\0')) return
    const uploaded = inside.startsWith(`${sep}upload${sep}`)
    for (const folder of uploaded ? [this.folder, this.builtIn] : [this.builtIn]) {
      const file = join(folder, inside)
      // an uploaded drawing could carry a script, so drawings come from the service alone
      if (existsSync(file) && !(folder === this.folder && type === 'image/svg+xml')) {
        return stored(file, type)
      }
    }
  }
}
