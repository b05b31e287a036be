import { and, asc, eq, sql } from 'drizzle-orm'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { InsurersTable, PatientInsurancesTable, SaleCoveragesTable } from '../../data/db/tables'
import type { PatientContract } from '../PatientContract'

/** Insurers, and what they have promised the shop's customers. */
export class InsuranceRepository {
  constructor(private readonly db: AppDatabase) {}

  /** By rank. Those that have expired, or whose insurer is no longer worked with, are among them. */
  contractsOf(customerId: number): PatientContract[] {
    const { priority, id, insurerId, isActive } = PatientInsurancesTable
    return this.db
      .select({ insurance: PatientInsurancesTable, insurer: InsurersTable })
      .from(PatientInsurancesTable)
      .innerJoin(InsurersTable, eq(InsurersTable.id, insurerId))
      .where(and(eq(PatientInsurancesTable.customerId, customerId), eq(isActive, true)))
      .orderBy(asc(priority), asc(id))
      .all()
      .map(({ insurance, insurer }) => {
        const { id, yearCeiling } = insurance
        return { insurance, insurer, yearRemaining: yearCeiling && yearCeiling - this.yearUsage(id) }
      })
  }

  /** What the contract has paid since the first of January, or will pay. */
  private yearUsage(contractId: number): number {
    const { patientInsuranceId, status, createdAt } = SaleCoveragesTable
    const year = new Date().getFullYear()
    const usage = this.db.get<{ amount: number }>(sql`
      select total(amount - returned_amount - rejected_amount) as amount from ${SaleCoveragesTable}
      where ${patientInsuranceId} = ${contractId} and ${status} <> 'cancelled'
        and ${createdAt} >= ${new Date(year, 0, 1)} and ${createdAt} < ${new Date(year + 1, 0, 1)}`)
    return usage!.amount
  }
}
