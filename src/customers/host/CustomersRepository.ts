import { and, asc, eq, isNull, max, sql } from 'drizzle-orm'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { freeReference } from '../../data/db/freeReference'
import { type Customer, type CustomersCompanion, CustomersTable } from '../../data/db/tables'
import { Refused } from '../../link/Refused'
import { creditNoteOf } from '../CreditSituation'
import type { ListedCustomer } from '../listedCustomers'

/** Customers never leave the till: the server isn't told of them. */
export class CustomersRepository {
  constructor(private readonly db: AppDatabase) {}

  /** By name, the counter customer among them. */
  listActive(): ListedCustomer[] {
    const { id, code, name, phone, phoneSecondary, email, creditBalance, creditLimit, isActive, deletedAt } =
      CustomersTable
    return this.db
      .select({ id, code, name, phone, phoneSecondary, email, creditBalance, creditLimit })
      .from(CustomersTable)
      .where(and(eq(isActive, true), isNull(deletedAt)))
      .orderBy(asc(name), asc(id))
      .all()
  }

  /** Deleted customers are found too: their sales name them. */
  findById(id: number): Customer | undefined {
    return this.db.select().from(CustomersTable).where(eq(CustomersTable.id, id)).get()
  }

  customerById(id: number): Customer {
    const customer = this.findById(id)
    if (!customer) throw new Refused('Client introuvable')
    return customer
  }

  /** Under a code of its own. */
  insert(customer: Omit<typeof CustomersTable.$inferInsert, 'code'>): number {
    return this.db.insert(CustomersTable, { ...customer, code: this.nextCode() })
  }

  /** CLI0042 goes to the customer of row 42. */
  private nextCode(): string {
    const { id, code } = CustomersTable
    const last =
      this.db
        .select({ id: max(id) })
        .from(CustomersTable)
        .get()?.id ?? 0
    return freeReference(this.db, code, last + 1, number => `CLI${String(number).padStart(4, '0')}`)
  }

  creditNoteOf(id: number | null | undefined): number {
    const customer = id ? this.findById(id) : undefined
    return customer ? creditNoteOf(customer) : 0
  }

  update(id: number, changes: CustomersCompanion): void {
    const changed = this.db.update(CustomersTable, { ...changes, updatedAt: new Date() }, eq(CustomersTable.id, id))
    if (changed === 0) throw new Refused('Client introuvable')
  }

  /** Below zero the customer owes: a credit lowers the balance, a payment raises it. Sums of cents leave no dust. */
  changeBalance(id: number, amount: number): void {
    this.update(id, { creditBalance: sql`round(${CustomersTable.creditBalance} + ${amount}, 6)` })
  }

  /** What was bought counts only with the sales that left a debt. */
  addCreditSale(id: number, dueAmount: number, total: number): void {
    this.changeBalance(id, -dueAmount)
    this.update(id, { totalPurchases: sql`${CustomersTable.totalPurchases} + ${total}` })
  }

  /** False when there is no such customer. */
  softDelete(id: number): boolean {
    return this.db.update(CustomersTable, { deletedAt: new Date() }, eq(CustomersTable.id, id)) > 0
  }
}
