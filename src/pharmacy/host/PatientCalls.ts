import { and, asc, desc, eq, gt, sql } from 'drizzle-orm'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { SalePatientsTable } from '../../data/db/ownTables'
import {
  type Medicine,
  MedicinesTable,
  type PatientProfile,
  PatientProfilesTable,
  ReturnItemsTable,
  type Sale,
  type SaleItem,
  SaleItemsTable,
  SalesTable,
} from '../../data/db/tables'
import { allergiesOf } from '../AllergyMatch'
import { AllergyChecker } from './AllergyChecker'
import { type DispensingWarnings, TillWarnings } from './TillWarnings'

export type PatientRecord = Omit<PatientProfile, 'id' | 'customerId' | 'updatedAt'>

/** A medicine that a customer has bought, listed or not. */
export interface DispensedLine {
  sale: Pick<Sale, 'id' | 'createdAt'>
  item: Pick<SaleItem, 'id' | 'productName' | 'quantity'>
  medicine: Pick<Medicine, 'dci' | 'prescriptionList'>
}

/** Patients' records. Every seller hears their warnings, few may read them. They never leave this machine. */
export class PatientCalls {
  private readonly allergies: AllergyChecker
  private readonly warnings: TillWarnings

  constructor(private readonly db: AppDatabase) {
    this.allergies = new AllergyChecker(db)
    this.warnings = new TillWarnings(db)
  }

  warningsFor(productIds: number[], customerId?: number, patientName?: string): DispensingWarnings {
    return this.warnings.warningsFor(productIds, customerId, patientName)
  }

  profileOf(customerId: number): PatientProfile | null {
    return this.allergies.profileOf(customerId) ?? null
  }

  unheardAllergies(allergies: string): string[] {
    return this.allergies.unheard(allergies)
  }

  /** What is left out stays as it is, and so does an allergy that was noted since the record was read. */
  saveProfile(customerId: number, edited: Partial<PatientRecord>, read: PatientProfile | null): void {
    const changes = { ...edited, updatedAt: new Date() }
    const notedSince = listed(this.profileOf(customerId)).filter(allergy => !listed(read).includes(allergy))
    if (edited.allergies !== undefined && notedSince.length > 0) {
      changes.allergies = [...new Set([...allergiesOf({ allergies: edited.allergies }), ...notedSince])].join(', ')
    }
    this.db.upsert(PatientProfilesTable, { ...changes, customerId }, [PatientProfilesTable.customerId], changes)
  }

  /** The last ones, of sales that still stand, without what was brought back. */
  dispensedTo(customerId: number): DispensedLine[] {
    const { id, productName, quantity, saleId, productId } = SaleItemsTable
    const { dci, prescriptionList } = MedicinesTable
    const kept = sql<number>`round(${quantity} - (
      select total(${ReturnItemsTable.quantity}) from ${ReturnItemsTable} where ${ReturnItemsTable.saleItemId} = ${id}), 3)`
    return this.db
      .select({
        sale: { id: SalesTable.id, createdAt: SalesTable.createdAt },
        item: { id, productName, quantity: kept },
        medicine: { dci, prescriptionList },
      })
      .from(SalesTable)
      .innerJoin(SaleItemsTable, eq(saleId, SalesTable.id))
      .innerJoin(MedicinesTable, eq(MedicinesTable.productId, productId))
      .where(and(sql`${SalesTable.id} in ${salesFor(customerId)}`, eq(SalesTable.status, 'completed'), gt(kept, 0)))
      .orderBy(desc(SalesTable.id), asc(id))
      .limit(12)
      .all()
  }
}

/** The customer of a sale may only have paid it. */
const salesFor = (customerId: number) => sql`(
  select ${SalesTable.id} from ${SalesTable}
  where ${SalesTable.customerId} = ${customerId}
    and ${SalesTable.id} not in (select ${SalePatientsTable.saleId} from ${SalePatientsTable})
  union select ${SalePatientsTable.saleId} from ${SalePatientsTable} where ${SalePatientsTable.customerId} = ${customerId})`

const listed = (profile: PatientProfile | null) => (profile ? allergiesOf(profile) : [])
