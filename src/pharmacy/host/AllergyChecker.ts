/*
 * Warns when a medicine being sold is named by an allergy of the customer or of the patient on the
 * prescription. patients() gathers the people concerned, allergiesOf turns their record into
 * single allergies, medicines() reads articles with a folded search text, and isNamedBy compares
 * the two. The same people decide in patientId whose file a sale goes to. unheard runs the
 * comparison the other way, from an allergy to the shop's articles.
 */
import { and, asc, eq, isNull, type SQL, sql } from 'drizzle-orm'
import { foldSearchText, globPattern, searchWords, wordsInAnyOrder } from '../../common/foldSearchText'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { amongIds } from '../../data/db/amongIds'
import {
  CustomersTable,
  MedicinesTable,
  type PatientProfile,
  PatientProfilesTable,
  ProductsTable,
} from '../../data/db/tables'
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

  /** The customer may buy for somebody else, whom the prescription names: a child, an old parent. */
  matches(productIds: number[], customerId?: number, patientName?: string): AllergyMatch[] {
    // Allergies are taken out of the spread, so an entry holds customerId, patientName and one
    // allergy. A person with two allergies gives two entries, and a medicine that both name gives
    // two matches.
    const allergies = this.patients(customerId, patientName).flatMap(({ allergies, ...patient }) =>
      allergiesOf({ allergies }).map(allergy => ({ ...patient, allergy })),
    )
    if (allergies.length === 0) return []
    return this.medicines(sql`${ProductsTable.id} ${amongIds(productIds)}`).flatMap(medicine =>
      allergies
        .filter(({ allergy }) => isNamedBy(allergy)(medicine))
        .map(allergy => ({ ...allergy, productName: medicine.productName })),
    )
  }

  /** Whose file a sale belongs to: of whom the prescription names or, without one such record, of the customer. */
  patientId(customerId?: number, patientName?: string): number | undefined {
    if (customerId === undefined) return undefined
    // The customer's own record comes first and is skipped. One other record takes the sale; two
    // people of the same name leave it open, so the sale stays with the customer.
    const [, named, ...others] = this.patients(customerId, patientName)
    return named && others.length === 0 ? named.customerId : customerId
  }

  private patients(customerId?: number, patientName = '') {
    const { id, name, deletedAt } = CustomersTable
    const customer = customerId === undefined ? [] : this.records(eq(id, customerId))
    const words = searchWords(patientName)
    const isMeant = (record: { patientName: string }) =>
      wordsInAnyOrder(record.patientName) === wordsInAnyOrder(patientName)
    // If the customer is the person named, nobody else is looked up, so the same person cannot be
    // listed twice.
    if (words.length === 0 || customer.some(isMeant)) return customer
    const isNamed = words.map(word => sql`${name} glob ${globPattern(word)}`)
    // The glob conditions narrow the rows in SQL; isMeant then compares whole names. Deleted
    // customers are left out here, but not when looked up by id.
    return [...customer, ...this.records(and(isNull(deletedAt), ...isNamed)).filter(isMeant)]
  }

  /**
   * The left join keeps a customer who has no profile, with null allergies, so patientId can still
   * choose that person.
   */
  private records(which: SQL | undefined) {
    const { customerId, allergies } = PatientProfilesTable
    return this.db
      .select({ customerId: CustomersTable.id, patientName: CustomersTable.name, allergies })
      .from(CustomersTable)
      .leftJoin(PatientProfilesTable, eq(customerId, CustomersTable.id))
      .where(which)
      .all()
  }

  /** Those that no medicine of the shop names: nobody would ever be warned. */
  unheard(allergies: string): string[] {
    const { deletedAt, name } = ProductsTable
    // concat_ws skips nulls, where joining with || would make the whole text null as soon as one
    // column is.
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
  // A folded term of two letters names nothing, so matches() stays silent about it and unheard()
  // lists it.
  return ({ text }: SearchedMedicine) => term.length >= shortestTerm && text.includes(term)
}
