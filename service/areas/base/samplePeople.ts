/*
 * Adds contacts, owners and tenants through the lease API. What varies between them is computed
 * from their position in the lists, not by chance, so the same input gives the same people. One
 * phone counter runs through all three loops, so a person inserted early shifts the numbers of
 * those after. Contacts and owners keep the date that the caller set, while each tenant sets its
 * own.
 */
import dayjs from 'dayjs'
import { leaseApi } from '../../../src/api/leaseApi'
import type { Sample } from '../../kernel/sample'

/**
 * `group` has to be one of the words that `fill` has added, or the contact is saved without one.
 */
const contacts: [name: string, type: number, group: string, memo: string, key?: string][] = [
  ['郭立诚', 1, '长期合作', '发起股东', 'person.holder'],
  ['何丽娟', 1, '长期合作', '', 'person.partner'],
  ['安居易房产经纪（云栖路店）', 2, '长期合作', '佣金为半个月租金'],
  ['东城物业-值班经理', 2, '', '24小时'],
  ['沪东办公家具厂', 3, '长期合作', '账期30天'],
  ['明亮灯饰&电工材料', 3, '临时合作', ''],
  ['张师傅（水电）', 4, '长期合作', '持电工证', 'person.worker'],
  ['刘师傅（木工）', 4, '长期合作', ''],
  ['马师傅（油漆）', 4, '临时合作', '按平方计价'],
  ['工商银行客户经理 汤颖', 9, '', ''],
  ['云栖街道办事处', 8, '政府与公共事业', ''],
  ['供电所抄表员', 8, '政府与公共事业', '每月 5 日抄表'],
]

const owners = '顾明远 沈玉兰 徐国梁 朱慧敏 高志强 罗秀英 梁家栋 宋雅琴 郑海波 谢婉婷'.split(' ')
const ownerFirms = ['上海滨江置业发展有限公司', '梧桐里资产管理合伙企业（有限合伙）', '星汇实业一期管委会']

const tenants = [
  ...'许诺 曹雨桐 彭子豪 苏婉 蒋文博 叶知秋 田甜 潘越 杜若 戴思远 夏沫 钟灵 汪洋 任远 姜一宁'.split(' '),
  ...'范晓东 方圆 石磊 姚遥 谭松 廖静怡 邹凯 熊伟 金敏子 陆川平 孔维嘉 白露 崔浩 古丽扎尔·阿卜杜热依木'.split(' '),
]
const tenantFirms = [
  '上海青禾软件有限公司',
  '一杯山野（上海）餐饮管理有限公司',
  '远帆国际货运代理有限公司',
  '小鹿会写字书法工作室',
  '数峰数据科技（上海）股份有限公司浦东新区云栖路第二分公司',
  'C&D 设计工作室',
  '百分百教育咨询有限公司',
  '上海朗月律师事务所',
  '禾木摄影器材租赁部',
]

/** Owners, tenants and the contacts outside the team, who came one after the other over two years. */
export function fillPeople(sample: Sample, [founded, today]: [string, string], word: Record<string, string>) {
  const { world } = sample
  const days = dayjs(today).diff(founded, 'day')
  // There must be at least one employee, or `keeper` has nothing to take an id from.
  const keepers = world.all('EnterpriseEmp')
  let phone = 13600136000
  const tel = () => String((phone += 37))
  // The slice drops the leading 1 but keeps the zeros: index 10 gives 107310 and so 07310. Tenants
  // pass `index + 20`, which keeps them clear of the owners' 0 to 12.
  const paper = (firm: boolean, index: number) =>
    firm
      ? {
          properties: 2,
          idname: '统一社会信用代码',
          idno: `9131011${index % 10}MA1K${String(100000 + 731 * index).slice(1)}X2`,
        }
      : {
          properties: 1,
          idname: '居民身份证',
          idno: `3101151985${String(10 + (index % 3))}${10 + (index % 18)}00${10 + index}`,
        }
  const keeper = (index: number) => {
    const { id, name } = keepers[index % keepers.length]!
    return { fkEnterpriseEmpId: id, fkEnterpriseEmpName: name }
  }

  for (const [name, type, group, memo, key] of contacts) {
    const fkDictId = word[group] ?? ''
    const person = sample.call(leaseApi.addCompanyer, { type, name, memo, fkDictId, mobile: type === 9 ? '' : tel() })
    if (key) sample.mark(key, person.id)
  }

  for (const [index, name] of [...owners, ...ownerFirms].entries()) {
    const bank = { accountName: name, bankName: '建设银行', bankNo: `62170012100${10200345 + 911 * index}` }
    const address = index % 4 ? `上海市浦东新区锦绣路${100 + 8 * index}弄${1 + index}号` : ''
    const firm = index >= owners.length
    const owner = { name, tel: tel(), address, ...paper(firm, index), ...keeper(index), ...bank }
    const { id } = sample.call(leaseApi.addOwner, owner)
    if (index < 5) sample.mark(['owner.main', 'owner.second', 'owner.third', 'owner.fourth', 'owner.fifth'][index]!, id)
  }

  const [sources, sectors, sizes] = [
    ['老客户介绍', '门店到访', '网络平台', '中介渠道'],
    ['个人居住', '信息技术', '贸易零售', '专业服务', '餐饮'],
    ['50㎡以下', '50-100㎡', '100-200㎡', '200㎡以上'],
  ]
  // Persons have to come before firms, since `index >= tenants.length` tells them apart.
  const all = [...tenants, ...tenantFirms]
  for (const [index, name] of all.entries()) {
    // Spreads the 38 tenants evenly: over 760 days, index 19 arrives after 380 and the last, index
    // 37, after 740, so none arrives today.
    sample.at(
      dayjs(founded)
        .add(Math.floor((days * index) / all.length), 'day')
        .format('YYYY-MM-DD'),
    )
    const firm = index >= tenants.length
    // Goes round the list and returns the id of the word: index 5 takes source 5 % 4 = 1, 门店到访.
    // Persons pass 0 for the sector and so share 个人居住.
    const pick = (words: string[], from = index) => word[words[from % words.length]!]
    const tenant = sample.call(leaseApi.addRenter, {
      name,
      tel: tel(),
      ...paper(firm, index + 20),
      ...keeper(index),
      address: index % 5 ? `上海市徐汇区梧桐路${20 + 6 * index}号` : '',
      memo: firm ? '需要独立会议室，工位不少于二十个' : '近地铁，采光好，可尽快入住',
      source: pick(sources!),
      sector: pick(sectors!, firm ? 1 + index : 0),
      sizeType: pick(sizes!),
    })
    if (name === '许诺') sample.mark('tenant.main', tenant.id)
    if (name === tenantFirms[0]) sample.mark('tenant.firm', tenant.id)
  }
}
