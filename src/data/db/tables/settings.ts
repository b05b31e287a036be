import { dateTime, id, insertedAt, table, text, type UpdateRecord } from '../columns'

export const SettingsTable = table('settings', {
  id: id(),
  key: text().notNull().unique(),
  value: text(),
  group: text().notNull().default('general'),
  type: text().notNull().default('text'),
  createdAt: insertedAt(),
  updatedAt: dateTime(),
})
export type Setting = typeof SettingsTable.$inferSelect
export type SettingsCompanion = UpdateRecord<typeof SettingsTable>
