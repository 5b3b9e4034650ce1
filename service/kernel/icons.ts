/*
 * Draws menu icons as SVG text on the server. `icon` builds a path of colour and name, and
 * `drawIcon` takes such a path apart again when it is requested, so the two must agree on its
 * form. The icon component is set up without being mounted, and `svgText` turns its tree of
 * virtual nodes into markup.
 */
import { createRequire } from 'node:module'
import { createSSRApp, type Component, type SetupContext, type VNode } from 'vue'

/** colours of line and background */
const colors = {
  blue: ['#0ba1f6', '#e7f5fe'],
  green: ['#00a870', '#e3f6ef'],
  orange: ['#ed7b2f', '#fdf1e8'],
  red: ['#e34d59', '#fdecee'],
  violet: ['#7b61ff', '#f0edff'],
} as const

type IconName = Exclude<keyof typeof import('@icon-park/vue-next'), 'default' | `${string}Icon${string}`>

/** The path of a menu icon: `icon('HomeTwo', 'blue')`. The file is drawn when it is requested. */
export const icon = (name: IconName, color: keyof typeof colors) => `icon/${color}/${name}.svg`

const require = createRequire(import.meta.url)
const app = createSSRApp({})

export function drawIcon(path: string): string | undefined {
  const [, color, name] = /^icon\/(\w+)\/(\w+)\.svg$/.exec(path) ?? []
  // `hasOwn` keeps inherited names such as `constructor` from passing as colours.
  if (!name || !Object.hasOwn(colors, color!)) return
  const [line, tile] = colors[color as keyof typeof colors]
  try {
    // The pattern above admits neither dots nor slashes in the name, so the module path stays
    // inside the icons folder.
    const { setup } = require(`@icon-park/vue-next/lib/icons/${name}`).default as Component & { setup: Setup }
    const render = app.runWithContext(() => setup({ size: 48, fill: line, strokeWidth: 3 }, {} as SetupContext))
    const [drawing] = render().children as VNode[]
    return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 88 88"><rect width="88" height="88" rx="24" fill="${tile}"/><g transform="translate(20 20)">${svgText(drawing!)}</g></svg>`
  } catch {
    return // there is no such icon
  }
}
type Setup = (props: object, context: SetupContext) => () => VNode

function svgText({ type, props, children }: VNode): string {
  const attributes = Object.entries(props ?? {}).map(([name, value]) => ` ${name}="${value}"`)
  const inside = Array.isArray(children) ? (children as VNode[]).map(svgText) : []
  return `<${String(type)}${attributes.join('')}>${inside.join('')}</${String(type)}>`
}
