import { leaseApi } from '../../../src/api/leaseApi'
import { edit, kind, list, page, select, show } from '../../kernel/kind'
import { serve, serveTo } from '../../kernel/serve'
import { once, type World } from '../../kernel/world'
import { addPayee } from '../../model/payee'
import { keepsBase, may } from '../../model/people'

/** Kinds of people outside the team, in the order in which they are listed. */
const types: Record<string, string> = {
  1: '股东',
  2: '渠道/物业',
  3: '供应商',
  4: '装修工人',
  9: '银行',
  8: '其他',
}

kind('RentPeople', {
  search: ['name', 'mobile'],
  filters: ['type'],
  check: ({ name }) => !name && '请填写人员名称',
  // shareholders have one
  closed: [
    ['accountMemo', 'accountName', 'account'],
    once((w) => may(w, '股东管理', '股东名单', '运营公司', '投资分红')),
  ],
  view: ({ fkDictId }, w) => ({ fkDictName: w.get('RentDict', fkDictId)?.dictName ?? '' }),
})

/** Replaces unknown types by 8 (其他). Forms that were opened for a counterpart send the code of that. */
const typed = (body: Record<string, any>) => ({ ...body, type: types[body.type] ? Number(body.type) : 8 })

/** The people and firms that bills can name, by `objPersonType`. */
const counterpartKinds: Record<string, string> = {
  5: 'RentOwner',
  6: 'RentTenant',
  7: 'EnterpriseEmp',
  10: 'RentPeople',
}

export function counterparts(w: World, { objPersonType, key, keyWord, status = 1 }: Record<string, any>) {
  const kind = counterpartKinds[objPersonType]
  if (!kind) return []
  return select(kind, { keyWord: key ?? keyWord, status }, w).map((doc) => {
    const { id, name, tel, mobile, fkDictName } = show(kind, doc, w)
    return {
      objPersonId: id,
      objPersonName: name,
      objPersonType: Number(objPersonType),
      objPersonPhone: tel ?? mobile ?? '',
      fkDictName: fkDictName ?? '',
    }
  })
}

serve(leaseApi, {
  listShowUnit: (query, w) => page(counterparts(w, query), query),
  listCompanyer: list('RentPeople'),
  /** `type` 0 means all. */
  listShowCompanyer: ({ type, ...query }, w) => list('RentPeople')({ ...query, type: Number(type) || '' }, w),
  getPageListRentPeopleByType: (query, w) =>
    Object.entries(types).flatMap(([type, typeName]) => {
      const people = select('RentPeople', { ...query, type }, w).map((person) => show('RentPeople', person, w))
      return people.length ? { type: Number(type), typeName, total: people.length, list: people } : []
    }),
  addCompanyer: (body, w) => addPayee('RentPeople')(typed(body), w),
})
serveTo((w) => keepsBase(w) || may(w, '外部联系人'), leaseApi, {
  updateCompanyer: edit('RentPeople'),
})
