/** The service of the trial, with the sample's records in memory. It ends before it needs too much of that. */
import { mkdirSync, rmSync, writeFileSync } from 'node:fs'
import { setPriority } from 'node:os'
import { serve } from '@hono/node-server'
import dayjs from 'dayjs'
import { createService, type Service } from './kernel/app'
import { serverTimeouts } from './kernel/limits'
import { sampleImage } from './kernel/sample'
import { joinTeam } from './model/membership'
import { changeSamplePasswords, makePassword } from './samplePeople'

const MiB = 1024 * 1024

/** Lets visitors of the trial begin in a company at work, since their own team has no rooms yet. */
function showCompany({ root, sample }: Service) {
  const team = sample('team.main')
  root.store.transaction(() => {
    for (const user of root.by('User', 'trial', true)) {
      const own = root.of(sample('team.second')).by('EnterpriseEmp', 'fkUserId', user.id)[0]!
      const { roleIds, adminFlag, homeFunctionIds } = own
      joinTeam(root, user, team, { roleIds, adminFlag, homeFunctionIds })
      root.put('User', user.id, { fkEnterpriseId: team })
    }
  })
}

process.on('disconnect', () => process.exit())
try {
  writeFileSync('/proc/self/oom_score_adj', '1000') // out of memory, Linux ends the trial, not the company's service
} catch {} // other systems don't have this

const [folder = ''] = process.argv.slice(2)
rmSync(folder, { recursive: true, force: true })
mkdirSync(folder, { recursive: true })
const db = await sampleImage(dayjs().format('YYYY-MM-DD'))
const service = await createService({ db, files: folder, room: 200 * MiB })
changeSamplePasswords(service.root, makePassword(), makePassword) // the trial has no other logins
showCompany(service)
serve({ fetch: service.app.fetch, port: 0, hostname: '127.0.0.1', serverOptions: serverTimeouts }, ({ port }) => {
  setPriority(10) // from now on other processes have priority
  process.send!(port)
  setInterval(() => {
    if (process.memoryUsage.rss() > 700 * MiB) process.exit(1)
    process.send!(port)
  }, 1000)
})
