import type { Cart } from '../../cart/Cart'
import type { Faults } from '../../ui/useForm'
import type { PrescriptionDraft } from '../PrescriptionDraft'

/** What is typed at the till for a prescription, or for serving without one. */
export interface PrescriptionForm {
  patient: string
  prescriber: string
  info: string
  prescribedOn?: Date
  /** Of an exemption, its reason. */
  notes: string
  isExempted: boolean
  isRenewable: boolean
  renewals: string
}

/** What the medicines of the cart allow. */
export interface PrescriptionTerms {
  isNarcotic: boolean
  /** The prescription that is being renewed. */
  parentId: number | null
}

export function prescriptionForm(
  { prescription, customerName }: Pick<Cart, 'prescription' | 'customerName'>,
  { isNarcotic }: PrescriptionTerms,
): PrescriptionForm {
  const renewals = prescription?.renewals ?? 0
  return {
    patient: prescription?.patientName || customerName || '',
    prescriber: prescription?.prescriberName ?? '',
    info: prescription?.prescriberInfo ?? '',
    prescribedOn: prescription?.prescribedOn ?? new Date(),
    notes: prescription?.notes ?? '',
    isExempted: Boolean(prescription?.exempted) && !isNarcotic,
    isRenewable: renewals > 0,
    renewals: String(Math.max(1, renewals)),
  }
}

export const mayBeRenewed = ({ isExempted }: PrescriptionForm, { isNarcotic, parentId }: PrescriptionTerms) =>
  !isExempted && !isNarcotic && parentId === null

export function prescriptionFaults(form: PrescriptionForm, terms: PrescriptionTerms): Faults<PrescriptionForm> {
  const { patient, prescriber, prescribedOn, notes, isExempted, isRenewable } = form
  const renewals = Number(form.renewals)
  const isCountWrong = mayBeRenewed(form, terms) && isRenewable && !(renewals >= 1 && renewals <= 12)
  const faults: Faults<PrescriptionForm> = {}
  if (!patient.trim()) faults.patient = 'Saisissez le nom du patient'
  if (isExempted && !notes.trim()) faults.notes = 'Indiquez le motif'
  if (!isExempted && !prescriber.trim()) faults.prescriber = 'Saisissez le nom du prescripteur'
  if (!isExempted && !prescribedOn) faults.prescribedOn = "Choisissez la date de l'ordonnance"
  if (isCountWrong) faults.renewals = '1 à 12'
  return faults
}

export function prescriptionDraft(form: PrescriptionForm, terms: PrescriptionTerms): PrescriptionDraft {
  const { prescribedOn = null, isExempted } = form
  const whenPrescribed = <T>(value: T) => (isExempted ? null : value)
  return {
    patientName: form.patient.trim(),
    prescriberName: whenPrescribed(form.prescriber.trim()),
    prescriberInfo: whenPrescribed(form.info.trim()),
    prescribedOn: whenPrescribed(prescribedOn),
    exempted: isExempted,
    notes: form.notes.trim(),
    renewals: mayBeRenewed(form, terms) && form.isRenewable ? Number(form.renewals) : 0,
    parentId: whenPrescribed(terms.parentId),
  }
}
