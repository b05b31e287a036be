import { MedicineRepository } from '../../catalog/host/MedicineRepository'
import { PackService } from '../../catalog/host/PackService'
import { foldSearchText } from '../../common/foldSearchText'
import { groupBy } from '../../common/groupBy'
import type { AppDatabase } from '../../data/db/AppDatabase'
import type { AllergyMatch } from '../AllergyMatch'
import { AllergyChecker } from './AllergyChecker'

/** Several medicines of one cart that hold the same molecule. */
export interface SameMoleculeWarning {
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
  private readonly packs: PackService
  private readonly allergies: AllergyChecker

  constructor(db: AppDatabase) {
    this.medicines = new MedicineRepository(db)
    this.packs = new PackService(db)
    this.allergies = new AllergyChecker(db)
  }

  /** Takes the products with their names. */
  warningsFor(products: Map<number, string>, customerId?: number): DispensingWarnings {
    return {
      allergies: customerId === undefined ? [] : this.allergies.matches(customerId, products),
      sameMolecules: this.sameMolecules(products),
    }
  }

  /** A box and a unit out of it are one medicine. */
  private sameMolecules(products: Map<number, string>): SameMoleculeWarning[] {
    const medicines = this.medicines.medicinesAmong([...products.keys()])
    const boxOf = (productId: number) => this.packs.rootProduct(productId)?.id ?? productId
    return [...groupBy(medicines, ({ dci }) => foldSearchText(dci).trim())]
      .filter(([molecule, group]) => molecule && new Set(group.map(({ productId }) => boxOf(productId))).size > 1)
      .map(([, group]) => ({
        molecule: group[0]!.dci as string,
        productNames: group.map(({ productId }) => products.get(productId) as string),
      }))
  }
}
