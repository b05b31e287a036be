export interface StockCategoryValue {
  category: string
  productCount: number
  valueAtCost: number
  valueAtSalePrice: number
}

/** What the goods on the shelves are worth now. */
export interface StockValue {
  valueAtCost: number
  valueAtSalePrice: number
  productsInStock: number
  /** In stock without a purchase price: they make the value at cost too low. */
  productsMissingCost: number
  negativeStockProducts: number
  /** The most valuable first. */
  byCategory: StockCategoryValue[]
  /** Those that tie up the most money. */
  topProducts: { name: string; quantity: number; valueAtCost: number }[]
}

export const potentialProfit = ({ valueAtCost, valueAtSalePrice }: StockValue) => valueAtSalePrice - valueAtCost
