/*
 * Turns a saved repair into the texts and picks that the form edits, and the edited form back into
 * a draft. openedForm also serves a new repair: called with nothing, it gives a blank form.
 * formFaults checks the two fields that must be filled in, and repairDraft reads amounts,
 * checklists and the promised day back from what was typed.
 */
import { amountFieldText, readAmountField } from '../../common/fieldFormat'
import type { Faults } from '../../ui/useForm'
import { accessoryChoices, checklistText, conditionChoices, readChecklist } from '../ChipChecklist'
import type { RepairDraft } from '../RepairDraft'
import { customerNameOf } from '../RepairJob'
import type { OpenedRepair } from './RepairFormScreen'

/** What the form holds, as its fields show it. */
export function openedForm({ job, unlockCode }: Partial<OpenedRepair> = {}) {
  // Without a job the fields fall back to blanks, save the device type, which starts as
  // 'Téléphone'. An estimate of 0 shows as an empty field, just like none.
  const repair = job?.repair
  return {
    customerId: repair?.customerId ?? null,
    customerName: job ? customerNameOf(job) : '',
    customerPhone: repair?.customerPhone ?? job?.customer?.phone ?? '',
    deviceType: repair?.deviceType ?? 'Téléphone',
    brand: repair?.brand ?? '',
    model: repair?.model ?? '',
    serialNumber: repair?.serialNumber ?? '',
    accessories: readChecklist(accessoryChoices, repair?.accessories ?? null),
    condition: readChecklist(conditionChoices, repair?.condition ?? null),
    unlockCode: unlockCode ?? '',
    problem: repair?.problem ?? '',
    diagnosis: repair?.diagnosis ?? '',
    estimatedPrice: repair?.estimatedPrice ? amountFieldText(Math.round(repair.estimatedPrice)) : '',
    advance: '',
    promisedAt: repair?.promisedAt ?? undefined,
    technicianId: repair?.technicianId ?? null,
    notes: repair?.notes ?? '',
  }
}
export type RepairForm = ReturnType<typeof openedForm>

export const formFaults = ({ customerName, problem }: RepairForm): Faults<RepairForm> => ({
  customerName: customerName.trim() ? undefined : 'Indiquez le client',
  problem: problem.trim() ? undefined : 'Décrivez la panne',
})

/** `keepsCode`: nobody has touched the code, or may. */
export function repairDraft(form: RepairForm, keepsCode: boolean): RepairDraft {
  // The advance is picked out so that `...texts` can't carry it into the draft. A field added to
  // the form goes there too, unless it is named here.
  const { accessories, condition, unlockCode, estimatedPrice, promisedAt, advance, ...texts } = form
  return {
    ...texts,
    accessories: checklistText(accessoryChoices, accessories),
    condition: checklistText(conditionChoices, condition),
    unlockCode: keepsCode ? undefined : unlockCode,
    estimatedPrice: readAmountField(estimatedPrice),
    promisedAt: promisedAt ? inTheEvening(promisedAt) : null,
  }
}

/** A device is promised for the end of its day. */
function inTheEvening(day: Date): Date {
  // This is 18:00 local time whatever hour the date held, so saving a promise again doesn't move
  // it.
  return new Date(day.getFullYear(), day.getMonth(), day.getDate(), 18)
}
