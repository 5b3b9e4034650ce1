import { mobileApi } from '../../../src/api/mobileApi'
import { add, edit, kind, list, remove } from '../../kernel/kind'
import { serveTo } from '../../kernel/serve'
import { keepsClients, may, seesDeals } from '../../model/people'

/** People and parties with whom staff keep in touch. */
const name = 'Contact'
kind(name, {
  search: ['name'],
  filters: ['objectType', 'tel'],
  check: (contact) => !contact.name && '请输入名称',
})

serveTo((w) => seesDeals(w) || may(w, '收支登记'), mobileApi, {
  listContact: list(name),
  listContactEmp: list(name),
})
serveTo(keepsClients, mobileApi, {
  addEmpContact: add(name),
  updateContact: edit(name),
  deleteContact: remove(name),
})
