/*
 * Fills the sample with leases by first planning them in memory and then replaying signings and
 * endings in the order of their dates. Each planned lease gets its id only when its signing runs,
 * and renewals and endings read that id later. The marks set on the way are shared state: the
 * steps after the replay look leases up by them, so their order matters. One pool of vacant rooms
 * serves planned leases, the room change and the drafts.
 */
import { leaseApi } from '../../../src/api/leaseApi'
import { depositSubjects } from '../../../src/records/contract'
import { addDays, termEnd } from '../../../src/records/term'
import { sum } from '../../../src/utils/money'
import type { Sample } from '../../kernel/sample'
import type { Doc } from '../../kernel/store'
import { decideDocument } from '../../model/approvals'
import { agreeWithTenant, residentFault } from '../../model/rooms'
import { settle } from '../../model/settlements'
import { partiesAndRooms, signContract } from './sampleContract'
import { payDue } from './sampleMoney'

const firmType = 2

/** Terms as the form sends them: what was typed is text. */
function leaseTerms(sample: Sample, tenant: Doc, rooms: Doc[], begDate: string, years = 1) {
  const firm = tenant.properties === firmType
  // A room without a reference price counts 90 per unit of size, so one of size 50 adds 4500 to
  // the rent, and 9000 to the deposit.
  const rent = sum(rooms.map(({ refPrice, houseSize }) => refPrice || 90 * houseSize))
  return {
    ...partiesAndRooms(sample, 'lease', tenant, rooms),
    fkTenantId: tenant.id,
    begDate,
    endDate: termEnd(begDate, years),
    signDate: addDays(begDate, -2),
    periodVal: firm ? 6 : 3,
    periodUnit: '1',
    unitName: '月',
    priceIssue: String(rent),
    deposit: String(2 * rent),
    freeMonthNum: firm ? '15' : '0',
    increaseStartYearNum: '2',
    increaseIntervalYearNum: '1',
    increaseConfigType: '1',
    increaseConfigPercentage: '5',
    configDelayDay: '7',
    delayAmount: '0',
    payConfigType: '1',
    payConfigValDayType: '1',
    payConfigValDay: '5',
    commAmount: 0,
    otherAmount: '0',
    propertyPrice: firm ? '3.5' : '0',
    garbagePrice: firm ? '60' : '0',
    memo: firm ? '开具增值税专用发票' : '',
  }
}
/**
 * A planned lease. `id` stays empty until the diary signs it, and `renews` points to the lease
 * before it, whose id is read only at signing.
 */
interface Lease {
  id: string
  form: ReturnType<typeof leaseTerms>
  renews?: Lease
  /** whether a renewal follows */
  renewed?: boolean
}

