import { demandRight } from '../../auth/host/demandRight'
import type { AppDatabase } from '../../data/db/AppDatabase'
import type { PrescriptionList } from '../PrescriptionList'
import { type PendingReview, ProductReviewService } from './ProductReviewService'

/** The review of imported products, in the back office and at the till. */
export class ReviewCalls {
  private readonly reviews: ProductReviewService

  constructor(db: AppDatabase) {
    this.reviews = new ProductReviewService(db)
  }

  pendingReviews(): PendingReview[] {
    return this.reviews.pendingReviews()
  }

  pendingReviewCount(): number {
    return this.reviews.pendingReviewCount()
  }

  /** Of these products and of the boxes that they come out of. */
  pendingAmong(productIds: number[]): PendingReview[] {
    return this.reviews.pendingAmong(productIds)
  }

  /** Null: none of them is a medicine. */
  applyReview(productIds: number[], list: PrescriptionList | null): void {
    const authoriserId = demandRight('pharmacy.dispense_listed')
    this.reviews.applyReview(productIds, list, authoriserId)
  }
}
