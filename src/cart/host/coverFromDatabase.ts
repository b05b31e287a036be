/*
 * Builds a function that works out a cart's insured share from stored contracts and medicines,
 * reading the contracts anew on each call.
 */
import { MedicineRepository } from '../../catalog/host/MedicineRepository'
import type { CoverageResult } from '../../customers/CoverageResult'
import { InsuranceRepository } from '../../customers/host/InsuranceRepository'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { type Cart, patientOf } from '../Cart'
import { coverCart } from '../coverCart'

/** The insured share as the shop's own data have it, whatever the page has shown. */
export function coverFromDatabase(db: AppDatabase): (cart: Cart) => CoverageResult | undefined {
  const insurance = new InsuranceRepository(db)
  const medicines = new MedicineRepository(db)
  return cart => {
    const { id } = patientOf(cart)
    // A patient without an id has no stored contracts to look up, so the cart counts as uninsured
    // even if it asks for coverage.
    if (!cart.coverage || id === undefined) return undefined
    return coverCart(cart, insurance.contractsOf(id), productId => medicines.medicineOf(productId))
  }
}
