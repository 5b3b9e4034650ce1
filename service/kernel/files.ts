import { randomUUID } from 'node:crypto'
import {
  createReadStream,
  existsSync,
  mkdirSync,
  readFileSync,
  renameSync,
  rmSync,
  statfsSync,
  statSync,
  writeFileSync,
} from 'node:fs'
import { open } from 'node:fs/promises'
import { dirname, extname, join, normalize, sep } from 'node:path'
import { Readable } from 'node:stream'
import { mostUpload } from '../../src/api/endpoints'
import { drawIcon } from './icons'
import { refuse } from './world'

/**
 * The file types that can be uploaded, with the content types under which they are served. None of them runs in a
 * browser.
 */
const contentTypes: Record<string, string> = {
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
  '.wps': 'application/vnd.ms-works',
  '.zip': 'application/zip',
  '.rar': 'application/vnd.rar',
  '.txt': 'text/plain; charset=utf-8',
}
/** Pages of rooms that earlier versions stored, to which links in chats still lead. None can be uploaded. */
const pageType = { '.html': 'text/html; charset=utf-8' }
const fileEndings = {
  picture: ['.jpg', '.jpeg', '.png', '.gif', '.webp', '.heic'],
  document: ['.pdf', '.doc', '.docx'],
}
/** The first bytes of documents, including old versions. Renamed photos are refused, since no phone could open them. */
const documentStart = /^(%PDF|PK\x03\x04|\xd0\xcf\x11\xe0|\{\\rt)/
/** Disk space that uploads leave free, since on a full disk nobody could save a record or sign in. */
const reservedSpace = 200 * 1024 * 1024
function spaceIn(folder: string) {
  const { bavail, bsize } = statfsSync(folder)
  return bavail * bsize - reservedSpace
}
export const hasSpace = (folder: string, size: number) => spaceIn(folder) >= size
/** The part of the free disk space that one user may fill in a day, so that some is left for others. */
const dailyShare = 1 / 4

/** Resolves when a file is completely written to the disk. */
export async function flushFile(path: string) {
  const file = await open(path, 'r+')
  await file.datasync().finally(() => file.close())
}

/**
 * The folder for files that are being written. Its content at the start of a service was left by an interrupted one.
 */
export const unfinishedFolder = 'unfinished'

interface FileContent {
  type: string
  bytes: Uint8Array<ArrayBuffer>
  /** for files on the disk: the size, and a stream of the whole file or a part, as fast as the client reads */
  file?: { size: number; read(part?: { start: number; end: number }): ReadableStream }
}

/** A stored file as a stream, since whole videos would fill the memory with a copy for each viewer. */
function storedFile(file: string, type: string): FileContent {
  const { size } = statSync(file)
  return {
    type,
    get bytes() {
      return new Uint8Array(readFileSync(file))
    },
    file: { size, read: (part) => Readable.toWeb(createReadStream(file, part)) as ReadableStream },
  }
}

/** Stored files: uploads, and pictures that come with the service. */
export class Files {
  /** files that the current or the last request has written, with their sizes */
  written = new Map<string, number>()
  /** the current user, the day, and the bytes that each user has written on it */
  private who = ''
  private day = ''
  private writtenToday = new Map<string, number>()

  constructor(
    private folder: string,
    /** bytes that may still be written */
    private room = Infinity,
    private builtIn = join(import.meta.dirname, '..', 'pictures'),
  ) {}

  beginRequest(who: string, day: string) {
    this.written.clear()
    if (day !== this.day) this.writtenToday.clear()
    Object.assign(this, { who, day })
  }

  /** free bytes on the disk for files */
  freeSpace() {
    return spaceIn(this.folder)
  }

  /** Stores a file under a new name, and returns its path. Without `wait`, call `flushSaved` afterwards. */
  save(bytes: Uint8Array, name: string, only?: keyof typeof fileEndings, wait = true) {
    const type = extname(name).toLowerCase()
    if (only === 'document' && !fileEndings.document.includes(type)) refuse('请上传Word或PDF文档')
    if (!contentTypes[type] || (only && !fileEndings[only].includes(type))) refuse('不支持的文件类型')
    if (!bytes.length || bytes.length > mostUpload) refuse('文件为空或超过100MB')
    if (
      fileEndings.document.includes(type) &&
      !documentStart.test(Buffer.from(bytes.subarray(0, 4)).toString('latin1'))
    )
      refuse('该文件不是Word或PDF文档')
    const path = `upload/${randomUUID()}${type}`
    this.write({ [path]: bytes }, wait)
    return path
  }

  /** Waits until a file is on the disk. Others are answered meanwhile, since a slow disk takes a second for a video. */
  async flushSaved(path: string) {
    try {
      await flushFile(join(this.folder, path))
    } catch (error) {
      this.remove(path)
      throw error
    }
  }

  /**
   * Stores a document in several formats, whose paths differ only in the ending. `name` is the file name for the user.
   */
  saveDocument(name: string, formats: Record<string, Uint8Array>) {
    const shown = [...name.replace(/[^\p{L}\p{N}-]+/gu, '')].slice(0, 40).join('') || '文档'
    const path = `upload/${randomUUID()}/${shown}`
    this.write(Object.fromEntries(Object.entries(formats).map(([ending, bytes]) => [path + ending, bytes])))
    return path
  }

  /** Writes all files or none, since remains of a failed upload would fill the disk. */
  private write(files: Record<string, Uint8Array>, wait = true) {
    const folder = join(this.folder, dirname(Object.keys(files)[0]!))
    for (const one of [folder, join(this.folder, unfinishedFolder)]) mkdirSync(one, { recursive: true })
    const size = Object.values(files).reduce((sum, { length }) => sum + length, 0)
    const taken = (this.writtenToday.get(this.who) ?? 0) + size
    const space = this.freeSpace() * dailyShare
    if (size > space) refuse('服务器存储空间不足，请联系管理员')
    if (size > this.room || taken > space) refuse('今日上传的内容已达上限')
    this.room -= size
    try {
      for (const [path, bytes] of Object.entries(files)) {
        // complete or not at all, even if the machine stops meanwhile
        const made = join(this.folder, unfinishedFolder, randomUUID())
        writeFileSync(made, bytes, { flush: wait })
        renameSync(made, join(this.folder, path))
        this.written.set(path, bytes.length)
      }
      this.writtenToday.set(this.who, taken)
    } catch (error) {
      Object.keys(files).forEach((path) => this.remove(path))
      throw error
    }
  }

  /** Deletes a stored file, if it exists. */
  remove(path: string) {
    rmSync(join(this.folder, path), { force: true })
  }

  read(path: string): FileContent | undefined {
    const icon = drawIcon(path)
    if (icon) return { bytes: new TextEncoder().encode(icon), type: 'image/svg+xml' }
    const inside = normalize(`/${path}`)
    const type =
      { ...contentTypes, ...pageType }[extname(inside).toLowerCase()] ??
      (inside.endsWith('.svg') ? 'image/svg+xml' : undefined)
    if (!type || inside.includes('\0')) return
    const uploaded = inside.startsWith(`${sep}upload${sep}`)
    for (const folder of uploaded ? [this.folder, this.builtIn] : [this.builtIn]) {
      const file = join(folder, inside)
      // uploaded SVG files could contain scripts, so only the service's own are served
      if (existsSync(file) && !(folder === this.folder && type === 'image/svg+xml')) {
        return storedFile(file, type)
      }
    }
  }
}
