/*
 * Defines cash sessions and the movements of cash within them. A session starts as open with its
 * totals at 0 and gets its closing figures later, while a movement points to its session by
 * cashRegisterId. The row types are inferred from the tables, so a changed column reaches them by
 * itself.
 */
import { dateTime, id, insertedAt, real, table, text, type UpdateRecord, wholeNumber } from '../columns'

/**
 * closingAmount, expectedAmount and difference have no default: null there is a figure not yet
 * given, which is not the same as a counted 0.
 */
export const CashRegistersTable = table('cash_registers', {
  id: id(),
  userId: wholeNumber().notNull(),
  openedAt: insertedAt(),
  closedAt: dateTime(),
  openingAmount: real().notNull().default(0),
  closingAmount: real(),
  expectedAmount: real(),
  difference: real(),
  totalSales: real().notNull().default(0),
  totalCash: real().notNull().default(0),
  totalCard: real().notNull().default(0),
  totalMobileMoney: real().notNull().default(0),
  totalCredit: real().notNull().default(0),
  transactionsCount: wholeNumber().notNull().default(0),
  notes: text(),
  status: text<'open' | 'closed'>().notNull().default('open'),
  createdAt: insertedAt(),
  updatedAt: dateTime(),
})
export type CashRegister = typeof CashRegistersTable.$inferSelect
export type CashRegistersCompanion = UpdateRecord<typeof CashRegistersTable>

type CashEntry = 'deposit' | 'other_in' | 'repair_deposit'
type CashExit = 'expense' | 'withdrawal' | 'supplier' | 'other_out' | 'repair_refund'

/**
 * The category column takes entries and exits alike, so the writer has to keep it in step with
 * type: 'deposit' goes with 'in', 'expense' with 'out'.
 */
export const CashMovementsTable = table('cash_movements', {
  id: id(),
  cashRegisterId: wholeNumber().notNull(),
  type: text<'in' | 'out'>().notNull(),
  category: text<CashEntry | CashExit>().notNull(),
  amount: real().notNull(),
  reason: text(),
  reference: text(),
  userId: wholeNumber(),
  createdAt: insertedAt(),
})
export type CashMovement = typeof CashMovementsTable.$inferSelect
export type CashMovementsCompanion = UpdateRecord<typeof CashMovementsTable>
