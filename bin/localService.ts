import { join } from 'node:path'
import { getRequestListener } from '@hono/node-server'
import dayjs from 'dayjs'
import { createServerModuleRunner, type Plugin } from 'vite'
import type { Service } from '../service/kernel/app'

/** The most copies of the data that are kept at the same time. */
const most = 30

/**
 * Makes the dev server answer as the local service, always with its current code; the data outlive a change. Requests
 * with a header `x-data` get records of their own under that name.
 */
export function localService(): Plugin {
  return {
    name: 'local-service',
    apply: 'serve',
    configureServer({ watcher, environments, middlewares, config }) {
      const load = async () => {
        const runner = createServerModuleRunner(environments.ssr!, { hmr: false })
        const { createService }: typeof import('../service/kernel/app') = await runner.import('/service/kernel/app.ts')
        const sample: typeof import('../service/kernel/sample') = await runner.import('/service/kernel/sample.ts')
        const image = await sample.sampleImage(dayjs().format('YYYY-MM-DD'))
        return {
          open: (db = image) => createService({ db, files: join(config.cacheDir, 'files') }),
          uses: (file: string) => Boolean(runner.evaluatedModules.getModulesByFile(file)?.size),
        }
      }
      type Code = Awaited<ReturnType<typeof load>>
      let newest: Promise<Code> | undefined
      let working: Code | undefined
      /** why the current code doesn't load; until it does, the last working version answers */
      let fault = ''
      watcher.on('all', async (event, file) => {
        const own = file.includes('/service/') && (fault || event !== 'change')
        if (own || working?.uses(file)) newest = undefined
      })
      async function code() {
        newest ??= load().then(
          (code) => {
            fault = ''
            return code
          },
          (error) => {
            fault = `The local service does not load: ${error.stack}`
            config.logger.error(fault)
            if (!working) throw error
            return working
          },
        )
        return (working = await newest)
      }

      const services = new Map<string, { made: Code; service: Promise<Service> }>()
      async function serviceFor(name: string) {
        const made = await code()
        const old = services.get(name)
        if (old?.made === made) return old.service
        // older code, such as that of another branch, refuses newer records
        const service = old ? old.service.then((one) => made.open(one.image())).catch(() => made.open()) : made.open()
        services.set(name, { made, service })
        const [first] = services.keys()
        if (services.size > most) services.delete(first!)
        return service
      }

      middlewares.use(async (request, response, next) => {
        if (!/^\/(trial\/)?(testapi|files)\//.test(request.url!)) return next()
        try {
          const service = await serviceFor(String(request.headers['x-data'] ?? ''))
          if (fault) response.setHeader('x-fault', encodeURIComponent(fault.slice(0, 1000)))
          await getRequestListener(service.fetch)(request, response)
        } catch (error) {
          next(error)
        }
      })
    },
  }
}
