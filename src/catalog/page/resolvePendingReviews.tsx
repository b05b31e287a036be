import { requirePermission } from '../../auth/page/authorisePermission'
import { host, startRecording } from '../../link/page/host'
import { showDialog } from '../../ui/showDialog'
import { listLabel, type PrescriptionList } from '../PrescriptionList'
import { ProductReviewRow } from './ProductReviewRow'

/**
 * Before these products are sold: asks for the list of each one still under review, or of the box that it comes out of.
 * False as soon as one remains without an answer; those given before hold.
 */
export async function resolvePendingReviews(productIds: number[]): Promise<boolean> {
  for (const pending of await host.reviews.pendingAmong(productIds)) {
    const { id, name } = pending.product
    const list = await showDialog<PrescriptionList | null>(close => (
      <ProductReviewRow pending={pending} close={close} />
    ))
    if (list === undefined) return false
    const recording = startRecording()
    const action = `${name} : ${listLabel(list)}`
    if (!(await requirePermission('pharmacy.dispense_listed', action, recording.key))) return false
    await recording.reviews.applyReview([id], list)
  }
  return true
}
