import type { AppDatabase } from '../../data/db/AppDatabase'
import { type Prescriber, PrescriptionsRepository } from './PrescriptionsRepository'

/** The prescriptions served, for the till and for the register. */
export class PrescriptionCalls {
  private readonly prescriptions: PrescriptionsRepository

  constructor(db: AppDatabase) {
    this.prescriptions = new PrescriptionsRepository(db)
  }

  knownPrescribers(): Prescriber[] {
    return this.prescriptions.knownPrescribers()
  }
}
