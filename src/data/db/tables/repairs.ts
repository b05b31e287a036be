/*
 * Defines repairs of devices, the items charged or used on them and a log of events. The repair
 * row holds the current state, while events keep the trail with a user and a time. Changing the
 * status therefore takes two writes if the trail is to be complete: the repair itself and a new
 * event.
 */
import {
  boolean,
  dateTime,
  id,
  insertedAt,
  real,
  secret,
  table,
  text,
  type UpdateRecord,
  wholeNumber,
} from '../columns'

/**
 * Shared by repairs and repair_events, so a status added here is known to both.
 */
type RepairStatus =
  | 'received'
  | 'diagnosis'
  | 'waiting_approval'
  | 'waiting_parts'
  | 'in_progress'
  | 'ready'
  | 'unrepairable'
  | 'delivered'
  | 'returned'

/**
 * readyAt and deliveredAt are not derived from status, so a move to 'ready' or 'delivered' has to
 * set the time as well. A null estimatedPrice is no estimate, unlike a price of 0. The deposit
 * also concerns the till: cash_movements has the categories 'repair_deposit' and 'repair_refund'.
 */
export const RepairsTable = table('repairs', {
  id: id(),
  reference: text().notNull().unique(),
  customerId: wholeNumber(),
  customerName: text(),
  customerPhone: text(),
  deviceType: text().notNull().default('Téléphone'),
  brand: text(),
  model: text(),
  serialNumber: text(),
  accessories: text(),
  condition: text(),
  /** Encrypted; rows of older versions hold it in clear. */
  unlockCode: secret(),
  problem: text().notNull(),
  diagnosis: text(),
  estimatedPrice: real(),
  depositAmount: real().notNull().default(0),
  promisedAt: dateTime(),
  technicianId: wholeNumber(),
  status: text<RepairStatus>().notNull().default('received'),
  saleId: wholeNumber(),
  warrantyUntil: dateTime(),
  notes: text(),
  userId: wholeNumber(),
  createdAt: insertedAt(),
  updatedAt: dateTime(),
  readyAt: dateTime(),
  deliveredAt: dateTime(),
})
export type Repair = typeof RepairsTable.$inferSelect
export type RepairsCompanion = UpdateRecord<typeof RepairsTable>

/**
 * fromStock tells an item taken from stock from one that was not, which code removing a line needs
 * to know before it puts anything back.
 */
export const RepairItemsTable = table('repair_items', {
  id: id(),
  repairId: wholeNumber().notNull(),
  productId: wholeNumber(),
  description: text().notNull(),
  quantity: real().notNull().default(1),
  unitPrice: real().notNull().default(0),
  costPrice: real().notNull().default(0),
  fromStock: boolean().notNull().default(false),
  userId: wholeNumber(),
  createdAt: insertedAt(),
})
export type RepairItem = typeof RepairItemsTable.$inferSelect
export type RepairItemsCompanion = UpdateRecord<typeof RepairItemsTable>

/**
 * The status may be null, so an event can be a mere note; a reader looking for the last status has
 * to skip those.
 */
export const RepairEventsTable = table('repair_events', {
  id: id(),
  repairId: wholeNumber().notNull(),
  status: text<RepairStatus>(),
  note: text(),
  userId: wholeNumber(),
  createdAt: insertedAt(),
})
export type RepairEvent = typeof RepairEventsTable.$inferSelect
export type RepairEventsCompanion = UpdateRecord<typeof RepairEventsTable>
