/*
 * Fills a sample world with firms, accounts, dictionary words, projects, people, subjects, notices
 * and stock. Most records go through the API handlers that pages use, while opening balances,
 * stock lines, the order and expense items are written straight to the world. The order of steps
 * matters: words come first because people and notices refer to their ids, and `sample.id` can
 * only find keys that were marked before. `sample.at` sets the date for the calls that follow it,
 * until it is called again.
 */
import dayjs from 'dayjs'
import { appApi } from '../../../src/api/appApi'
import { leaseApi } from '../../../src/api/leaseApi'
import { mobileApi } from '../../../src/api/mobileApi'
import type { Sample } from '../../kernel/sample'
import { fillPeople } from './samplePeople'

export const after = ['account']

/**
 * Everything but `key` and `accounts` is sent to `addFiliale`, and a `key` is needed only where
 * other code looks the record up.
 */
const firms = [
  {
    key: 'company.main',
    type: 1,
    name: '上海恒居房屋租赁有限公司',
    simpleName: '恒居租赁',
    contact: '林晓',
    tel: '02158780016',
    bankName: '工商银行',
    bankNo: '1001244309006600216',
    idno: '91310115MA1H7X0016',
    address: '上海市浦东新区云栖路88号3幢12楼',
    defaultTag: 1,
    accounts: [
      { key: 'account.main', name: '恒居租赁基本户', accountBank: '工商银行', opening: 860000 },
      { name: '恒居租赁收租户', accountBank: '建设银行', opening: 215600.5 },
      { name: '恒居租赁备用金', accountBank: '', opening: 8000 },
    ],
  },
  {
    key: 'company.second',
    type: 1,
    name: '恒居商务空间运营（上海）有限公司',
    simpleName: '恒居商务',
    contact: '赵启航',
    tel: '02164370028',
    bankName: '招商银行',
    bankNo: '121907388110402',
    idno: '91310104MA1FR40028',
    address: '上海市徐汇区梧桐路200弄6号',
    accounts: [
      { key: 'account.second', name: '恒居商务一般户', accountBank: '招商银行', opening: 932000 },
      { name: '恒居商务押金专户', accountBank: '农业银行', opening: 96000 },
    ],
  },
  { key: 'company.closed', type: 1, name: '上海恒居短租管理有限公司', simpleName: '恒居短租', status: 0, accounts: [] },
  {
    key: 'company.property',
    type: 2,
    name: '上海东城物业服务有限公司',
    simpleName: '东城物业',
    contact: '邵建平',
    bankName: '建设银行',
    bankNo: '31050161364100000216',
    accounts: [],
  },
  {
    type: 2,
    name: '锦绣&滨江社区物业管理中心',
    simpleName: '锦滨物业',
    contact: '',
    accounts: [],
    bankName: '交通银行',
    bankNo: '310066661018800012345',
  },
]

/**
 * By `typeId`. The ids are later looked up by the word alone, so no word may stand under two
 * types: the later one would replace the earlier.
 */
const words: Record<number, [field: string, words: string[]]> = {
  3: ['source', ['老客户介绍', '门店到访', '网络平台', '中介渠道', '电话咨询']],
  5: ['sector', ['信息技术', '贸易零售', '教育培训', '餐饮', '专业服务', '个人居住']],
  6: ['sizeType', ['50㎡以下', '50-100㎡', '100-200㎡', '200㎡以上']],
  7: ['notice', ['公司通知', '制度更新', '活动安排']],
  8: ['rentPeople', ['长期合作', '临时合作', '政府与公共事业']],
}

/**
 * The rows needn't be sorted by age. The pinned one is 210 days old, so `listNotice` puts it first
 * but `listShowNotice` fourth, after those of 3, 9 and 64 days.
 */
const notices: [title: string, content: string, type: string, daysAgo: number, top?: 1][] = [
  ['物业费付款', '物业费请在每月 28 日前完成汇总与付款', '公司通知', 210, 1],
  ['房源照片规范', '出租房源须上传不少于五张实景照片，首图为客厅或办公区全景。', '制度更新', 320],
  ['冬季用电安全检查', '各楼盘管家请于本周五前完成公共区域用电检查，并在报修登记中留档。', '公司通知', 64],
  ['年终聚餐报名', '地点：东城国际广场四楼宴会厅。可携带一位家属，请向行政人事部报名。', '活动安排', 9],
  [
    '关于调整水电费、物业费代收流程的通知',
    '自下月起水电费按表计收取，物业费优惠 5%，明细请在账单备注中写明。',
    '制度更新',
    3,
  ],
]

