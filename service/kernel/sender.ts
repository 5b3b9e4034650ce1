import type { HttpBindings } from '@hono/node-server'
import type { Context } from 'hono'

export const requestSender = (c: Context) =>
  senderAddress((c.env as Partial<HttpBindings> | undefined)?.incoming?.socket, c.req.header('x-forwarded-for'))

/** The sender's IP address. A reverse proxy on this machine gives it as the last one of its header. */
export function senderAddress(socket?: { remoteAddress?: string }, named?: string): string {
  const own = socket?.remoteAddress ?? ''
  const near = /^(::1|(::ffff:)?127\..*)$/.test(own)
  return connectionAddress((near && named?.split(',').at(-1)?.trim()) || own)
}

/** Reduces an IPv6 address to its first half, which all addresses of one connection share. Removes a port. */
function connectionAddress(address: string): string {
  const [old] = /\d+(\.\d+){3}/.exec(address) ?? []
  if (old) return old
  const [begin = [], end = []] = address
    .replace(/^\[|\].*$/g, '')
    .split('::')
    .map((part) => part.split(':').filter(Boolean))
  const zeros = Array<string>(Math.max(0, 8 - begin.length - end.length)).fill('0')
  return [...begin, ...zeros, ...end].slice(0, 4).join(':')
}
