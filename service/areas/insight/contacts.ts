import { mobileApi } from '../../../src/api/mobileApi'
import { add, edit, isFound, kind, page, remove, select, show } from '../../kernel/kind'
import { serveTo } from '../../kernel/serve'
import type { World } from '../../kernel/world'
import { keepsClients, may, seesDeals } from '../../model/people'

/** People and parties with whom staff keep in touch. */
const name = 'Contact'
kind(name, {
  search: ['name'],
  filters: ['objectType'],
  check: (contact) => !contact.name && '请输入名称',
})

/** The contacts with this name and number, or parts of them. */
const found = ({ tel, ...query }: Record<string, any>, w: World) =>
  page(
    select(name, query, w).filter((contact) => isFound([contact.tel], tel)),
    query,
    (contact) => show(name, contact, w),
  )

serveTo((w) => seesDeals(w) || may(w, '收支登记'), mobileApi, {
  listContact: found,
  listContactEmp: found,
})
serveTo(keepsClients, mobileApi, {
  addEmpContact: add(name),
  updateContact: edit(name),
  deleteContact: remove(name),
})
