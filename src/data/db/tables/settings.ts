/*
 * Defines a store of keys and values in one table. A key has one row at most, and its value is
 * kept as text or null whatever type says, so the reader converts it.
 */
import { dateTime, id, insertedAt, table, text, type UpdateRecord } from '../columns'

type Group = 'general' | 'stock' | 'pos' | 'customers' | 'company' | 'pharmacy' | 'hardware' | 'restaurant' | 'monnaie'

export const SettingsTable = table('settings', {
  id: id(),
  key: text().notNull().unique(),
  value: text(),
  group: text<Group>().notNull().default('general'),
  type: text<'text' | 'number' | 'boolean' | 'json'>().notNull().default('text'),
  createdAt: insertedAt(),
  updatedAt: dateTime(),
})
export type Setting = typeof SettingsTable.$inferSelect
export type SettingsCompanion = UpdateRecord<typeof SettingsTable>
