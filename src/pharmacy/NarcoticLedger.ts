import type { Medicine, Product } from '../data/db/tables'

/** A medicine whose every movement stands in the register. */
export interface NarcoticProduct {
  product: Pick<Product, 'id' | 'name'>
  medicine: Pick<Medicine, 'dci' | 'dosage' | 'form'>
  stock: number
  unitSymbol: string | null
}
