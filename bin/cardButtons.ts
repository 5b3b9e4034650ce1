import {
  createSimpleExpression,
  NodeTypes,
  processExpression,
  type DirectiveNode,
  type ElementNode,
  type NodeTransform,
  type TemplateChildNode,
} from '@vue/compiler-core'

/** elements that take taps by themselves */
const control = /^(a|button|input|label|select|summary|textarea)$/
/** components that are the button of a whole card */
const named = /Tick|TitleLink/

const within = (node: ElementNode): ElementNode[] =>
  (node.children as TemplateChildNode[]).flatMap((child) =>
    child.type === NodeTypes.ELEMENT ? [child, ...within(child)] : [],
  )
const isCard = ({ props }: ElementNode) =>
  props.some((one) => one.type === NodeTypes.ATTRIBUTE && one.name === 'class' && /\bcard\b/.test(one.value!.content))
const clickOf = ({ props }: ElementNode) =>
  props.find(
    (one) =>
      one.type === NodeTypes.DIRECTIVE &&
      one.arg?.loc.source === 'click' &&
      !one.modifiers.some(({ content }) => content === 'self'),
  ) as DirectiveNode | undefined
/** the condition of a handler such as `row.url && open(row.url)` */
const conditionOf = ({ exp }: DirectiveNode) => /^([^(]+)\s&&\s/.exec(exp?.loc.source ?? '')?.[1]
const hasRole = ({ props }: ElementNode) =>
  props.some((one) => (one.type === NodeTypes.DIRECTIVE ? one.arg?.loc.source : one.name) === 'role')

/**
 * Prepares cards that take taps, such as `<div class="card" @click="…"><h3>…</h3>…</div>`. `data-tap` makes them react
 * to a finger. For screen readers and keyboards the title becomes the button, since the card may hold others, or
 * without a title the card. If the card is a whole component, its users decide whether it takes taps. With a handler
 * such as `row.url && open(row.url)`, only the rows with a `url` do.
 */
export const cardButtons: NodeTransform = (node, context) => {
  if (node.type !== NodeTypes.ELEMENT || !/^[a-z]/.test(node.tag) || control.test(node.tag)) return
  const click = clickOf(node)
  if (!click && !(context.parent?.type === NodeTypes.ROOT && isCard(node))) return
  const when = click ? conditionOf(click) : '$attrs.onClick'
  const bind = ({ props }: ElementNode, name: string, value: string) =>
    props.push({
      type: NodeTypes.DIRECTIVE,
      name: 'bind',
      arg: createSimpleExpression(name, true),
      exp: processExpression(createSimpleExpression(when ? `${when} ? ${value} : undefined` : value), context),
      modifiers: [],
      loc: node.loc,
    })
  bind(node, 'data-tap', `''`)
  if (hasRole(node)) return
  const inside = within(node)
  if (inside.some(({ tag }) => named.test(tag))) return
  const title = inside.find(({ tag }) => /^h\d$/.test(tag))
  if (!title && (!click || inside.some(({ tag }) => control.test(tag) || tag === 'slot'))) return
  bind(title ?? node, 'role', `'button'`)
  bind(title ?? node, 'tabindex', `'0'`)
}
