/*
 * Defines insurance cover from the insurer down to its bills and payments. A patient insurance
 * holds the terms of one customer with one insurer, a sale coverage records the part of a sale
 * that the insurer bears, and its items split that part over the sale lines. A coverage starts as
 * pending and joins a bill through billId; payments then point to the bill. Returned and rejected
 * amounts have their own columns, so the first amount can stay as it was.
 */
import { boolean, dateTime, id, insertedAt, real, table, text, type UpdateRecord, wholeNumber } from '../columns'

/**
 * Rates are percentages, not fractions: the default of 70 on a base of 1000 gives 700. Where
 * usesReferencePrice is set, remember that referencePrice in medicines may be null.
 */
export const InsurersTable = table('insurers', {
  id: id(),
  name: text().notNull(),
  shortName: text(),
  kind: text<'cmu' | 'mutual' | 'private' | 'company' | 'other'>().notNull().default('private'),
  defaultRate: real().notNull().default(70),
  scope: text<'reimbursable' | 'medicines' | 'all'>().notNull().default('reimbursable'),
  usesReferencePrice: boolean().notNull().default(false),
  requiresVoucher: boolean().notNull().default(false),
  contactName: text(),
  phone: text(),
  email: text(),
  address: text(),
  paymentTermDays: wholeNumber().notNull().default(30),
  notes: text(),
  isActive: boolean().notNull().default(true),
  createdAt: insertedAt(),
  updatedAt: dateTime(),
})
export type Insurer = typeof InsurersTable.$inferSelect
export type InsurersCompanion = UpdateRecord<typeof InsurersTable>

/**
 * rate and the two ceilings may be null, which has to be told from 0: a ceiling of 0 would cover
 * nothing, so test for null and not for a falsy value. Priority starts at 1 and is not unique, so
 * two insurances of a customer can tie and a sort needs a second key.
 */
export const PatientInsurancesTable = table('patient_insurances', {
  id: id(),
  customerId: wholeNumber().notNull(),
  insurerId: wholeNumber().notNull(),
  memberNumber: text(),
  holderName: text(),
  relation: text<'self' | 'spouse' | 'child' | 'other'>().notNull().default('self'),
  rate: real(),
  saleCeiling: real(),
  yearCeiling: real(),
  validUntil: dateTime(),
  priority: wholeNumber().notNull().default(1),
  isActive: boolean().notNull().default(true),
  createdAt: insertedAt(),
  updatedAt: dateTime(),
})
export type PatientInsurance = typeof PatientInsurancesTable.$inferSelect
export type PatientInsurancesCompanion = UpdateRecord<typeof PatientInsurancesTable>

/**
 * memberNumber, holderName and rate are held here as well as in patient_insurances, so a later
 * edit of the insurance leaves past coverages as they were. The status has no value for paid: that
 * is to be found through the bill.
 */
export const SaleCoveragesTable = table('sale_coverages', {
  id: id(),
  saleId: wholeNumber().notNull(),
  insurerId: wholeNumber().notNull(),
  patientInsuranceId: wholeNumber(),
  customerId: wholeNumber(),
  patientName: text().notNull(),
  memberNumber: text(),
  holderName: text(),
  voucherNumber: text(),
  rate: real().notNull(),
  baseAmount: real().notNull(),
  amount: real().notNull(),
  returnedAmount: real().notNull().default(0),
  rejectedAmount: real().notNull().default(0),
  rejectReason: text(),
  status: text<'pending' | 'billed' | 'cancelled'>().notNull().default('pending'),
  billId: wholeNumber(),
  createdAt: insertedAt(),
})
export type SaleCoverage = typeof SaleCoveragesTable.$inferSelect
export type SaleCoveragesCompanion = UpdateRecord<typeof SaleCoveragesTable>

/**
 * returnedAmount exists on the line and on the coverage, so a return has to update both for the
 * sums to agree. A rejection has no column here and is known for the whole coverage only.
 */
export const SaleCoverageItemsTable = table('sale_coverage_items', {
  id: id(),
  coverageId: wholeNumber().notNull(),
  saleItemId: wholeNumber().notNull(),
  productName: text().notNull(),
  quantity: real().notNull(),
  baseAmount: real().notNull(),
  amount: real().notNull(),
  returnedAmount: real().notNull().default(0),
})
export type SaleCoverageItem = typeof SaleCoverageItemsTable.$inferSelect
export type SaleCoverageItemsCompanion = UpdateRecord<typeof SaleCoverageItemsTable>

/**
 * Neither a total nor a paid state is stored. The total comes from the coverages that carry this
 * billId, and what is still due from the insurer_payments of the bill.
 */
export const InsurerBillsTable = table('insurer_bills', {
  id: id(),
  number: text().notNull().unique(),
  insurerId: wholeNumber().notNull(),
  periodFrom: dateTime().notNull(),
  periodTo: dateTime().notNull(),
  status: text<'draft' | 'sent'>().notNull().default('draft'),
  sentAt: dateTime(),
  dueDate: dateTime(),
  notes: text(),
  userId: wholeNumber(),
  createdAt: insertedAt(),
})
export type InsurerBill = typeof InsurerBillsTable.$inferSelect
export type InsurerBillsCompanion = UpdateRecord<typeof InsurerBillsTable>

/**
 * insurerId repeats the one on the bill and has to match it. The method is stored as the French
 * label itself, so rewording one means converting the stored rows too. paidOn is apart from
 * createdAt, so a payment can be entered after the day it was made.
 */
export const InsurerPaymentsTable = table('insurer_payments', {
  id: id(),
  billId: wholeNumber().notNull(),
  insurerId: wholeNumber().notNull(),
  amount: real().notNull(),
  method: text<'Virement' | 'Chèque' | 'Mobile Money' | 'Espèces'>().notNull().default('Virement'),
  reference: text(),
  paidOn: dateTime().notNull(),
  userId: wholeNumber(),
  createdAt: insertedAt(),
})
export type InsurerPayment = typeof InsurerPaymentsTable.$inferSelect
export type InsurerPaymentsCompanion = UpdateRecord<typeof InsurerPaymentsTable>
