import { eq } from 'drizzle-orm'
import { MedicineRepository } from '../../catalog/host/MedicineRepository'
import { foldSearchText } from '../../common/foldSearchText'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { type PatientProfile, PatientProfilesTable } from '../../data/db/tables'
import { type AllergyMatch, allergiesOf } from '../AllergyMatch'

/** Shorter words would be found everywhere. */
const shortestTerm = 3

/** Compares medicines with the allergies in a patient's record. */
export class AllergyChecker {
  private readonly medicines: MedicineRepository

  constructor(private readonly db: AppDatabase) {
    this.medicines = new MedicineRepository(db)
  }

  profileOf(customerId: number): PatientProfile | undefined {
    return this.db.select().from(PatientProfilesTable).where(eq(PatientProfilesTable.customerId, customerId)).get()
  }

  /** Takes the products with their names. An allergy is looked for in molecule, class and name. */
  matches(customerId: number, products: Map<number, string>): AllergyMatch[] {
    const profile = this.profileOf(customerId)
    const allergies = profile ? allergiesOf(profile).filter(term => foldSearchText(term).length >= shortestTerm) : []
    if (allergies.length === 0) return []
    return this.medicines.medicinesAmong([...products.keys()]).flatMap(({ productId, dci, therapeuticClass }) => {
      const productName = products.get(productId) as string
      const text = foldSearchText([dci, therapeuticClass, productName].join(' '))
      return allergies
        .filter(allergy => text.includes(foldSearchText(allergy)))
        .map(allergy => ({ productName, allergy }))
    })
  }
}
