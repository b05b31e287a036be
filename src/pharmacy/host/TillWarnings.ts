/*
 * Gathers the warnings for a cart: allergies of the patient, and molecules that it holds more than
 * once. Allergies are left to `AllergyChecker`, while molecules are compared here, over the
 * products' medicine rows. Nothing is written, so it can be asked again as the cart changes.
 */
import { MedicineRepository } from '../../catalog/host/MedicineRepository'
import { PackService } from '../../catalog/host/PackService'
import { ProductRepository } from '../../catalog/host/ProductRepository'
import { foldSearchText } from '../../common/foldSearchText'
import { groupBy } from '../../common/groupBy'
import type { AppDatabase } from '../../data/db/AppDatabase'
import type { AllergyMatch } from '../AllergyMatch'
import { AllergyChecker } from './AllergyChecker'

/** Several medicines of one cart that hold the same molecule. */
export interface SameMoleculeWarning {
  /**
   * Spelled as the first medicine of the group has it, not in the folded form used for comparing.
   */
  molecule: string
  productNames: string[]
}

export interface DispensingWarnings {
  allergies: AllergyMatch[]
  sameMolecules: SameMoleculeWarning[]
}

/** What the seller should know of the cart before the patient has paid. */
export class TillWarnings {
  private readonly medicines: MedicineRepository
  private readonly products: ProductRepository
  private readonly packs: PackService
  private readonly allergies: AllergyChecker

  constructor(db: AppDatabase) {
    this.medicines = new MedicineRepository(db)
    this.products = new ProductRepository(db)
    this.packs = new PackService(db)
    this.allergies = new AllergyChecker(db)
  }

  warningsFor(productIds: number[], customerId?: number, patientName?: string): DispensingWarnings {
    return {
      allergies: this.allergies.matches(productIds, customerId, patientName),
      sameMolecules: this.sameMolecules(productIds),
    }
  }

  /** A box and a unit out of it are one medicine. */
  private sameMolecules(productIds: number[]): SameMoleculeWarning[] {
    const medicines = this.medicines.medicinesAmong(productIds)
    const products = this.products.productRowsById(productIds)
    // A product that is not part of a pack may have no root and then stands for itself.
    const boxOf = (productId: number) => this.packs.rootProduct(productId)?.id ?? productId
    // Medicines without a molecule fold to an empty key, which the filter drops. Counting boxes
    // instead of products keeps a box and its unit quiet; add another brand and there are two
    // boxes, so the warning names all three products.
    return [...groupBy(medicines, ({ dci }) => foldSearchText(dci).trim())]
      .filter(([molecule, group]) => molecule && new Set(group.map(({ productId }) => boxOf(productId))).size > 1)
      .map(([, group]) => ({
        molecule: group[0]!.dci as string,
        productNames: group.map(({ productId }) => products.get(productId)!.name),
      }))
  }
}
