/*
 * Declares products, stores and the stock lines that link them, and serves them to pages. Reading
 * asks for no permission here, whereas changes to products and to stores each need their own.
 */
import { mobileApi } from '../../../src/api/mobileApi'
import { add, edit, declareKind, list, remove } from '../../kernel/kind'
import { reply, serve, serveTo } from '../../kernel/serve'
import { may } from '../../model/people'

declareKind('Product', {
  check: ({ name, unit }) => (!name && '请输入产品名称') || (!unit && '请输入产品单位'),
  usedBy: { StockProduct: 'fkProductId' },
})
declareKind('Stock', { check: ({ name }) => !name && '请输入仓库名称', usedBy: { StockProduct: 'fkStockId' } })
// The unit is looked up whenever a line is shown, so a product's new unit appears in its stock
// lines without touching them.
declareKind('StockProduct', { view: ({ fkProductId }, w) => ({ fkProductUnit: w.get('Product', fkProductId)?.unit }) })

serve(mobileApi, {
  listProduct: list('Product'),
  listProductRecord: list('Product'),
  listStockRecord: list('Stock'),
  listGoodsStock: list('StockProduct'),
  /** the purposes of office expenses */
  listFreeItem: list('ExpenseItem'),
  /** The lines of an order are nested in a second `data`. */
  detailOrder: ({ reqId }, w) => reply({ data: w.need('Order', reqId).lines }),
})
serveTo((w) => may(w, '产品管理'), mobileApi, {
  addProductRecord: add('Product'),
  updateProductRecord: edit('Product'),
  deleteProductRecord: remove('Product'),
})
serveTo((w) => may(w, '仓库管理'), mobileApi, {
  addStock: add('Stock'),
  updateStock: edit('Stock'),
  deleteStock: remove('Stock'),
})
