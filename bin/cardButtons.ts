import { NodeTypes, type ElementNode, type NodeTransform, type TemplateChildNode } from '@vue/compiler-core'

/** what takes a tap by itself */
const control = /^(a|button|input|label|select|summary|textarea)$/
/** whatever else stands for the whole card */
const named = /Tick|TitleLink/

const within = (node: ElementNode): ElementNode[] =>
  (node.children as TemplateChildNode[]).flatMap((child) =>
    child.type === NodeTypes.ELEMENT ? [child, ...within(child)] : [],
  )
const takesTaps = ({ props }: ElementNode) =>
  props.some(
    (one) =>
      one.type === NodeTypes.DIRECTIVE &&
      one.arg?.loc.source === 'click' &&
      !one.modifiers.some(({ content }) => content === 'self'),
  )
const hasRole = ({ props }: ElementNode) => props.some((one) => one.type === NodeTypes.ATTRIBUTE && one.name === 'role')

/**
 * A card that takes a tap: `<div class="card" @click="…"><h3>…</h3>…</div>`. For ears and for keys its title is the
 * button, since the card may hold others. What has no title is one itself.
 */
export const cardButtons: NodeTransform = (node) => {
  if (node.type !== NodeTypes.ELEMENT || !/^[a-z]/.test(node.tag) || control.test(node.tag)) return
  if (!takesTaps(node) || hasRole(node)) return
  const inside = within(node)
  if (inside.some(({ tag }) => named.test(tag))) return
  const title = inside.find(({ tag }) => /^h\d$/.test(tag))
  if (!title && inside.some(({ tag }) => control.test(tag) || tag === 'slot')) return
  for (const [name, content] of Object.entries({ role: 'button', tabindex: '0' }))
    (title ?? node).props.push({
      type: NodeTypes.ATTRIBUTE,
      name,
      nameLoc: node.loc,
      value: { type: NodeTypes.TEXT, content, loc: node.loc },
      loc: node.loc,
    })
}
