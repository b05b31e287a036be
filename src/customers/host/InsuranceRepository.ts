import { and, asc, desc, eq, ne, type SQL, sql } from 'drizzle-orm'
import { demandRight } from '../../auth/host/demandRight'
import { trimmedOrNull } from '../../common/trimmedOrNull'
import type { AppDatabase } from '../../data/db/AppDatabase'
import {
  type Insurer,
  InsurerBillsTable,
  InsurersTable,
  type PatientInsurance,
  PatientInsurancesTable,
  SaleCoveragesTable,
} from '../../data/db/tables'
import { Refused } from '../../link/Refused'
import { insurerDisplayName, insurerTermFault } from '../insurers'
import { isExpired, isUsable, type PatientContract, validateCoverageRate } from '../PatientContract'

/** Of an insurer that exists, what is left out stays as it is. */
export type InsurerDraft = Partial<Omit<Insurer, 'id' | 'notes' | 'createdAt' | 'updatedAt'>>
/** The same of a contract. */
export type ContractDraft = Pick<PatientInsurance, 'customerId'> &
  Partial<Omit<PatientInsurance, 'id' | 'isActive' | 'createdAt' | 'updatedAt'>>

type NewContract = typeof PatientInsurancesTable.$inferInsert

/** Insurers, and what they have promised the shop's customers. */
export class InsuranceRepository {
  constructor(private readonly db: AppDatabase) {}

  /** By the names that they go by, those no longer worked with among them. */
  insurers(): Insurer[] {
    const sortName = (insurer: Insurer) => insurerDisplayName(insurer).toLowerCase()
    const all = this.db.select().from(InsurersTable).all()
    return all.sort((a, b) => (sortName(a) < sortName(b) ? -1 : 1))
  }

  /** Gives its id. Whoever sells may add one that is missing: a patient is waiting. */
  saveInsurer(changes: InsurerDraft, id?: number): number {
    if (id !== undefined) demandRight('insurance.manage')
    const draft = { ...this.insurers().find(insurer => insurer.id === id), ...changes }
    const { defaultRate = null, paymentTermDays = 30 } = draft
    if (!draft.name?.trim()) throw new Refused('Le nom est requis')
    refuse(validateCoverageRate(defaultRate) ?? insurerTermFault(paymentTermDays))
    const values = {
      name: draft.name.trim(),
      shortName: trimmedOrNull(draft.shortName),
      kind: draft.kind,
      defaultRate: draft.defaultRate,
      scope: draft.scope,
      usesReferencePrice: draft.usesReferencePrice,
      requiresVoucher: draft.requiresVoucher,
      contactName: trimmedOrNull(draft.contactName),
      phone: trimmedOrNull(draft.phone),
      email: trimmedOrNull(draft.email),
      address: trimmedOrNull(draft.address),
      paymentTermDays: draft.paymentTermDays,
      isActive: draft.isActive,
    } satisfies Record<keyof InsurerDraft, unknown>
    if (id === undefined) return this.db.insert(InsurersTable, values)
    this.db.update(InsurersTable, { ...values, updatedAt: new Date() }, eq(InsurersTable.id, id))
    return id
  }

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

  /** How many sales are still to be sent to the insurer under the contract's number. */
  unsentSales(contractId: number): number {
    return this.db.select().from(SaleCoveragesTable).where(this.isUnsent(contractId)).all().length
  }

  private isUnsent(contractId: number): SQL | undefined {
    const { patientInsuranceId, memberNumber, status, billId } = SaleCoveragesTable
    const { id } = PatientInsurancesTable
    const draft = sql`(select ${InsurerBillsTable.id} from ${InsurerBillsTable} where ${InsurerBillsTable.status} = 'draft')`
    return and(
      eq(patientInsuranceId, contractId),
      sql`${memberNumber} = (select member_number from ${PatientInsurancesTable} where ${id} = ${contractId})`,
      ne(status, 'cancelled'),
      sql`(${billId} is null or ${billId} in ${draft})`,
    )
  }

  /**
   * Gives its id. Whoever sells may add one, and renew one that can't be used. A corrected number is also that of the
   * sales still to be sent, if that is wanted. A former contract is taken up again, with what it has paid this year.
   */
  saveContract(changes: ContractDraft, id?: number, correctsSales = false): number {
    const { customerId } = changes
    const edited = this.contractsOf(customerId).find(({ insurance }) => insurance.id === id)
    if (id !== undefined && !edited) throw new Refused('Cette assurance a été retirée.')
    if (edited && isUsable(edited)) demandRight('customers.manage')
    const draft = { ...edited?.insurance, ...changes }
    const { insurerId, relation = 'self', rate = null } = draft
    if (insurerId === undefined) throw new Refused("Choisissez l'assureur")
    if (!draft.memberNumber?.trim()) throw new Refused('Le numéro est requis')
    if (rate !== null) refuse(validateCoverageRate(rate))
    const values = {
      insurerId,
      memberNumber: draft.memberNumber.trim(),
      holderName: relation === 'self' ? null : trimmedOrNull(draft.holderName),
      relation,
      rate,
      saleCeiling: draft.saleCeiling,
      yearCeiling: draft.yearCeiling,
      validUntil: draft.validUntil,
      priority: draft.priority,
    } satisfies Record<Exclude<keyof ContractDraft, 'customerId'>, unknown>
    if (changes.insurerId !== undefined || changes.memberNumber !== undefined)
      this.refuseTwice({ ...values, customerId }, id)
    const knownId = id ?? this.formerContract({ ...values, customerId })?.id
    if (knownId === undefined) return this.db.insert(PatientInsurancesTable, { ...values, customerId })
    if (correctsSales) this.db.update(SaleCoveragesTable, { memberNumber: values.memberNumber }, this.isUnsent(knownId))
    const changed = { ...values, isActive: true, updatedAt: new Date() }
    this.db.update(PatientInsurancesTable, changed, eq(PatientInsurancesTable.id, knownId))
    return knownId
  }

  /** It would pay twice. */
  private refuseTwice({ customerId, insurerId, memberNumber }: NewContract, id?: number): void {
    const isSame = ({ insurance }: PatientContract) =>
      insurance.id !== id && insurance.insurerId === insurerId && numberOf(insurance) === numberOf({ memberNumber })
    if (this.contractsOf(customerId).some(contract => isSame(contract) && !isExpired(contract)))
      throw new Refused('Ce client a déjà cette assurance, sous ce numéro.')
  }

  /** What a new contract goes on with: the one that has expired or was removed, often for a wrong number. */
  formerContract(contract: NewContract): PatientInsurance | undefined {
    const { id, customerId, insurerId } = PatientInsurancesTable
    const isTheirs = and(eq(customerId, contract.customerId), eq(insurerId, contract.insurerId))
    const known = this.db.select().from(PatientInsurancesTable).where(isTheirs).orderBy(desc(id)).all()
    const same = known.find(insurance => numberOf(insurance) === numberOf(contract))
    return same ?? known.find(({ isActive }) => !isActive)
  }

  /** What it has paid for stays, and is still billed. */
  deactivateContract(id: number): void {
    const changes = { isActive: false, updatedAt: new Date() }
    this.db.update(PatientInsurancesTable, changes, eq(PatientInsurancesTable.id, id))
  }
}

const numberOf = ({ memberNumber }: Pick<NewContract, 'memberNumber'>) => memberNumber?.trim().toLowerCase()

function refuse(fault: string | undefined): void {
  if (fault) throw new Refused(fault)
}
