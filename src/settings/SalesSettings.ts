export interface SalesSettings {
  autoPrintReceipt: boolean
  receiptPrefix: string
  /** Proposed for a new product; each product then has its own. */
  lowStockThreshold: number
}

/** The first ticket number of a day with this prefix: TKT2612210001. */
export function ticketNumberExample(prefix: string, day = new Date()): string {
  const date = [day.getFullYear() % 100, day.getMonth() + 1, day.getDate()]
  return `${prefix}${date.map(part => String(part).padStart(2, '0')).join('')}0001`
}
