/*
 * Builds a database of sample records by sending requests to a temporary service, as the pages
 * would. `sampleImage` is the way in: it has the areas put in order, lets each fill the service
 * through one shared `Sample`, and returns the finished database as bytes. The clock and the
 * current token are state that carries over from one call to the next, so set the day and the
 * login before the calls that depend on them.
 */
import { tmpdir } from 'node:os'
import type { Endpoint } from '../../src/api/endpoints'
import { createService, type Service } from './app'
import { areas, type Area } from './areas'
import { endpointAddress } from './serve'

export const sampleLogins = {
  admin: { phone: '13800138000', name: '林晓', says: '管理员' },
  member: { phone: '13800138001', name: '周敏', says: '普通员工' },
  operator: { phone: '13800138002', name: '欧阳若兰', says: '平台运营' },
} as const
export const samplePassword = 'marbeck123'

/** Creates sample data through the pages' endpoints, with the clock set back, so that all rules are kept. */
export class Sample {
  private token = ''
  constructor(private service: Service) {}

  get root() {
    return this.service.root
  }
  get today() {
    return this.service.root.today
  }
  /** Sets the day. */
  at(day: string) {
    this.service.clock.set(day)
  }
  /**
   * Holds for `call` and `world` until the next `as`, even into the following area.
   */
  as(token: string) {
    this.token = token
  }
  call<D = any>(endpoint: Pick<Endpoint, 'method' | 'path'>, body: object = {}): D {
    const answer = this.service.answer(endpointAddress(endpoint), body, this.token) as {
      code: number
      msg: string
      data: D
    }
    // A refusal arrives as an ordinary answer with another code, so without this check the sample
    // would silently lack records.
    if (answer.code !== 200) throw new Error(`sample: ${endpoint.path}: ${answer.msg} ${JSON.stringify(body)}`)
    return answer.data
  }
  get world() {
    return this.service.world(this.token)!
  }
  /** Names a record, for other areas and tests to find it. */
  mark(name: string, id: string) {
    this.root.add('SampleKey', { name, value: id })
    return id
  }
  id(name: string): string {
    return this.service.sample(name) ?? fail(`no sample record is called ${name}`)
  }
}
const fail = (text: string): never => {
  throw new Error(text)
}

/**
 * Starts again from the front after each pick: with b after a, the list b, a, c becomes a, b, c. A
 * circle or an unknown name in `after` leaves nothing to pick and fails.
 */
function sortAreas(waiting: Area[]): Area[] {
  const done: Area[] = []
  while (done.length < waiting.length) {
    const next = waiting.find(
      (area) => !done.includes(area) && area.after.every((name) => done.some((a) => a.name === name)),
    )
    if (!next) fail('the areas of the sample data wait for each other')
    done.push(next!)
  }
  return done
}

/**
 * Holds promises, not buffers, so that callers who ask while an image is being made share that
 * work.
 */
const images = new Map<string, Promise<Buffer>>()

/** A database with sample data, made once for each day. */
export function sampleImage(today: string): Promise<Buffer> {
  const image = images.get(today) ?? makeImage(today)
  images.set(today, image)
  return image
}

async function makeImage(today: string) {
  const service = await createService({ files: tmpdir(), today })
  const sample = new Sample(service)
  for (const area of sortAreas(areas)) {
    // The area before may have left the clock on an earlier day.
    service.clock.set(today)
    area.fill?.(sample)
  }
  const image = service.image()
  service.close()
  return image
}
