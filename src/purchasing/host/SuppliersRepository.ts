import { asc, eq, ne, or, sql } from 'drizzle-orm'
import { trimmedOrNull } from '../../common/trimmedOrNull'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { type Supplier, type SuppliersCompanion, SuppliersTable } from '../../data/db/tables'
import { Refused } from '../../link/Refused'

/** Of a supplier that exists, what is left out stays as it is. */
export interface SupplierDraft {
  /** None for a new supplier. */
  id?: number
  name?: string
  contactName?: string
  phone?: string
  email?: string
  address?: string
  notes?: string
}

const longestName = 150

/** A supplier is never deleted: one that is archived is no longer proposed, and keeps its past and its debt. */
export class SuppliersRepository {
  constructor(private readonly db: AppDatabase) {}

  activeSuppliers(): Supplier[] {
    return this.db
      .select()
      .from(SuppliersTable)
      .where(eq(SuppliersTable.isActive, true))
      .orderBy(asc(SuppliersTable.name))
      .all()
  }

  /** The active ones, and whoever has an open account with the shop. */
  listedSuppliers(): Supplier[] {
    const { isActive, balance, name } = SuppliersTable
    const isListed = or(eq(isActive, true), ne(balance, 0))
    return this.db.select().from(SuppliersTable).where(isListed).orderBy(asc(name)).all()
  }

  findSupplier(id: number): Supplier | null {
    return this.db.select().from(SuppliersTable).where(eq(SuppliersTable.id, id)).get() ?? null
  }

  /** What the shop owes them all, archived ones included. */
  totalSupplierDebt(): number {
    return this.db.get<{ debt: number }>(sql`select coalesce(sum(max(balance, 0)), 0) as debt from ${SuppliersTable}`)!
      .debt
  }

  /** Answers the id. */
  save({ id, ...changes }: SupplierDraft): number {
    const texts = { ...(id !== undefined && this.findSupplier(id)), ...changes }
    const name = texts.name?.trim()
    if (!name) throw new Refused('Le nom est requis')
    if (name.length > longestName) throw new Refused(`Le nom ne peut pas dépasser ${longestName} caractères`)
    const values = {
      name,
      contactName: trimmedOrNull(texts.contactName),
      phone: trimmedOrNull(texts.phone),
      email: trimmedOrNull(texts.email),
      address: trimmedOrNull(texts.address),
      notes: trimmedOrNull(texts.notes),
    } satisfies Record<Exclude<keyof SupplierDraft, 'id'>, unknown>
    if (id === undefined) return this.db.insert(SuppliersTable, values)
    this.updateSupplier(id, values)
    return id
  }

  archiveSupplier(id: number): void {
    this.updateSupplier(id, { isActive: false })
  }

  reactivateSupplier(id: number): void {
    this.updateSupplier(id, { isActive: true })
  }

  private updateSupplier(id: number, changes: SuppliersCompanion): void {
    const isFound = this.db.update(SuppliersTable, { ...changes, updatedAt: new Date() }, eq(SuppliersTable.id, id))
    if (!isFound) throw new Refused('Fournisseur introuvable')
  }
}
