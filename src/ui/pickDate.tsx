import { startOfDay } from '../common/days'
import { Calendar } from './Calendar'
import { OvButton } from './OvButton'
import { OvDialog } from './OvDialog'
import { showDialog } from './showDialog'

interface DateQuestion {
  title?: string
  /** First and last day that can be chosen. */
  first: Date
  last: Date
  initial: Date
}

/** Asks for a day, and answers it at midnight; nothing when the user left without choosing. */
export function pickDate({ title = 'Choisir une date', ...question }: DateQuestion): Promise<Date | undefined> {
  return showDialog<Date>(close => (
    <OvDialog title={title} onClose={close} actions={<OvButton label="Annuler" variant="ghost" action={close} />}>
      <Calendar {...question} from={startOfDay(question.initial)} onPick={close} />
    </OvDialog>
  ))
}
