/*
 * Defines prescriptions, their lines and the health profile of a customer. A prescription can be
 * tied to a sale, and its lines to sale lines, by ids that may be null. Patient and product names
 * are stored in the rows themselves, so they stay readable when the customer or product changes.
 */
import { boolean, dateTime, id, insertedAt, real, table, text, type UpdateRecord, wholeNumber } from '../columns'
import type { Medicine } from './medicines'

/**
 * prescribedOn may be null and is apart from createdAt, so a missing date must not be taken for
 * the day of entry.
 */
export const PrescriptionsTable = table('prescriptions', {
  id: id(),
  number: text().notNull().unique(),
  saleId: wholeNumber(),
  customerId: wholeNumber(),
  patientName: text().notNull(),
  prescriberName: text(),
  prescriberInfo: text(),
  prescribedOn: dateTime(),
  exempted: boolean().notNull().default(false),
  notes: text(),
  userId: wholeNumber(),
  validatedBy: wholeNumber(),
  renewals: wholeNumber().notNull().default(0),
  parentId: wholeNumber(),
  createdAt: insertedAt(),
})
export type Prescription = typeof PrescriptionsTable.$inferSelect
export type PrescriptionsCompanion = UpdateRecord<typeof PrescriptionsTable>

/**
 * The list is kept on the line, required and without a default, so moving a medicine to another
 * list later leaves past lines as they were.
 */
export const PrescriptionItemsTable = table('prescription_items', {
  id: id(),
  prescriptionId: wholeNumber().notNull(),
  saleItemId: wholeNumber(),
  productId: wholeNumber().notNull(),
  productName: text().notNull(),
  prescriptionList: text<Medicine['prescriptionList']>().notNull(),
  quantity: real().notNull(),
})
export type PrescriptionItem = typeof PrescriptionItemsTable.$inferSelect
export type PrescriptionItemsCompanion = UpdateRecord<typeof PrescriptionItemsTable>

/**
 * The unique customerId allows one profile a customer: a second insert fails, so an existing
 * profile has to be updated.
 */
export const PatientProfilesTable = table('patient_profiles', {
  id: id(),
  customerId: wholeNumber().notNull().unique(),
  birthDate: dateTime(),
  gender: text<'F' | 'M'>(),
  weight: real(),
  allergies: text(),
  conditions: text(),
  treatments: text(),
  doctor: text(),
  notes: text(),
  updatedAt: dateTime(),
})
export type PatientProfile = typeof PatientProfilesTable.$inferSelect
export type PatientProfilesCompanion = UpdateRecord<typeof PatientProfilesTable>
