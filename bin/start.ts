/** `npm start`: the built app and its local service on one port. Records are kept in `var/`. */
import { join } from 'node:path'
import { sampleLogins, samplePassword } from '../service/kernel/sample'
import { startServer } from '../service/main'
import { buildIfOld, root } from './build'

process.env.TZ ??= 'Asia/Shanghai' // a day begins where the rooms are, not where the server stands
const dist = await buildIfOld()
const { url } = await startServer({
  port: Number(process.env.PORT || 3110),
  data: join(root, 'var'),
  dist,
})
console.log(`\n  ${url}\n`)
for (const { phone, says } of Object.values(sampleLogins)) console.log(`  ${phone}  ${samplePassword}  ${says}`)
console.log()
