import { eq } from 'drizzle-orm'
import { MedicineRepository } from '../../catalog/host/MedicineRepository'
import { ProductRepository } from '../../catalog/host/ProductRepository'
import { foldSearchText } from '../../common/foldSearchText'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { type PatientProfile, PatientProfilesTable } from '../../data/db/tables'
import { type AllergyMatch, allergiesOf } from '../AllergyMatch'

/** Shorter words would be found everywhere. */
const shortestTerm = 3

/** Compares medicines with the allergies in a patient's record. */
export class AllergyChecker {
  private readonly medicines: MedicineRepository
  private readonly products: ProductRepository

  constructor(private readonly db: AppDatabase) {
    this.medicines = new MedicineRepository(db)
    this.products = new ProductRepository(db)
  }

  profileOf(customerId: number): PatientProfile | undefined {
    return this.db.select().from(PatientProfilesTable).where(eq(PatientProfilesTable.customerId, customerId)).get()
  }

  /** An allergy is looked for in molecule, class and name. */
  matches(customerId: number, productIds: number[]): AllergyMatch[] {
    const profile = this.profileOf(customerId)
    const allergies = profile ? allergiesOf(profile).filter(term => foldSearchText(term).length >= shortestTerm) : []
    if (allergies.length === 0) return []
    const products = this.products.productRowsById(productIds)
    return this.medicines.medicinesAmong(productIds).flatMap(({ productId, dci, therapeuticClass }) => {
      const productName = products.get(productId)!.name
      const text = foldSearchText([dci, therapeuticClass, productName].join(' '))
      return allergies
        .filter(allergy => text.includes(foldSearchText(allergy)))
        .map(allergy => ({ productName, allergy }))
    })
  }
}
