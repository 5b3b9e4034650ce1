import { mobileApi } from '../../../src/api/mobileApi'
import { add, edit, kind, list, remove } from '../../kernel/kind'
import { serve } from '../../kernel/serve'

/** People and parties with whom staff keep in touch. */
const name = 'Contact'
kind(name, {
  search: ['name'],
  filters: ['objectType', 'tel'],
  check: (contact) => !contact.name && '请输入名称',
})

serve(mobileApi, {
  listContact: list(name),
  listContactEmp: list(name),
  addEmpContact: add(name),
  updateContact: edit(name),
  deleteContact: remove(name),
})
