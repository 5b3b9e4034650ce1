/*
 * Serves the entries of a team's presentation: culture, pictures and products. One function
 * declares each kind and returns its four handlers; the kinds differ in their name, the required
 * field and the message if that is empty. Lists are served without a permission check here,
 * changes only to those who may do 团队信息维护.
 */
import { enterpriseApi } from '../../../src/api/enterpriseApi'
import { add, edit, declareKind, page, remove, select, show } from '../../kernel/kind'
import { serve, serveTo } from '../../kernel/serve'
import type { World } from '../../kernel/world'
import { may, teamOf } from '../../model/people'

type Body = Record<string, any>

/** The endpoints for one kind of entries, the greatest weight first. */
function showcaseHandlers(name: string, field: string, fault: string) {
  declareKind(name, {
    own: ['fkEnterpriseName'],
    check: (entry) => !entry[field] && fault,
    view: (_, w) => ({ fkEnterpriseName: teamOf(w)?.fullName }),
  })
  // A missing or unreadable weight counts as 0, so 1, none and 8 become 8, 1 and none; equal
  // weights keep the order of select. Sorting comes before paging, so that the order holds across
  // pages.
  const byWeight = (query: Body, w: World) =>
    select(name, query, w).toSorted((a, b) => (Number(b.weight) || 0) - (Number(a.weight) || 0))
  return {
    list: (query: Body, w: World) => page(byWeight(query, w), query, (entry) => show(name, entry, w)),
    add: add(name),
    update: edit(name),
    remove: remove(name),
  }
}

const culture = showcaseHandlers('EnterpriseCulture', 'cultureName', '请输入文化名称')
const pictures = showcaseHandlers('EnterprisePics', 'picPath', '请上传图片')
const products = showcaseHandlers('EnterpriseProduct', 'fkProductName', '请输入产品名称')

serve(enterpriseApi, {
  listCulture: culture.list,
  listPicture: pictures.list,
  listProduct: products.list,
})
serveTo((w) => may(w, '团队信息维护'), enterpriseApi, {
  addCulture: culture.add,
  updateCulture: culture.update,
  deleteCulture: culture.remove,
  addPicture: pictures.add,
  updatePicture: pictures.update,
  deletePicture: pictures.remove,
  addProduct: products.add,
  updateProduct: products.update,
  deleteProduct: products.remove,
})
