import type { PendingReview } from '../host/ProductReviewService'
import { listLabel, prescriptionListFromName } from '../PrescriptionList'
import { medicineSummaryLine } from '../ProductBundle'

/** What tells the product from others of its name: its medicine data or, without any, its category. */
export function reviewDetailLine({ medicine, categoryName }: PendingReview): string {
  return (medicine && medicineSummaryLine(medicine)) || categoryName || ''
}

/** The list that the imported file names, where the till's own record says another. */
export function reviewConflict({
  review,
  medicine,
}: PendingReview): { suggested: string; current: string } | undefined {
  if (review.reason !== 'conflict' || !review.suggestedList) return undefined
  return {
    suggested: listLabel(prescriptionListFromName(review.suggestedList)),
    current: listLabel(medicine && prescriptionListFromName(medicine.prescriptionList)),
  }
}