/** Leases in every state, over two years. Most tenants renew theirs. */
export function fillLeases(sample: Sample) {
  const { today, world } = sample
  // the upper floors stay vacant
  const rooms = world
    .by('RentHousing', 'type', 2)
    .filter((room) => !room.agreementStatus && Number.parseInt(room.houseNo) < 900)
  // Removes the rooms it returns from the shared pool, so no room is handed out twice. All come
  // from one company and have one purpose, which may mean fewer than `count`. If no room of the
  // wanted kind is left, the first one in the pool decides; the pool must not be empty.
  function takeRooms(count: number, firm: boolean): Doc[] {
    const first = rooms.find(({ purpose }) => (purpose === '1') === firm) ?? rooms[0]!
    const alike = (room: Doc) => room.purpose === first.purpose && room.fkCompanyId === first.fkCompanyId
    const taken = rooms.filter(alike).slice(0, count)
    for (const room of taken) rooms.splice(rooms.indexOf(room), 1)
    return taken
  }

  const leases: Lease[] = []
  const tenants = world.all('RentTenant')
  for (const [index, tenant] of tenants.entries()) {
    const firm = tenant.properties === firmType
    const known = tenant.createTime.slice(0, 10)
    // Firms get two separate chains of leases, beginning 4 and 11 days after they became known.
    for (const begDate of firm ? [addDays(known, 4), addDays(known, 11)] : [addDays(known, 4)]) {
      let form = leaseTerms(
        sample,
        tenant,
        takeRooms(firm ? 1 + (index % 4) : 1, firm),
        begDate,
        firm ? 1 + (index % 3) : 1,
      )
      let renews: Lease | undefined
      // Plans terms one after another in the same rooms until a signing would fall on today or
      // later; that last form is dropped. Every lease in the list therefore has a signing date in
      // the past, and gets an id below.
      while (form.signDate < today) {
        const lease: Lease = { id: '', form, renews }
        leases.push(lease)
        // Tenants 1, 6, 11 and so on stay for one term only, which supplies ended leases without a
        // renewal.
        if (index % 5 === 1) break
        if (renews) renews.renewed = true
        renews = lease
        form = { ...form, ...renewedTerms(form) }
      }
    }
  }
  // Began 350 days ago for one year, so it runs out in about two weeks. Its form object is kept to
  // recognise the lease later.
  const leaving = leaseTerms(sample, tenants[3]!, takeRooms(1, true), addDays(today, -350))
  leases.push({ id: '', form: leaving })
  // Two dated steps for each lease. They are closures because the ids they use don't exist yet: a
  // lease is signed well before it ends, and before its own renewal is signed.
  const diary = leases.flatMap((lease): [string, () => void][] => {
    const { form, renews } = lease
    const signing = () => void (lease.id = signContract(sample, 'lease', { ...form, reletAgreementId: renews?.id }))
    return [
      [form.signDate, signing],
      [form.endDate, () => endLease(sample, lease.id, form.endDate)],
    ]
  })
  diary.sort(([a], [b]) => (a < b ? -1 : 1))
  // Steps dated today or later don't happen, so leases that still run are signed but not ended.
  for (const [date, happen] of diary) if (date < today) happen()

  // Marks the first lease that fits. The sample must contain one, or reading its id throws.
  const mark = (name: string, fits: (lease: Lease) => boolean) => sample.mark(`lease.${name}`, leases.find(fits)!.id)
  const running = ({ form }: Lease) => form.endDate >= today && form.begDate <= today
  mark('main', (lease) => running(lease) && lease.form.fkTenantId === sample.id('tenant.main'))
  mark('firm', (lease) => running(lease) && lease.form.fkTenantId === sample.id('tenant.firm'))
  mark('renewed', (lease) => running(lease) && Boolean(lease.renews))
  mark('ending', ({ form }) => form === leaving)
  mark('ended', (lease) => lease.form.endDate < today && !lease.renewed)

  changeRooms(
    sample,
    leases.findLast((lease) => running(lease) && !lease.renews)!,
    takeRooms(2, true),
  )
  sample.at(today)
  // Has to come before the lines below, as it sets the mark `lease.overdue`. The mark `lease.left`
  // comes from `changeRooms`.
  payDue(sample, 'lease')
  settleFormerLease(sample, sample.id('lease.left'))
  world.put('RentAgreement', sample.id('lease.overdue'), { delayAmount: '20' })
  addDrafts(sample, takeRooms)
  changeRoomStates(sample)
}

/**
 * The next term begins the day after the old one ends and is signed 19 days before that end. The
 * rent rises by 5 percent, from 4500 to 4725; what isn't returned here, such as the deposit, is
 * carried over by the caller.
 */
const renewedTerms = (form: Lease['form']) => {
  const begDate = addDays(form.endDate, 1)
  const priceIssue = String(Math.round(Number(form.priceIssue) * 1.05))
  return { begDate, endDate: termEnd(begDate, 1), signDate: addDays(begDate, -20), priceIssue, freeMonthNum: '0' }
}

function endLease(sample: Sample, reqId: string, abortDate: string) {
  sample.at(abortDate)
  sample.call(leaseApi.updateRentAgreementStatus, { reqId, abortDate })
}

