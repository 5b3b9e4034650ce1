/*
 * Fills the team's presentation as of nine months ago and sets up an approval process twice, first
 * then and again two months ago. setUp sends the process id with a full list of levels, so the
 * later call changes the same process. The user must be a signed-in member and staff.finance
 * already marked, as both become approvers.
 */
import dayjs from 'dayjs'
import { appApi } from '../../../src/api/appApi'
import { enterpriseApi } from '../../../src/api/enterpriseApi'
import type { RentProcess } from '../../../src/records/process'
import type { ShowcaseEntry } from '../../../src/records/showcase'
import type { Sample } from '../../kernel/sample'

const room = (name: string) => `upload/room/${name}.svg`

const culture: ShowcaseEntry[] = [
  { cultureName: '使命', remark: '让每一间空着的房子都有人安心地住、踏实地办公。', weight: 10 },
  { cultureName: '服务承诺', remark: '报修两小时内响应，退租七个工作日内结清押金。', weight: 8 },
  { cultureName: '团队口号', weight: 1 },
]
const pictures: ShowcaseEntry[] = [
  { picName: '东城国际广场大堂', picPath: room('living'), weight: 5 },
  { picName: '样板间', picPath: room('bedroom'), weight: 3 },
]
/**
 * productImg is one string with the paths joined by commas.
 */
const products: ShowcaseEntry[] = [
  {
    fkProductName: '白领公寓',
    remark: '精装修，家具家电齐全，押一付一，可短租。',
    productImg: [room('living'), room('office')].join(),
    weight: 9,
  },
  { fkProductName: '小面积办公室（可注册公司、含物业费与网络，最少三个月起租）', weight: 2 },
]

/** The team's presentation, and a process that was changed once. */
export function fillTeam(sample: Sample, today: string) {
  const monthsAgo = (months: number) => sample.at(dayjs(today).subtract(months, 'month').format('YYYY-MM-DD'))
  monthsAgo(9)
  const common = { status: 1 }
  for (const entry of culture) sample.call(enterpriseApi.addCulture, { ...common, ...entry })
  for (const entry of pictures) sample.call(enterpriseApi.addPicture, { ...common, ...entry })
  for (const entry of products) sample.call(enterpriseApi.addProduct, { ...common, ...entry })

  const [admin, finance] = [sample.world.member!.id, sample.id('staff.finance')]
  // The process has to exist already; without it the first setUp fails on process.id.
  const process = sample.call<RentProcess[]>(appApi.rentProcessListFor).find(({ name }) => name === '开票申请')!
  // totalLevel follows from the list: 2 in the first call and 1 in the second.
  const setUp = (levels: object[]) =>
    sample.call(appApi.addRentProcessObj, {
      rentProcess: { fkProcessId: process.id, status: 1, totalLevel: levels.length },
      rentProcessObjList: levels,
    })
  setUp([
    { levelName: '财务审核', objId: finance, objccId: [] },
    { levelName: '负责人审核', objId: admin, objccId: [] },
  ])
  monthsAgo(2)
  // Finance no longer has a level of its own, but is in objccId of the one that is left.
  setUp([{ levelName: '负责人审核', objId: admin, objccId: [finance] }])
}
