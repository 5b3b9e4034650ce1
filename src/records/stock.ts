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
/** A product's quantity in a warehouse, with arrivals and departures. */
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
