/*
 * Plans a duty period or edits an existing one. The form starts from the given period or from
 * tonight's usual night duty, and its handlers tie the fields together: choosing a kind may reset
 * the times, moving the start carries the end along, while the end moves alone. Saving hands the
 * whole form to the recording and closes once that has succeeded.
 */
import type { DutyPeriod } from '../../data/db/tables'
import { useRecording } from '../../link/page/host'
import { useSubmission } from '../../link/page/useSubmission'
import { FormDialog } from '../../ui/FormDialog'
import { OvFilterChip } from '../../ui/OvFilterChip'
import { OvSelect } from '../../ui/OvSelect'
import { OvTextField } from '../../ui/OvTextField'
import { namedOptions } from '../../ui/optionsOf'
import { useForm } from '../../ui/useForm'
import { DutyKind, dutyKindFromName } from '../DutyKind'
import { dutyTimes } from '../dutyTimes'
import { DateTimeField } from './DateTimeField'

interface DutyForm {
  kind: DutyKind
  startsAt: Date
  endsAt: Date
  /**
   * Null when nobody is named, which is an option of its own in the list.
   */
  userId: number | null
  notes: string
}

interface DutyPeriodDialogProps {
  /** None to plan a new one. */
  period?: DutyPeriod
  /** Who may be in charge. */
  users: { id: number; name: string }[]
  close: () => void
}

export function DutyPeriodDialog({ period, users, close }: DutyPeriodDialogProps) {
  const { form, change, field } = useForm<DutyForm>(() => (period ? formOf(period, users) : tonight()))
  const recording = useRecording()
  const { busy, error, submit } = useSubmission()
  const { kind, startsAt, endsAt } = form
  // The days on offer follow the chosen start: for one in 2025 they run from 1 January 2024 to 31
  // December 2027. Months count from 0, hence the 11.
  const year = startsAt.getFullYear()
  const range = { first: new Date(year - 1, 0, 1), last: new Date(year + 2, 11, 31) }

  // A new period takes the usual times of the chosen kind. An existing one keeps its own, so that
  // correcting the kind doesn't overwrite hours that were already set.
  const chooseKind = (kind: DutyKind) => change(period ? { kind } : { kind, ...dutyTimes(kind, form) })
  /** The period stays as long as it was. */
  const moveStart = (moment: Date) =>
    change({ startsAt: moment, endsAt: new Date(endsAt.getTime() + moment.getTime() - startsAt.getTime()) })
  const save = () =>
    submit(async () => {
      // The id is undefined for a new period, which is how saving tells planning from editing.
      await recording.duty.save(form, period?.id)
      close()
    })

  return (
    <FormDialog
      title={period ? 'Garde' : 'Planifier une garde'}
      width={490}
      confirm="Enregistrer"
      submit={save}
      busy={busy}
      error={error}
      close={close}
      data-testid="duty-save"
    >
      <div className="flex flex-wrap gap-2">
        {(Object.keys(DutyKind) as DutyKind[]).map(choice => (
          <OvFilterChip
            key={choice}
            label={DutyKind[choice]}
            selected={choice === kind}
            action={() => chooseKind(choice)}
          />
        ))}
      </div>
      <DateTimeField label="Début" value={startsAt} onChange={moveStart} {...range} data-testid="duty-start" />
      <DateTimeField
        label="Fin"
        value={endsAt}
        onChange={endsAt => change({ endsAt })}
        {...range}
        data-testid="duty-end"
      />
      <OvSelect
        label="Responsable"
        value={form.userId}
        options={[{ value: null, label: 'Non précisé' }, ...namedOptions(users)]}
        onChange={userId => change({ userId })}
      />
      <OvTextField label="Note" {...field('notes')} data-testid="duty-notes" />
    </FormDialog>
  )
}

/**
 * A function rather than a constant, so that the times are worked out when a dialog needs them and
 * not once when the module loads.
 */
const tonight = (): DutyForm => ({ kind: 'night', ...dutyTimes('night'), userId: null, notes: '' })

function formOf({ kind, startsAt, endsAt, userId, notes }: DutyPeriod, users: { id: number }[]): DutyForm {
  // A person who isn't among the offered users would match no option of the select, so the form
  // starts with nobody named, and saving then sends null.
  const isOffered = users.some(({ id }) => id === userId)
  return { kind: dutyKindFromName(kind), startsAt, endsAt, userId: isOffered ? userId : null, notes: notes ?? '' }
}
