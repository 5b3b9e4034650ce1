/*
 * Supplies the built-in tree of income and cost subjects, and the icons for subjects.
 * `deliverSubjects` walks the entries in array order, each subject before its lower ones, and
 * counts up a weight: 租赁收入 gets 1, 租金收入 2, 违约金收入 5, its two items 6 and 7, 代收费用 8. Moving an entry
 * thus changes the weights after it. Lower levels take only `type` from the first one, while
 * `modulesOf` climbs up to find their `moduleList`. The third element of a subject is spread last,
 * which brings a fixed id into the store.
 */
import { staffGroups, standardItems } from '../../../src/records/wage'
import { icon } from '../../kernel/icons'
import type { BuiltInSubject } from './subjects'

/** The codes of the modules. Each form offers only the subjects of its own. */
const [general, leaseEnd, contractEnd, decoration, other] = [1, 3, 4, 5, 6]

/**
 * One array of leaves that all staff groups share, so a new standard item turns up under each of
 * them. They land on the third level, below 人工成本 and the group. Giving them lower subjects would
 * lose those in `subjectTree`, which stops at three levels.
 */
const wageItems: BuiltInSubject[] = Object.values(standardItems())
  .flat()
  .map(({ fkFeeItemName }) => [fkFeeItemName])

/** Some have fixed ids, since the service itself books deposits, loans and wages under them. */
export const builtInSubjects: { type: 1 | 2; logo: string; moduleList: number[]; subject: BuiltInSubject }[] = [
  {
    type: 1,
    logo: icon('Key', 'blue'),
    moduleList: [general, leaseEnd, contractEnd, other],
    subject: [
      '租赁收入',
      [
        ['租金收入'],
        ['押金收入', [], { id: '1405441409755574600' }],
        ['物业费收入'],
        ['违约金收入', [['提前退租违约金'], ['逾期违约金']]],
      ],
    ],
  },
  {
    type: 1,
    logo: icon('Lightning', 'orange'),
    moduleList: [general, leaseEnd, other],
    subject: ['代收费用', [['水费'], ['电费'], ['燃气费'], ['垃圾清运费']]],
  },
  {
    type: 1,
    logo: icon('Income', 'green'),
    moduleList: [general, other],
    subject: ['其他收入', [['停车费'], ['广告位出租'], ['会议室出租'], ['投资分红'], ['利息收入']]],
  },
  {
    type: 1,
    logo: icon('Bank', 'violet'),
    moduleList: [general],
    subject: [
      '借款收入',
      [
        ['借入本金', [], { id: '1405441409755576001' }],
        ['收回借款', [], { id: '1405441409755576002' }],
      ],
    ],
  },
  {
    type: 2,
    logo: icon('HomeTwo', 'violet'),
    moduleList: [general, leaseEnd, contractEnd, other],
    subject: [
      '房源成本',
      [['业主租金'], ['押金支出', [], { id: '1405441409755575301' }], ['物业费支出'], ['退还租金'], ['业主违约金']],
    ],
  },
  {
    type: 2,
    logo: icon('FormatBrush', 'orange'),
    moduleList: [general, decoration],
    subject: [
      '装修维修',
      [
        ['拆除清运'],
        ['水电改造', [['强电'], ['弱电'], ['给排水']]],
        ['墙面地面', [['乳胶漆'], ['地毯'], ['隔断']]],
        ['家具家电'],
        ['日常维修'],
      ],
    ],
  },
  {
    type: 2,
    logo: icon('Peoples', 'blue'),
    moduleList: [general, other],
    subject: [
      '人工成本',
      [
        ...staffGroups.map(({ subject, subjectId }): BuiltInSubject => [subject, wageItems, { id: subjectId }]),
        ['社保公积金'],
        ['员工福利'],
      ],
    ],
  },
  {
    type: 2,
    logo: icon('Calculator', 'green'),
    moduleList: [general, other],
    subject: [
      '经营费用',
      [
        ['办公用品'],
        ['差旅交通'],
        ['员工报销', [], { id: '1405441409755576005' }],
        ['渠道佣金'],
        ['税费', [['增值税及附加'], ['企业所得税']]],
        ['银行手续费'],
        ['利息支出'],
        ['股东分红'],
      ],
    ],
  },
  {
    type: 2,
    logo: icon('Bank', 'red'),
    moduleList: [general],
    subject: [
      '借款支出',
      [
        ['归还借款', [], { id: '1405441409755576003' }],
        ['借出本金', [], { id: '1405441409755576004' }],
      ],
    ],
  },
]

/**
 * `getLogo` returns this list as it stands, in this order. It is separate from the logos above, so
 * a change here leaves the delivered subjects as they are.
 */
export const subjectIcons = [
  icon('HomeTwo', 'blue'),
  icon('Key', 'green'),
  icon('Lightning', 'orange'),
  icon('Water', 'blue'),
  icon('Income', 'green'),
  icon('Expenses', 'red'),
  icon('FormatBrush', 'orange'),
  icon('Tool', 'violet'),
  icon('Peoples', 'blue'),
  icon('Calculator', 'green'),
  icon('Car', 'violet'),
  icon('Bank', 'red'),
  icon('Shop', 'orange'),
  icon('Gift', 'red'),
  icon('Phone', 'blue'),
  icon('BookOpen', 'violet'),
]
