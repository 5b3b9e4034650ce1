import type { HttpBindings } from '@hono/node-server'
import type { Context } from 'hono'

export const sender = (c: Context) =>
  senderOf((c.env as Partial<HttpBindings> | undefined)?.incoming?.socket, c.req.header('x-forwarded-for'))

/** Who asks; a server in front of this one names them last. */
export function senderOf(socket?: { remoteAddress?: string }, named?: string): string {
  const own = socket?.remoteAddress ?? ''
  const near = /^(::1|(::ffff:)?127\..*)$/.test(own)
  return line((near && named?.split(',').at(-1)?.trim()) || own)
}

/** Whose line it is: of IPv6, one line has all addresses that begin alike. Some servers name a port too. */
function line(address: string): string {
  const [old] = /\d+(\.\d+){3}/.exec(address) ?? []
  if (old) return old
  const [begin = [], end = []] = address
    .replace(/^\[|\].*$/g, '')
    .split('::')
    .map((part) => part.split(':').filter(Boolean))
  const zeros = Array<string>(Math.max(0, 8 - begin.length - end.length)).fill('0')
  return [...begin, ...zeros, ...end].slice(0, 4).join(':')
}
