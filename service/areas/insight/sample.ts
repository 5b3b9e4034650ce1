/*
 * Fills the sample data with follow-ups and visits, and completes clients of whom little is known.
 * Records are mostly made by the service's own calls, after `sample.at` and `sample.as` have set
 * the day and the member, so that they pass the usual checks and get a fitting creator. Texts,
 * rooms and times are picked by running numbers and remainders, not by chance. The order of calls
 * therefore matters: an extra follow-up shifts the picks of those after it.
 */
import dayjs from 'dayjs'
import { leaseApi } from '../../../src/api/leaseApi'
import { mobileApi } from '../../../src/api/mobileApi'
import { contractStates } from '../../../src/records/contract'
import { followStyles, type RentFollow } from '../../../src/records/follow'
import { visitStates } from '../../../src/records/visit'
import { isGiven } from '../../kernel/kind'
import type { Sample } from '../../kernel/sample'
import { signIn } from '../../kernel/session'
import type { Doc } from '../../kernel/store'
import { shortName } from '../../model/rooms'

/**
 * Follow-ups refer to rooms, tenants, leases and bills, which must exist before `fill` runs.
 */
export const after = ['contracts', 'funds', 'office', 'repairs']

const { viewing, online, offline, dunning, oneBill } = followStyles

const viewingTexts = [
  '看了几套，喜欢朝南的一套，担心临街噪音，约周末带家人再看',
  '现场量了工位，二十人够用，希望免租期延长半个月',
  '对采光满意，价格还想再谈，明天给答复',
  '对比了同层两间，倾向小面积的，押金能否分两次付',
]
const talkTexts = [
  '发送了户型图和报价，客户在和合伙人商量',
  '询问续租意向，对方希望租金不变，已转达主管',
  '约好周五上午带齐证件签约',
  '客户反映停车位不够，答应与物业协调后回复',
]
const ownerTexts = ['沟通明年续约条件，业主希望上调百分之三', '告知房屋维修进度和费用，业主同意从租金中抵扣']
const dunningTexts = [
  '电话提醒，承诺三天内转账',
  '财务出差，下周一处理',
  '上门沟通，已付一部分，余款月底前结清',
  '微信未回复，改天再联系',
]

/** Two years of follow-ups by several members, with clients, owners and tenants who owe rent. */
export function fill(sample: Sample) {
  const { root, today, world } = sample
  // Members whose user can't be found are dropped, since they couldn't sign in.
  const staff = world.all('EnterpriseEmp').flatMap(({ fkUserId }) => root.get('User', fkUserId) ?? [])
  const tokens = staff.slice(0, 6).map((user) => signIn(root, user))
  const rooms = world.by('RentHousing', 'type', 2)
  const owned = world.by('RentHousing', 'type', 1)
  let count = 0

  function follow(day: dayjs.Dayjs, form: Partial<RentFollow>, houses: Doc[], person: { id: string; name: string }) {
    const date = day.format('YYYY-MM-DD')
    // Callers may pass days that are still to come. These are skipped before the count moves on,
    // so they don't shift later picks.
    if (date > today) return
    count++
    // Day and member have to be set before the call that creates the record.
    sample.at(date)
    sample.as(tokens[unevenIndexes[count % unevenIndexes.length]! % tokens.length]!)
    // Past days get hours from 9 to 17 and minutes from 10 to 59. The tenth follow-up has hour 9 +
    // 1 and minute 10 + 20, thus 10:30. Hour 8 needs its leading zero so that times sort as text.
    const hour = date === today ? 8 : 9 + (count % 9)
    // The form is spread last, so it can replace these defaults, as owners do with their type of
    // person.
    return sample.call<Doc>(leaseApi.addFollow, {
      content: '',
      picPaths: '',
      videoPaths: '',
      objPersonType: 6,
      objPersonId: person.id,
      objPersonName: person.name,
      housingIdList: houses.map((room) => ({ housingId: room.id, housingName: shortName(world, room) })),
      followTime: `${date} ${String(hour).padStart(2, '0')}:${10 + ((count * 7) % 50)}:00`,
      ...form,
    })
  }
  // Runs before `follow` raises the count, so text and member are picked by neighbouring indexes:
  // the first follow-up has text 0 and, given at least two members, member 1.
  const some = (words: string[]) => words[unevenIndexes[count % unevenIndexes.length]! % words.length]

  for (const [index, { id, name, createTime }] of world.all('RentTenant').entries()) {
    const tenant = { id, name }
    const known = dayjs(createTime.slice(0, 10))
    // Steps through the rooms and starts again at the end: of 40 rooms, the tenant with index 3
    // gets 39, 4 and 9.
    const houses = [0, 1, 2].map((step) => rooms[(index * 13 + step * 5) % rooms.length]!)
    const pictures = { picPaths: index % 3 ? '' : 'upload/room/living.svg,upload/room/office.svg' }
    const video = { videoPaths: index % 9 ? '' : 'upload/room/tour.webm' }
    // Tenants see three, two or one of the rooms on their first day, as the index leaves 0, 1 or
    // 2. The first of these also have pictures.
    follow(
      known,
      { followStyle: viewing, content: some(viewingTexts), ...pictures, ...video },
      houses.slice(index % 3),
      tenant,
    )
    // Those who saw fewer than three rooms come back a day later to see the last one again.
    if (index % 3)
      follow(known.add(1, 'day'), { followStyle: viewing, content: some(viewingTexts) }, houses.slice(2), tenant)
    if (index % 2)
      follow(known.add(1, 'day'), { followStyle: online, content: some(talkTexts) }, houses.slice(2), tenant)
    // The tenant with index 5 is met 75, 475 and 875 days after the first contact, as far as those
    // days have passed.
    for (let day = known.add(70 + index, 'day'); day.isBefore(today); day = day.add(400, 'day'))
      follow(day, { followStyle: offline, content: some(talkTexts) }, houses.slice(2), tenant)
  }

  // The first owner is contacted 5, 105 and 205 days ago, the next one 9, 109 and 209. Owners
  // whose first number reaches 300 get no follow-up.
  for (const [index, { id, name }] of world.all('RentOwner').entries())
    for (let days = 5 + index * 4; days < 300; days += 100) {
      const form = { followStyle: index % 2 ? online : offline, objPersonType: 5, content: some(ownerTexts) }
      follow(dayjs(today).subtract(days, 'day'), form, [owned[index % owned.length]!], { id, name })
    }

  for (const [index, lease] of world.by('RentAgreement', 'status', contractStates.locked).entries()) {
    const tenant = { id: lease.fkTenantId!, name: lease.fkTenantName! }
    const house = world.need('RentHousing', lease.housingFormList[0]!.fkHousingId)
    const due = world
      .by('RentAgreementBill', 'contractId', lease.id)
      .filter(({ payDateCreate }) => payDateCreate < today)
    // Takes the last due bill for an even index and the one before it for an odd one, or the only
    // one if there are no more.
    const [bill] = due.slice(-1 - (index % 2))
    // Every third lease goes without a reminder, as do those with nothing due.
    if (!bill || index % 3 === 2) continue
    const bills = { fkAgreementBillId: bill.id, fkAgreementBillName: `${bill.billName}（${bill.payDateCreate}）` }
    // Every twelfth lease, from the first, is reminded of a single bill, with the bill's fields on
    // the record itself; the others get a list. So both forms that `dunnedBillState` reads occur.
    const about = index % 12 ? { followStyle: dunning, billList: [bills] } : { followStyle: oneBill, ...bills }
    // For a bill due yesterday this day is tomorrow, and `follow` skips it.
    follow(dayjs(bill.payDateCreate).add(2, 'day'), { ...about, content: some(dunningTexts) }, [house], tenant)
  }
  // The main tenant has two follow-ups today, whatever the picks above gave.
  for (const form of [
    { followStyle: viewing, content: viewingTexts[0] },
    { followStyle: online, content: talkTexts[0] },
  ])
    follow(
      dayjs(today),
      form,
      [rooms[3]!],
      world.need('RentTenant', sample.id('tenant.main')) as Doc & { name: string },
    )

  fillVisits(sample, today, tokens)
  describeClients(sample)
  // The visits have moved the clock and changed the member, so both are set again for whatever
  // runs next.
  sample.at(today)
  sample.as(signIn(root, staff[0]!))
}

