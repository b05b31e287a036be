/*
 * Asks in a dialog which list a product belongs to, with a button for each entry of reviewAnswers.
 * The text above them either quotes the two lists that disagree or says that the list is missing.
 * Nothing is recorded here: the answer goes to the caller through close, which also serves for
 * closing without one.
 */
import { ClipboardCheck } from 'lucide-react'
import { OvButton } from '../../ui/OvButton'
import { OvDialog } from '../../ui/OvDialog'
import { OvIconBadge } from '../../ui/OvIconBadge'
import type { PendingReview } from '../host/ProductReviewService'
import { listLabel, type PrescriptionList } from '../PrescriptionList'
import { reviewAnswers } from './reviewAnswers'
import { reviewConflict, reviewDetailLine } from './reviewDetailLine'

interface ProductReviewRowProps {
  pending: PendingReview
  /** With null when the product is not a medicine, with nothing when it is not to be sold. */
  close: (answer?: PrescriptionList | null) => void
}

/** Asks at the till, before its first sale, which list an imported product belongs to. */
export function ProductReviewRow({ pending, close }: ProductReviewRowProps) {
  const detail = reviewDetailLine(pending)
  // When present, it holds both sides of the disagreement and selects the first of the two texts
  // below.
  const conflict = reviewConflict(pending)
  // Null and 'none' are both labelled as needing no prescription but remain separate answers. A
  // caller has to tell null from undefined, since a plain test for truth would take "not a
  // medicine" for no answer.
  return (
    <OvDialog
      title="Liste à vérifier"
      icon={<OvIconBadge icon={ClipboardCheck} hue="amber" tone="warn" size={52} />}
      width={440}
      onClose={() => close()}
      actions={<OvButton label="Ne pas vendre" variant="ghost" action={close} data-testid="review-cancel" />}
    >
      <div className="text-center">
        <div className="font-semibold wrap-anywhere text-strong">{pending.product.name}</div>
        {detail && <div className="body-13 text-muted">{detail}</div>}
        <p className="mt-3 text-pretty">
          {conflict
            ? `Le fichier importé indique « ${conflict.suggested} », la fiche de la caisse dit « ${conflict.current} ».`
            : "Ce produit a été importé sans sa liste. Indiquez-la une fois : la caisse s'en souviendra."}
        </p>
      </div>
      <div className="mt-4 flex flex-col gap-2">
        {reviewAnswers.map(({ list, key }) => (
          <OvButton
            key={key}
            label={`${listLabel(list)} (${list === null || list === 'none' ? 'sans ordonnance' : 'ordonnance'})`}
            variant="secondary"
            expand
            action={() => close(list)}
            data-testid={`review-${key}`}
          />
        ))}
      </div>
    </OvDialog>
  )
}
