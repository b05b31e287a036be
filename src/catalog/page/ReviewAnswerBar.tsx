import { requirePermission } from '../../auth/page/authorisePermission'
import { formatCount, plural } from '../../common/format'
import { useRecording } from '../../link/page/host'
import { useWork } from '../../link/page/useWork'
import { OvButton } from '../../ui/OvButton'
import { showChoiceDialog } from '../../ui/showChoiceDialog'
import { listLabel, type PrescriptionList } from '../PrescriptionList'
import { reviewAnswers } from './reviewAnswers'

/** One answer for all ticked products. */
export function ReviewAnswerBar({ ids, answered }: { ids: number[]; answered: () => void }) {
  const recording = useRecording()
  const { busy, run } = useWork()

  async function reviewSelected(list: PrescriptionList | null) {
    const subject = `${formatCount(ids.length)} produit${plural(ids.length)} : ${listLabel(list)}`
    const isFreeForAll = ids.length > 1 && (list === null || list === 'none')
    if (isFreeForAll && !(await confirmFreeSale(subject))) return
    if (!(await requirePermission('pharmacy.dispense_listed', subject, recording.key))) return
    await run(() => recording.reviews.applyReview(ids, list).then(answered))
  }

  return (
    <div className="flex flex-wrap items-center gap-2 rounded-card border border-card bg-surface px-4 py-2.5">
      <span className="mr-1 font-semibold tabular-nums">
        {formatCount(ids.length)} coché{plural(ids.length)} :
      </span>
      {reviewAnswers.map(({ list, key }) => (
        <OvButton
          key={key}
          label={listLabel(list)}
          variant="secondary"
          size="small"
          action={busy ? undefined : () => reviewSelected(list)}
          data-testid={`review-bulk-${key}`}
        />
      ))}
    </div>
  )
}

const confirmFreeSale = (title: string) =>
  showChoiceDialog(
    title,
    [
      { label: 'Revoir la sélection', variant: 'ghost' },
      { label: 'Confirmer', answer: true, 'data-testid': 'review-confirm' },
    ],
    "Ils se vendront tous sans ordonnance. Vérifiez qu'aucun médicament de liste I, II ou stupéfiant n'est coché.",
  )