/** Completes clients who were entered by a reservation, with name and phone number only. */
function describeClients({ world }: Sample) {
  const words = (typeId: number) => world.by('RentDict', 'typeId', typeId)
  const [sources, sectors, sizes] = [3, 5, 6].map(words)
  const keepers = world.all('EnterpriseEmp')
  // A missing source marks a client as incomplete; those who have one are left alone.
  const unknown = world.all('RentTenant').filter(({ source }) => !isGiven(source))
  for (const [index, { id }] of unknown.entries()) {
    // Wraps around the list, so it needs at least one entry: with five sources and step 3, the
    // client with index 2 gets the one at 6 % 5 = 1.
    const pick = (from: Doc[] | undefined, step = 1) => from![(index * step) % from!.length]!.id
    // The first four members take turns, so there have to be that many once four clients are
    // incomplete.
    const { id: fkEnterpriseEmpId, name: fkEnterpriseEmpName } = keepers[index % 4]!
    const kind = { source: pick(sources, 3), sector: pick(sectors), sizeType: pick(sizes) }
    world.put('RentTenant', id, { ...kind, fkEnterpriseEmpId, fkEnterpriseEmpName, memo: '希望月底前入住' })
  }
}

/** The indexes by which members and texts are picked, some more often than others. */
const unevenIndexes = [0, 1, 3, 2, 3, 4, 3, 5, 1, 2, 3]

const topics = [
  '介绍下半年空置房源，对方愿意优先推荐客户',
  '年度合作回访，对结算周期没有异议',
  '沟通消防检查时间，需要提前一周通知租客',
  '了解周边新开楼盘租金水平，整理后发给招商部',
  '请教电路改造报价，含材料每平方约八十元',
]

/** Visits of the last weeks: most are valid, some aren't any more, one is archived. */
function fillVisits(sample: Sample, today: string, tokens: string[]) {
  const contacts = sample.world.all('Contact')
  // The visits lie three days apart, from 38 days ago down to 8.
  for (let index = 0; index < 11; index++) {
    const day = dayjs(today)
      .subtract(38 - index * 3, 'day')
      .format('YYYY-MM-DD')
    const { id, name, tel, objectType } = contacts[index % contacts.length]!
    sample.at(day)
    sample.as(tokens[index % tokens.length]!)
    // Visits 0, 4 and 8 have no duration; visit 1 lasts 20 minutes. The hours run from 10 to 17.
    const visit = sample.call<Doc>(mobileApi.addVisit, {
      objectType,
      fkContactId: id,
      fkContactName: name,
      fkContactTel: tel,
      ...(index % 4 && { useMinute: String(15 + index * 5) }),
      content: topics[index % topics.length],
      picPaths: index % 3 ? '' : 'upload/room/office.svg',
      visitTime: `${day} 1${index % 8}:30:00`,
    })
    // Visits 0, 4 and 8 are archived and 1, 5 and 9 become invalid. For the others the lookup
    // gives undefined, and they keep the state in which they were added.
    const status = [visitStates.archived, visitStates.invalid][index % 4]
    if (isGiven(status)) sample.call(mobileApi.setVisitStatus, { id: visit.id, status })
  }
}
