/*
 * Holds three counts of a device's data and words them as one French line, in which a count of
 * zero is named too.
 */
import { plural } from '../common/format'

/** What would go if the till were emptied. */
export interface DeviceDataSummary {
  products: number
  sales: number
  customers: number
}

export function describeDeviceData({ products, customers, sales }: DeviceDataSummary): string {
  const counted = (count: number, word: string) => `${count} ${word}${plural(count)}`
  return [counted(products, 'produit'), counted(customers, 'client'), counted(sales, 'vente')].join(', ')
}
