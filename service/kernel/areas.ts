import { existsSync, readdirSync } from 'node:fs'
import { join } from 'node:path'
import { pathToFileURL } from 'node:url'
import type { EnterpriseFunction } from '../../src/records/account'
import type { Sample } from './sample'
import type { Records, World } from './world'

/** A function of the menu. Roles have functions, and their pages are the entries to the app. */
export interface MenuRow<Id extends string = string> extends EnterpriseFunction {
  id: Id
}

export interface Area {
  name: string
  menu: MenuRow[]
  /** runs at each start of the service */
  start?: (root: Records) => void
  /** runs once a day for each team */
  daily?: (w: World) => void
  fill?: (sample: Sample) => void
  /** areas whose sample data this one builds on */
  after: string[]
}

export const areas: Area[] = []

let loaded: Promise<void> | undefined

/** Loads all areas, which are the folders below `areas`. */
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
