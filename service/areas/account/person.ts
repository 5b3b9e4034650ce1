/*
 * Shows a member's own record as two groups of labelled items, and saves one edited item at a
 * time. `infoGroups` builds both groups from row tables through `infoItem`; the first table
 * doubles as the list of codes that `modifyPersonInfo` accepts. Both calls refuse a user who has
 * no team.
 */
import { mobileApi } from '../../../src/api/mobileApi'
import { choices, type PersonInfoGroup, type PersonInfoItem } from '../../../src/records/person'
import { serve } from '../../kernel/serve'
import { wrongShape } from '../../kernel/values'
import { refuse, type World } from '../../kernel/world'
import { roleNames, teamOf } from '../../model/people'

type Row = [code: string, name: string, typeDesc: PersonInfoItem['typeDesc']]

/** The fields that members edit themselves, by their codes in the stored record. */
const memberFields: Row[] = [
  ['headPic', '头像', 'img'],
  ['name', '姓名', 'input'],
  ['tips', '个性签名', 'input'],
  ['sex', '性别', 'select'],
  ['birth', '出生日期', 'date'],
  ['nation', '民族', 'select'],
  ['documentType', '证件类型', 'select'],
  ['sysCode', '证件号码', 'input'],
  ['idnoPic', '证件照片', 'img'],
  ['politic', '政治面貌', 'select'],
  ['education', '学历', 'select'],
  ['marriage', '婚姻状况', 'select'],
  ['homeAddress', '家庭住址', 'input'],
]

/** The fields that administrators edit. */
const adminFields: Row[] = [
  ['mobile', '手机号码', 'input'],
  ['team', '所在团队', 'input'],
  ['roles', '角色', 'input'],
  ['joinDate', '入职日期', 'date'],
  ['userInfoPic', '劳动合同', 'img'],
]

function infoItem([code, name, typeDesc]: Row, flagEdit: boolean, member: Record<string, any>): PersonInfoItem {
  // `??` keeps a stored 0, such as that of `sex`, which `||` would turn into an empty text.
  const val = member[code] ?? ''
  // Compared as texts, so a stored 1 finds a choice whose value is '1'. Without a match, `valDesc`
  // is left out.
  const chosen = choices[code]?.find((choice) => String(choice.val) === String(val))
  // A picture is given as a list, 'a.png' as ['a.png'], except for `headPic`; an empty one stays
  // an empty text.
  return {
    code,
    name,
    typeDesc,
    val: typeDesc === 'img' && code !== 'headPic' && val ? [val] : val,
    ...(chosen && { valDesc: chosen.name }),
    flagEdit,
  }
}

function infoGroups(w: World): PersonInfoGroup[] {
  const member = w.member ?? refuse('请先加入团队')
  // `team` and `roles` are worked out here, and replace fields of the same name in the record.
  const known = { ...member, team: teamOf(w)?.fullName, roles: roleNames(w, member) }
  return [
    { itemName: '个人信息', dataList: memberFields.map((row) => infoItem(row, true, known)) },
    { itemName: '在职信息', dataList: adminFields.map((row) => infoItem(row, false, known)) },
  ]
}

serve(mobileApi, {
  infoPerson: (_, w) => infoGroups(w),
  modifyPersonInfo({ code, val }, w) {
    const member = w.member ?? refuse('请先加入团队')
    // `code` becomes the field name in the `put` below, so without this check a member could write
    // `roleIds`.
    if (!memberFields.some(([field]) => field === code)) refuse('该信息由管理员维护')
    if (val && typeof val === 'object') refuse(wrongShape)
    // Trimmed first, so that a name of blanks counts as empty.
    const text = typeof val === 'string' ? val.trim() : val
    if (code === 'name' && !text) refuse('姓名不能为空')
    // null or undefined is stored as an empty text, which clears the field; 0 is kept.
    w.put('EnterpriseEmp', member.id, { [code]: text ?? '' })
  },
})
