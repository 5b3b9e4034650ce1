export interface Product {
  id?: string
  name: string
  unit: string
}
export interface Stock {
  id?: string
  name: string
  memo: string
}
/** A product in a warehouse: the quantity in stock, and what was received and delivered. */
export interface StockProduct {
  id?: string
  fkStockName: string
  fkProductName: string
  fkProductUnit: string
  enableNums: number
  deliverNums: number
  deliverAmounts: number
  receiveNums: number
  receiveAmounts: number
}
