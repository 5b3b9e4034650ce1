import { createHash } from 'node:crypto'
import { readdirSync, readFileSync, renameSync, writeFileSync } from 'node:fs'
import { basename, join, sep } from 'node:path'
import { groupBy } from '../src/utils/groupBy.ts'

/** the folder of the app's files in a build, until it is named by their hash */
export const unnamed = 'assets/now/'

/** The name of a file: its own for a file of the app, the address for any other. */
const nameOf = (path: string) =>
  path === 'index.html' ? '/' : path.startsWith(unnamed) ? path.slice(unnamed.length) : `/${path}`

const hash = (parts: readonly (string | Buffer)[]) => {
  const sum = createHash('sha256')
  for (const part of parts) sum.update(part)
  return sum.digest('hex').slice(0, 8)
}

/**
 * Packs the app for offline use. A thousand small files would take a minute, so those whose names begin alike come in
 * one pack; large and binary files stay alone. Only the folder differs between versions, so that a file stays the same
 * as long as its own code does.
 */
export function pack(dist: string) {
  const files = readdirSync(dist, { recursive: true, withFileTypes: true })
    .filter((file) => file.isFile() && !/^(sw\.js|.*\.webmanifest|licenses\.md)$/.test(file.name))
    .map((file) => join(file.parentPath, file.name).slice(dist.length + 1))
    .sort()
    .map((path) => ({ name: nameOf(path.replaceAll(sep, '/')), bytes: readFileSync(join(dist, path)) }))
  const folder = `assets/${hash(files.map(({ bytes }) => bytes))}/`
  renameSync(join(dist, unnamed), join(dist, folder))
  const index = files.find(({ name }) => name === '/')!
  index.bytes = Buffer.from(index.bytes.toString().replaceAll(unnamed, folder))
  writeFileSync(join(dist, 'index.html'), index.bytes)

  const isSmall = ({ name, bytes }: (typeof files)[number]) => /\.(js|css|svg)$/.test(name) && bytes.length < 60_000
  const packs = groupBy(files, (file) => (isSmall(file) ? basename(file.name)[0]!.toLowerCase() : file.name)).map(
    (some) => {
      const name = hash(some.flatMap(({ name, bytes }) => [name, bytes]))
      const texts = Object.fromEntries(some.map(({ name, bytes }) => [name, bytes.toString()]))
      if (some.length > 1) writeFileSync(join(dist, folder, `${name}.json`), JSON.stringify(texts))
      return [name, some.map(({ name }) => name)]
    },
  )
  const list = `const folder = '/${folder}'\nconst packs = ${JSON.stringify(Object.fromEntries(packs))}\n`
  writeFileSync(join(dist, 'sw.js'), list + readFileSync(join(dist, 'sw.js'), 'utf8'))
}
