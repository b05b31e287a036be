import { sql } from 'drizzle-orm'
import type { AppDatabaseBase } from '../AppDatabaseBase'
import { secret, table, text } from '../columns'
import { createTableText } from '../createTableText'
import { digestOf } from '../digestOf'
import type { SeedSettings } from '../SeedSettings'

const SeededOwnerTable = table('seeded_owner', {
  email: text().notNull(),
  password: secret().notNull(),
  pinCode: secret().notNull(),
})
type SeededOwner = typeof SeededOwnerTable.$inferSelect

/**
 * The address and the digests of the built-in account as this file got it, whatever the settings say today.
 * The owner has yet to take the account over as long as the user with this address still has this password.
 */
export function seededOwner(db: AppDatabaseBase): SeededOwner {
  return db.select().from(SeededOwnerTable).get()!
}

/** A file older than this record is taken to have been seeded with what the settings say at its first opening here. */
export function recordSeededOwner(db: AppDatabaseBase, settings: SeedSettings): void {
  db.run(sql.raw(createTableText(SeededOwnerTable)))
  if (db.select().from(SeededOwnerTable).get()) return
  db.insert(SeededOwnerTable, {
    email: settings.ownerEmail,
    password: digestOf(settings.ownerPassword),
    pinCode: digestOf(settings.ownerPin),
  })
}
