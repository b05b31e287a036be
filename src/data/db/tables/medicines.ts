/*
 * Defines the medical details that extend a product, and the reviews noted on products. In both
 * tables productId is unique, so a product has at most one row in each.
 */
import { boolean, dateTime, id, insertedAt, real, table, text, type UpdateRecord, wholeNumber } from '../columns'

/**
 * prescriptionList is never null: a medicine on no list is stored as 'none'.
 */
export const MedicinesTable = table('medicines', {
  id: id(),
  productId: wholeNumber().notNull().unique(),
  dci: text(),
  dosage: text(),
  form: text(),
  laboratory: text(),
  registrationNumber: text(),
  prescriptionList: text<'none' | 'list1' | 'list2' | 'narcotic'>().notNull().default('none'),
  storage: text<'ambient' | 'cold' | 'frozen' | 'protected'>().notNull().default('ambient'),
  reimbursable: boolean().notNull().default(false),
  referencePrice: real(),
  therapeuticClass: text(),
  posology: text(),
  createdAt: insertedAt(),
  updatedAt: dateTime(),
})
export type Medicine = typeof MedicinesTable.$inferSelect
export type MedicinesCompanion = UpdateRecord<typeof MedicinesTable>

/**
 * suggestedList takes its type from prescriptionList, so a new list value is added in one place.
 * Null is no suggestion at all, while 'none' is a suggestion in itself.
 */
export const ProductReviewsTable = table('product_reviews', {
  id: id(),
  productId: wholeNumber().notNull().unique(),
  reason: text<'import' | 'conflict'>().notNull().default('import'),
  suggestedList: text<Medicine['prescriptionList']>(),
  createdAt: insertedAt(),
})
export type ProductReview = typeof ProductReviewsTable.$inferSelect
export type ProductReviewsCompanion = UpdateRecord<typeof ProductReviewsTable>
