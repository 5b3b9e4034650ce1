import { createSocket } from 'node:dgram'
import { once } from 'node:events'
import { networkInterfaces } from 'node:os'

/** The address by which this machine reaches others, as opposed to those of Docker or a VPN. */
async function ownAddress() {
  const socket = createSocket('udp4')
  try {
    socket.connect(9, '203.0.113.1') // chooses the way there, and sends nothing
    await once(socket, 'connect')
    return socket.address().address
  } catch {
    const all = Object.values(networkInterfaces()).flatMap((some = []) => some)
    return all.find(({ family, internal }) => family === 'IPv4' && !internal)?.address
  } finally {
    socket.close()
  }
}

/** The address of the service for phones in the same network; empty if `HOST` doesn't let them in. */
export async function addressForPhones(url: string) {
  if (!['0.0.0.0', '::'].includes(process.env.HOST!)) return /\/(localhost|127\.|\[::1\])/.test(url) ? '' : url
  const own = await ownAddress()
  return own ? url.replace('localhost', own) : ''
}