/** The records on which all others depend: companies, accounts, the team's own words, and people outside the team. */
export function fill(sample: Sample) {
  const { today, world } = sample
  const year = Number(today.slice(0, 4))
  // If today is in 2026, this is 2024-03-01. It lies at least 22 months back, even on 1 January,
  // which leaves a span over which the tenants can be spread.
  const founded = `${year - 2}-03-01`
  const ago = (days: number) => sample.at(dayjs(today).subtract(days, 'day').format('YYYY-MM-DD'))
  const mark = (key: string | undefined, { id }: { id: string }) => void (key && sample.mark(key, id))

  sample.at(founded)
  const word: Record<string, string> = {}
  for (const [typeId, [myFieldName, names]] of Object.entries(words)) {
    for (const dictName of names.toReversed()) {
      word[dictName] = sample.call(mobileApi.addRentDict, { typeId: Number(typeId), myFieldName, dictName }).id
    }
  }

  // Added from last to first, so that the main company becomes the newest record.
  for (const { key, accounts, ...firm } of firms.toReversed()) {
    // The defaults stand before `...firm`, so the closed company keeps its status 0 and the main
    // one its `defaultTag` 1.
    const company = { status: 1, defaultTag: 0, bootDate: founded, accountName: firm.name, ...firm }
    const { id } = sample.call(leaseApi.addFiliale, company)
    mark(key, { id })
    for (const { key, opening, ...account } of accounts.toReversed()) {
      const added = sample.call(leaseApi.addFundAccount, { type: 1, fkCompanyId: id, ...account })
      // `opening` was taken out of the body above and is set on the stored account instead.
      world.put('RentAccount', added.id, { opening })
      mark(key, added)
    }
  }
  const [first, second] = [sample.id('company.main'), sample.id('company.second')]

  for (const [fkCompanyId, name] of [
    [first, '东城国际广场整层改造'],
    [first, '云栖创意园一期'],
    [first, '滨江公寓品质提升（含公共区域照明、门禁与电梯厅软装）'],
    [second, '星汇商业中心招商'],
    [second, '2号楼 100% 节能改造'],
  ] as const) {
    const project = sample.call(leaseApi.addProject, { fkCompanyId, name, memo: '' })
    if (name.startsWith('东城')) sample.mark('project.main', project.id)
  }

  // Moves the date on to that of the last tenant, which then also holds for the shareholders,
  // subjects and stock below. It also marks the two persons read next.
  fillPeople(sample, [founded, today], word)
  const holders = [sample.id('person.holder'), sample.id('person.partner')].map((peopleId, index) => ({
    peopleId,
    ratio: ['65', '35'][index],
    companyId: first,
    accountMemo: '招商银行',
  }))
  sample.call(appApi.addHolder, holders)

  const subject = sample.call<{ id: string; name: string }[]>(appApi.getRentFeeItemInfo, { type: 2 })
  // The built-in subjects must have been delivered by now, or there is no parent to find. The new
  // ones need level 2 and type 2, as the check of `RentFeeItem` wants them one level below the
  // parent and of its type.
  const costs = subject.find(({ name }) => name === '经营费用')!
  for (const name of ['快递费', '招聘费']) {
    sample.call(appApi.addRentFeeItem, { type: 2, level: '2', parentId: costs.id, parentName: costs.name, name })
  }

  fillStock(sample)

  for (const [title, content, type, days, top] of notices) {
    ago(days)
    const notice = { title, content, top, type: word[type], expireDate: `${year + 1}-06-30` }
    sample.call(leaseApi.addNotice, notice)
  }
}

/** Stock is stored directly, since no page moves goods. */
function fillStock(sample: Sample) {
  const { world } = sample
  const products = [
    ['智能门锁', '把'],
    ['网线（六类 305米/箱）', '箱'],
    ['LED 平板灯 600*600', '盏'],
    ['水性乳胶漆', '桶'],
  ].map(([name, unit]) => sample.call(mobileApi.addProductRecord, { name, unit }))
  const stocks = [
    ['东城工具间', '3号楼地下一层'],
    ['云栖总仓', ''],
  ].map(([name, memo]) => sample.call(mobileApi.addStock, { name, memo }))
  for (const [at, stock] of stocks.entries()) {
    // The first store holds all four products, the second leaves out the first one. `index` starts
    // at 0 again for each store.
    for (const [index, product] of products.slice(at).entries()) {
      // More comes in than goes out: 40 - 12 leaves 28 at index 0, and 70 - 30 leaves 40 at index
      // 3.
      const [receiveNums, deliverNums] = [40 + 10 * index, 12 + 6 * index]
      world.add('StockProduct', {
        fkStockId: stock.id,
        fkProductId: product.id,
        receiveNums,
        deliverNums,
        enableNums: receiveNums - deliverNums,
        receiveAmounts: receiveNums * 85,
        deliverAmounts: deliverNums * 85,
      })
    }
  }
  const lines = products.map(({ id, name, unit }) => ({ id, name, unit }))
  sample.mark('order', world.add('Order', { code: 'DD-20260318-001', status: 1, lines }).id)
  for (const [name, memo] of [
    ['市内交通费', '带看、验房时产生的打车与公交费用'],
    ['业务招待费', '须注明客户名称'],
    ['办公用品', ''],
  ]) {
    world.add('ExpenseItem', { name, memo, status: 1 })
  }
}
