import { existsSync, readdirSync } from 'node:fs'
import { join } from 'node:path'
import { pathToFileURL } from 'node:url'
import type { EnterpriseFunction } from '../../src/records/account'
import type { Sample } from './sample'
import type { Records, World } from './world'

/** An entry of the menu: roles are given functions, and the functions' pages are how people get about. */
export interface MenuRow<Id extends string = string> extends EnterpriseFunction {
  id: Id
}

export interface Area {
  name: string
  menu: MenuRow[]
  /** what must be there whenever the service runs */
  start?: (root: Records) => void
  /** what a team's day begins with */
  daily?: (w: World) => void
  fill?: (sample: Sample) => void
  /** areas whose sample data this one builds on */
  after: string[]
}

export const areas: Area[] = []

let loaded: Promise<void> | undefined

/** An area is a folder: what lies in it is found, and nobody keeps a list. */
export const loadAreas = () => (loaded ??= load())

async function load() {
  const folder = join(import.meta.dirname, '..', 'areas')
  const part = async (name: string, file: string) => {
    const path = join(folder, name, file)
    return existsSync(path) ? ((await import(/* @vite-ignore */ pathToFileURL(path).href)) as Record<string, any>) : {}
  }
  for (const name of readdirSync(folder).sort()) {
    const { start, daily } = await part(name, 'index.ts')
    const { menu = [] } = await part(name, 'menu.ts')
    const { fill, after = [] } = await part(name, 'sample.ts')
    areas.push({ name, menu, start, daily, fill, after })
  }
}
