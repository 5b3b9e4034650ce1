// @vitest-environment node
import { expect, test, vi } from 'vitest'
import type { Endpoint } from '../src/api/endpoints'
import { leaseApi } from '../src/api/leaseApi'
import { openService, type TestService } from '../tests/service'
import { endpointAddress, servedEndpoints } from './kernel/serve'
import { bills } from './model/bills'

/** The CPU time of `run` in milliseconds. */
function work(run: () => void) {
  // CPU time leaves out waiting and the load of other processes, so the limits below depend less
  // on how busy the machine is.
  const before = process.cpuUsage()
  run()
  const { user, system } = process.cpuUsage(before)
  // Node reports microseconds: 1,200,000 for user and 300,000 for system give 1,500 ms.
  return (user + system) / 1000
}

/**
 * The character takes three bytes in UTF-8, so a length of 19,000 makes 57,000 bytes.
 */
const long = (length: number) => '长'.repeat(length)
const many = <T>(length: number, make: (index: number) => T) => Array.from({ length }, (_, index) => make(index))

/**
 * `many` passes only the index, so `String` turns it into a house number: a length of 3 gives '0',
 * '1' and '2'.
 */
const numbers = (length: number) => [{ layerNo: '1', houseNoList: many(length, String) }]
const room = (w: TestService, more: object) => ({
  fkBuildingId: w.id('building.main'),
  fkCompanyId: w.id('company.main'),
  source: '1',
  houseSize: '1',
  ...more,
})

/**
 * Requests that once blocked the service or filled its memory, in two sizes. Their work may grow only with the size of
 * the request, or they are refused.
 */
const attacks: [name: string, sizes: number[], ask: (size: number, w: TestService) => [Endpoint<any>, object]][] = [
  [
    'a long name of a building',
    [199, 19_000],
    (size) => [leaseApi.addBuild, { name: long(size), simpleName: '长', address: '路' }],
  ],
  [
    'many rooms with a long number before each',
    [100, 5_000],
    (size, w) => [
      leaseApi.addRentHouse,
      room(w, { batchAddFlag: 1, noPrefix: long(190), layerFormList: numbers(size) }),
    ],
  ],
  [
    'many rooms with much in each',
    [50, 2_000],
    (size, w) => [
      leaseApi.addRentHouse,
      room(w, { batchAddFlag: 1, memo: long(15_000), layerFormList: numbers(size) }),
    ],
  ],
  [
    'an owner’s room that is named again and again',
    [100, 5_000],
    (size, w) => {
      // Created while the request is being built, so its cost is not measured. The size in the
      // number keeps the rooms of the two runs apart, as both use one service. With 9999 there is
      // space for all parts: 5,000 times 0.01 is just 50.
      const [owned] = w.ask(leaseApi.addHouse, room(w, { houseNo: `X${size}`, houseSize: '9999' }))
      const part = { ownerHousingId: owned.id, tenantSize: '0.01' }
      return [
        leaseApi.addRentHouse,
        room(w, { houseNo: `Y${size}`, source: '2', sizesFormList: many(size, () => part) }),
      ]
    },
  ],
  [
    'a lease that names many rooms, each often',
    [1, 3_000],
    (size, w) => {
      const [one] = w.ask(leaseApi.addRentHouse, room(w, { houseNo: `L${size}` }))
      const terms = {
        begDate: '2026-12-22',
        endDate: '2027-12-21',
        signDate: '2026-12-22',
        payConfigType: '1',
        periodVal: 1,
        periodUnit: '1',
        priceIssue: '1',
        deposit: '1',
        propertyPrice: '0',
        garbagePrice: '0',
        fkCompanyId: w.id('company.main'),
        fkTenantId: w.id('tenant.main'),
        payConfigValDay: '1',
        housingFormList: many(size, () => ({ fkHousingId: one.id, fkHousingSize: 1 })),
      }
      // The service plans the bills from the same terms, so they match the lease. This too happens
      // before the measuring starts.
      return [leaseApi.addRentAgreement, { ...terms, billFormList: w.ask(leaseApi.createAgreenPrevBill, terms) }]
    },
  ],
  [
    'a text without end',
    [10, 3_000_000],
    (size) => [
      leaseApi.addRenter,
      { name: '甲', tel: '13700000000', mobile: '13700000000', memo: '9'.repeat(size), birthDate: '2000-01-01' },
    ],
  ],
]

test.each(attacks)('%s does not delay other requests', async (_, sizes, ask) => {
  // Both sizes run on this one service, so the large request meets what the small one has stored.
  const w = await openService()
  for (const size of sizes) {
    const [endpoint, body] = ask(size, w)
    w.ask(leaseApi.listBuild) // loads the records first, which doesn't count
    let said = ''
    expect(work(() => (said = w.answer(endpoint, body).msg))).toBeLessThan(3500)
    // The small request must succeed, or the case would measure a mere refusal. The large one may
    // be accepted or refused, so its message isn't checked.
    if (size === sizes[0]) expect(said).toBe('操作成功')
    const lists = () => {
      w.ask(leaseApi.listBuild)
      w.ask(leaseApi.listOptionHouseList, { optionUseFlag: 1 })
      w.ask(leaseApi.listOptionHouseList, { optionUseFlag: 4 })
    }
    // If the large request was accepted, its records are now stored, and reading the lists must
    // stay quick with them.
    expect(work(lists)).toBeLessThan(1000)
  }
})

test('the bills of a contract share one list of its rooms, to save memory', async () => {
  const { w, id } = await openService()
  const own = bills(w).filter(({ masterId }) => masterId === id('lease.main'))
  // With a single bill the next check would hold trivially.
  expect(own.length).toBeGreaterThan(1)
  // A set compares objects by identity, so equal copies of the list would count as several.
  expect(new Set(own.map(({ rooms }) => rooms)).size).toBe(1)
})

test('a request that runs too long is stopped and stores nothing', async () => {
  const w = await openService()
  const endpoint = { method: 'POST', path: '/test/endless' } as const
  // Registers an endpoint for this test alone, in the map that the service looks up.
  servedEndpoints.set(endpointAddress(endpoint), {
    open: false,
    parts: [],
    handler: (_, world) => {
      // Adds a record first, so that there is something to undo, then reads without end. The
      // handler never returns by itself.
      for (world.add('Endless', {}); ;) world.all('Endless')
    },
  })
  try {
    expect(w.answer(endpoint as Endpoint<any>).msg).toBe('处理时间过长，请减少内容后重试')
    expect(w.w.all('Endless')).toEqual([])
  } finally {
    // The map belongs to the module and outlives this service, so the entry must go even if a
    // check fails.
    servedEndpoints.delete(endpointAddress(endpoint))
  }
})

test('requests to unknown addresses are logged once, in one short line', async () => {
  const w = await openService()
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {})
  // The line break would split a log entry in two, and the length would flood the log if the path
  // were written as it is.
  const path = `/\n${'a'.repeat(15_500)}`
  expect(work(() => many(300, () => w.answer({ method: 'POST', path } as Endpoint<any>)))).toBeLessThan(500)
  // Expects one call with one argument for all 300 requests. The dot matches no line break, so the
  // pattern demands a single line of 10 to 200 characters.
  expect(warn.mock.calls).toEqual([[expect.stringMatching(/^.{10,200}$/)]])
})
