import { asc, eq } from 'drizzle-orm'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { type PaymentMethod, PaymentMethodsTable } from '../../data/db/tables'

/** Nobody chooses them at the till: the shop has had the money before. */
const houseMethods = {
  acompte: { name: 'Acompte', color: '#8b5cf6' },
  avoir: { name: 'Avoir', color: '#ec4899' },
}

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

  houseMethodId(slug: keyof typeof houseMethods): number {
    const method = { ...houseMethods[slug], slug, isCash: false, isActive: false, sortOrder: 99 }
    return this.findBySlug(slug)?.id ?? this.db.insert(PaymentMethodsTable, method)
  }
}
