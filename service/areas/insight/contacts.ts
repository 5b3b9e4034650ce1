import { mobileApi } from '../../../src/api/mobileApi'
import { add, edit, isFound, declareKind, page, remove, select, show } from '../../kernel/kind'
import { serveTo } from '../../kernel/serve'
import type { World } from '../../kernel/world'
import { followsClients, may, seesDeals } from '../../model/people'

/** People and parties with whom staff keep in touch. */
const contactKind = 'Contact'
declareKind(contactKind, {
  search: ['name'],
  filters: ['objectType'],
  check: (contact) => !contact.name && '请输入名称',
})

/** The contacts with this name and number, or parts of them. */
const listContacts = ({ tel, ...query }: Record<string, any>, w: World) =>
  page(
    select(contactKind, query, w).filter((contact) => isFound([contact.tel], tel)),
    query,
    (contact) => show(contactKind, contact, w),
  )

serveTo((w) => seesDeals(w) || may(w, '收支登记'), mobileApi, {
  listContact: listContacts,
  listContactEmp: listContacts,
})
serveTo(followsClients, mobileApi, {
  addEmpContact: add(contactKind),
  updateContact: edit(contactKind),
  deleteContact: remove(contactKind),
})