/** The tenant moves: the old lease ends and another one takes its place. */
function changeRooms(sample: Sample, { id, form }: Lease, rooms: Doc[]) {
  // The later of the two dates, as ISO dates sort as text. A lease begun 350 days ago is left 9
  // days ago, one begun 5 days ago is left 2 days ago.
  const begDate = [addDays(sample.today, -9), addDays(form.begDate, 3)].sort()[1]!
  endLease(sample, id, begDate)
  const next = leaseTerms(sample, sample.world.need('RentTenant', form.fkTenantId), rooms, begDate)
  sample.mark('lease.left', id)
  sample.mark('lease.replacing', signContract(sample, 'lease', { ...next, signDate: begDate, replaceAgreementId: id }))
}

/** Settles the former lease, so that its deposit can pay bills of the new one. */
function settleFormerLease({ world, today }: Sample, id: string) {
  const { deposit } = world.need('RentAgreement', id)
  // The whole deposit goes back to the tenant as the only item of the settlement.
  const outFeeItemList = [{ id: depositSubjects.paid, name: '押金', amount: deposit }]
  const bill = settle(world, 'lease', id, { abortDate: today, outFeeItemList, memo: '换房结算' })
  decideDocument(world, 'RentAgreementBill', bill.id, { agree: true })
}

/** Recent drafts, with the rare payment cycles. */
function addDrafts(sample: Sample, takeRooms: (count: number, firm: boolean) => Doc[]) {
  const { today, world } = sample
  const tenants = world.all('RentTenant')
  // Each entry overrides some of the usual terms. The last one is rented by the day, from 5 to 24
  // days ahead, which makes 20 days.
  const cycles = [
    { periodVal: 3 },
    { periodVal: 0, periodUnit: '0', unitName: '', priceIssue: '36000' },
    { periodVal: '2' },
    {
      periodVal: '-1',
      periodUnit: '2',
      unitName: '日',
      priceIssue: '260',
      endDate: addDays(today, 24),
      deposit: '1000',
    },
  ]
  for (const [index, cycle] of cycles.entries()) {
    // Takes every third tenant from the end of the list. The first draft asks for six rooms, the
    // others for one.
    const form = leaseTerms(sample, tenants.at(-1 - 3 * index)!, takeRooms(index ? 1 : 6, true), addDays(today, 5))
    const id = signContract(sample, 'lease', { ...form, ...cycle, signDate: addDays(today, -index) }, false)
    if (!index) sample.mark('lease.draft', id)
  }
  // The stored lease serves as the form of its own renewal; only dates and the reference to the
  // old lease are replaced.
  const old = world.need('RentAgreement', sample.id('lease.ending')) as Doc & Lease['form']
  const begDate = addDays(old.endDate, 1)
  const renewal = { ...old, begDate, endDate: termEnd(begDate, 1), signDate: today, reletAgreementId: old.id }
  sample.mark('lease.renewal', signContract(sample, 'lease', renewal, false))
}

/** Some rooms that tenants want to sublet, and some whose leases won't be renewed. */
function changeRoomStates(sample: Sample) {
  const { today, world } = sample
  sample.at(today)
  const rented = world
    .by('RentHousing', 'type', 2)
    .filter(({ id, agreementStatus }) => agreementStatus === 1 && !residentFault(world, id))
  sample.mark('room.let', rented[0]!.id)
  // The first two of these five rooms are sublet, the other three not renewed, and the last room
  // of each group gets the mark. `rented[0]` is left as it is, so `room.let` stays an ordinary let
  // room.
  for (const [index, { id }] of rented.slice(1, 6).entries()) {
    const [name, status, reason] =
      index < 2 ? (['sublet', 3, '转租申请通过'] as const) : (['notRenewing', 4, '不续租申请通过'] as const)
    agreeWithTenant(world, id, status, reason)
    if (index === 1 || index === 4) sample.mark(`room.${name}`, id)
  }
}
