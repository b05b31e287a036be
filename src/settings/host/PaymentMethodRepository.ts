import { asc, eq } from 'drizzle-orm'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { type PaymentMethod, PaymentMethodsTable } from '../../data/db/tables'

export class PaymentMethodRepository {
  constructor(private readonly db: AppDatabase) {}

  /** Inactive ones too: payments of the past name them. */
  list(): PaymentMethod[] {
    return this.db
      .select()
      .from(PaymentMethodsTable)
      .orderBy(asc(PaymentMethodsTable.sortOrder), asc(PaymentMethodsTable.id))
      .all()
  }

  findBySlug(slug: string): PaymentMethod | undefined {
    return this.db.select().from(PaymentMethodsTable).where(eq(PaymentMethodsTable.slug, slug)).get()
  }
}
