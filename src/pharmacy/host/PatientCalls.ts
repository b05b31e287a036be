import type { AppDatabase } from '../../data/db/AppDatabase'
import { type DispensingWarnings, TillWarnings } from './TillWarnings'

/** Patients' records. Every seller hears their warnings, few may read them. */
export class PatientCalls {
  private readonly warnings: TillWarnings

  constructor(db: AppDatabase) {
    this.warnings = new TillWarnings(db)
  }

  /** Takes the products of a cart with their names. */
  warningsFor(products: [id: number, name: string][], customerId?: number): DispensingWarnings {
    return this.warnings.warningsFor(new Map(products), customerId)
  }
}
