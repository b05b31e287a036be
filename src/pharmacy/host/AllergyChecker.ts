import { and, asc, eq, isNull, type SQL, sql } from 'drizzle-orm'
import { foldSearchText, globPattern } from '../../common/foldSearchText'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { amongIds } from '../../data/db/amongIds'
import { MedicinesTable, type PatientProfile, PatientProfilesTable, ProductsTable } from '../../data/db/tables'
import { type AllergyMatch, allergiesOf } from '../AllergyMatch'

/** Shorter words would be found everywhere. */
const shortestTerm = 3

interface SearchedMedicine {
  productName: string
  /** Molecule, class and name. */
  text: string
}

/** Compares medicines with the allergies in a patient's record. */
export class AllergyChecker {
  constructor(private readonly db: AppDatabase) {}

  profileOf(customerId: number): PatientProfile | undefined {
    return this.db.select().from(PatientProfilesTable).where(eq(PatientProfilesTable.customerId, customerId)).get()
  }

  matches(customerId: number, productIds: number[]): AllergyMatch[] {
    const profile = this.profileOf(customerId)
    const allergies = profile ? allergiesOf(profile) : []
    if (allergies.length === 0) return []
    return this.medicines(sql`${ProductsTable.id} ${amongIds(productIds)}`).flatMap(medicine =>
      allergies
        .filter(allergy => isNamedBy(allergy)(medicine))
        .map(allergy => ({ productName: medicine.productName, allergy })),
    )
  }

  /** Those that no medicine of the shop names: nobody would ever be warned. */
  unheard(allergies: string): string[] {
    const { deletedAt, name } = ProductsTable
    const text = sql`concat_ws(' ', ${MedicinesTable.dci}, ${MedicinesTable.therapeuticClass}, ${name})`
    const roughly = (allergy: string) => sql`${text} glob ${globPattern(foldSearchText(allergy))}`
    return allergiesOf({ allergies }).filter(
      allergy => !this.medicines(and(isNull(deletedAt), roughly(allergy))).some(isNamedBy(allergy)),
    )
  }

  private medicines(which: SQL | undefined): SearchedMedicine[] {
    const { id, productId, dci, therapeuticClass } = MedicinesTable
    return this.db
      .select({ productName: ProductsTable.name, dci, therapeuticClass })
      .from(MedicinesTable)
      .innerJoin(ProductsTable, eq(ProductsTable.id, productId))
      .where(which)
      .orderBy(asc(id))
      .all()
      .map(({ productName, dci, therapeuticClass }) => ({
        productName,
        text: foldSearchText([dci, therapeuticClass, productName].join(' ')),
      }))
  }
}

function isNamedBy(allergy: string) {
  const term = foldSearchText(allergy)
  return ({ text }: SearchedMedicine) => term.length >= shortestTerm && text.includes(term)
}
