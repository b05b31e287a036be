/*
 * Stores the medicine data of products and notes when a product becomes a narcotic or stops being
 * one. Full saves, copies to a sale unit and changes of the list all pass through writeMedicine,
 * which compares the stored list with the new one and then upserts by productId. Deleting makes
 * the same comparison first. In both cases the comparison has to come before the write, because it
 * reads the row that is about to change.
 */
import { asc, eq, sql } from 'drizzle-orm'
import { trimmedOrNull } from '../../common/trimmedOrNull'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { amongIds } from '../../data/db/amongIds'
import { type Medicine, MedicinesTable } from '../../data/db/tables'
import type { PrescriptionList } from '../PrescriptionList'
import type { StorageCondition } from '../StorageCondition'
import { unitShare } from '../unitShare'
import { noteNarcoticSpan } from './noteNarcoticSpan'

interface MedicineData {
  list: PrescriptionList
  dci?: string | null
  dosage?: string | null
  form?: string | null
  laboratory?: string | null
  registrationNumber?: string | null
  storage?: StorageCondition
  reimbursable?: boolean
  /** Kept for what is reimbursable only. */
  referencePrice?: number | null
  therapeuticClass?: string | null
  posology?: string | null
}

/** A product is a medicine when it has a row here. */
export class MedicineRepository {
  constructor(private readonly db: AppDatabase) {}

  /** Those of these products that are medicines. */
  medicinesAmong(productIds: number[]): Medicine[] {
    const { productId, id } = MedicinesTable
    return this.db
      .select()
      .from(MedicinesTable)
      .where(sql`${productId} ${amongIds(productIds)}`)
      .orderBy(asc(id))
      .all()
  }

  medicineOf(productId: number): Medicine | undefined {
    return this.db.select().from(MedicinesTable).where(eq(MedicinesTable.productId, productId)).get()
  }

  isNarcotic(productId: number): boolean {
    return this.medicineOf(productId)?.prescriptionList === 'narcotic'
  }

  /** Writes the whole row: what isn't given is emptied. */
  saveMedicine(productId: number, data: MedicineData): void {
    // Each field is named, with null for what is missing, because an update leaves alone the
    // columns that it isn't given.
    this.writeMedicine(productId, {
      dci: trimmedOrNull(data.dci),
      dosage: trimmedOrNull(data.dosage),
      form: trimmedOrNull(data.form),
      laboratory: trimmedOrNull(data.laboratory),
      registrationNumber: trimmedOrNull(data.registrationNumber),
      prescriptionList: data.list,
      storage: data.storage ?? 'ambient',
      reimbursable: data.reimbursable ?? false,
      referencePrice: (data.reimbursable ? data.referencePrice : null) ?? null,
      therapeuticClass: trimmedOrNull(data.therapeuticClass),
      posology: trimmedOrNull(data.posology),
    })
  }

  /** Gives a sale unit the medicine data of its box; the reference price is shared among the units. */
  copyMedicine({ id, createdAt, ...medicine }: Medicine, productId: number, factor: number): void {
    // The unit gets a row of its own, hence no id or createdAt from the box. A reference price of
    // 1000 shared among 30 units becomes 33.33.
    const referencePrice = medicine.referencePrice === null ? null : unitShare(medicine.referencePrice, factor)
    this.writeMedicine(productId, { ...medicine, productId, referencePrice })
  }

  /** Changes the list alone; makes a medicine of what was none. */
  setList(productId: number, list: PrescriptionList): void {
    this.writeMedicine(productId, { prescriptionList: list })
  }

  private writeMedicine(
    productId: number,
    values: Partial<Omit<Medicine, 'id'>> & Pick<Medicine, 'prescriptionList'>,
  ): void {
    // Reads the list as it still stands: after the upsert the stored and the new list would be
    // equal, and no change would be noted.
    this.followNarcotic(productId, values.prescriptionList === 'narcotic')
    const changes = { ...values, updatedAt: new Date() }
    // The first set of values is for a new row, the last for an existing one. From setList the
    // latter holds just the list and updatedAt, so the other columns stay.
    this.db.upsert(MedicinesTable, { ...changes, productId }, [MedicinesTable.productId], changes)
  }

  deleteForProduct(productId: number): void {
    this.followNarcotic(productId, false)
    this.db.delete(MedicinesTable, eq(MedicinesTable.productId, productId))
  }

  /**
   * Notes changes only: saving a narcotic again as a narcotic adds nothing. A product without a
   * row counts as not narcotic, so deleting an ordinary medicine adds nothing either.
   */
  private followNarcotic(productId: number, isNarcotic: boolean): void {
    if (this.isNarcotic(productId) !== isNarcotic) noteNarcoticSpan(this.db, productId, isNarcotic)
  }
}
