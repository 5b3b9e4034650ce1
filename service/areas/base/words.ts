import { mobileApi } from '../../../src/api/mobileApi'
import type { RentDictType } from '../../../src/records/dict'
import { add, edit, declareKind, list, remove, select } from '../../kernel/kind'
import { serve, serveTo } from '../../kernel/serve'
import { keepsWords } from '../../model/people'

/** The lists of words that each team can define, with the fields that use them. */
const dictionaries = [
  { typeId: 3, typeName: '客户来源', myFieldName: 'source' },
  { typeId: 5, typeName: '客户行业', myFieldName: 'sector' },
  { typeId: 6, typeName: '需求面积', myFieldName: 'sizeType' },
  { typeId: 7, typeName: '通知类型', myFieldName: 'notice' },
  { typeId: 8, typeName: '联系人分组', myFieldName: 'rentPeople' },
]

declareKind('RentDict', {
  search: ['dictName'],
  filters: ['typeId'],
  check: ({ dictName }) => !dictName && '请输入名称',
  usedBy: { RentPeople: 'fkDictId', RentNotice: 'type', RentTenant: ['source', 'sector', 'sizeType'] },
})

serve(mobileApi, {
  getRentDictType: (_, w): RentDictType[] =>
    dictionaries.map((one) => ({ ...one, list: select('RentDict', { typeId: one.typeId }, w) as object[] })),
  getListRentDict: list('RentDict'),
})
/** Forms that offer these words add new ones, too, so their users may do this. */
serveTo(keepsWords, mobileApi, {
  addRentDict: add('RentDict'),
  updateRentDict: edit('RentDict'),
  delRentDict: remove('RentDict'),
})
