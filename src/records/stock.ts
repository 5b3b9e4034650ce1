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
/** How much of a product lies in a warehouse, came in and went out. */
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
