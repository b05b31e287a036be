/*
 * Gives all ticked products the same prescription list, or none, in one go. A click passes through
 * up to two gates before anything is recorded: a confirmation if there is something to warn of,
 * then the permission. Refusing either ends the attempt and leaves the selection as it was.
 */
import { requirePermission } from '../../auth/page/authorisePermission'
import { formatCount, plural } from '../../common/format'
import { useRecording } from '../../link/page/host'
import { useWork } from '../../link/page/useWork'
import { OvButton } from '../../ui/OvButton'
import { showChoiceDialog } from '../../ui/showChoiceDialog'
import { listLabel, type PrescriptionList } from '../PrescriptionList'
import { reviewAnswers } from './reviewAnswers'

interface ReviewAnswerBarProps {
  ids: number[]
  /** The names of those that a filter hides. */
  hidden: string[]
  /**
   * Called only once the review has been applied, so a failure leaves the ticks in place for
   * another try.
   */
  answered: () => void
}

/** One answer for all ticked products. */
export function ReviewAnswerBar({ ids, hidden, answered }: ReviewAnswerBarProps) {
  const recording = useRecording()
  // While `busy` is set the buttons have no action, so no second answer can start during the
  // recording.
  const { busy, run } = useWork()

  async function reviewSelected(list: PrescriptionList | null) {
    const subject = `${formatCount(ids.length)} produit${plural(ids.length)} : ${listLabel(list)}`
    // Asked for several products only: a single one given `null` or `none` raises no such warning.
    const isFreeForAll = ids.length > 1 && (list === null || list === 'none')
    const warnings = [isFreeForAll && freeSale, hidden.length > 0 && `Cochés, mais masqués : ${firstOf(hidden)}.`]
    const warning = warnings.filter(Boolean).join('\n')
    // Both warnings share one dialog, a line each. It comes before the permission, so nobody is
    // asked to authorise an answer that is then withdrawn.
    if (warning && !(await confirmAnswer(subject, warning))) return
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

const freeSale =
  "Ils se vendront tous sans ordonnance. Vérifiez qu'aucun médicament de liste I, II ou stupéfiant n'est coché."

/**
 * Six names are listed in full; seven become five "et 2 autres". The remainder is therefore at
 * least 2, and the plural always fits.
 */
const firstOf = (names: string[]) =>
  names.length > 6 ? `${names.slice(0, 5).join(', ')} et ${formatCount(names.length - 5)} autres` : names.join(', ')

/**
 * Only the second choice carries an answer, so going back counts as a refusal.
 */
const confirmAnswer = (title: string, warning: string) =>
  showChoiceDialog(
    title,
    [
      { label: 'Revoir la sélection', variant: 'ghost' },
      { label: 'Confirmer', answer: true, 'data-testid': 'review-confirm' },
    ],
    warning,
  )
