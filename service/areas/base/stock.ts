import { mobileApi } from '../../../src/api/mobileApi'
import { add, edit, kind, list, remove } from '../../kernel/kind'
import { reply, serve } from '../../kernel/serve'

kind('Product', {
  check: ({ name, unit }) => (!name && '请输入产品名称') || (!unit && '请输入产品单位'),
  usedBy: { StockProduct: 'fkProductId' },
})
kind('Stock', { check: ({ name }) => !name && '请输入仓库名称', usedBy: { StockProduct: 'fkStockId' } })
kind('StockProduct', { view: ({ fkProductId }, w) => ({ fkProductUnit: w.get('Product', fkProductId)?.unit }) })

serve(mobileApi, {
  listProduct: list('Product'),
  listProductRecord: list('Product'),
  addProductRecord: add('Product'),
  updateProductRecord: edit('Product'),
  deleteProductRecord: remove('Product'),

  listStockRecord: list('Stock'),
  addStock: add('Stock'),
  updateStock: edit('Stock'),
  deleteStock: remove('Stock'),
  listGoodsStock: list('StockProduct'),

  /** what office expenses are made for */
  listFreeItem: list('ExpenseItem'),
  /** The lines of an order lie in an answer of their own. */
  detailOrder: ({ reqId }, w) => reply({ data: w.need('Order', reqId).lines }),
})
