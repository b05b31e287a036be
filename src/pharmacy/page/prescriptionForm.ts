import type { Cart } from '../../cart/Cart'
import { foldSearchText } from '../../common/foldSearchText'
import type { Faults } from '../../ui/useForm'
import type { Prescriber } from '../host/PrescriptionsRepository'
import type { PrescriptionDraft } from '../PrescriptionDraft'

/** What is typed at the till for a prescription, or for serving without one. */
export interface PrescriptionForm {
  patient: string
  prescriber: string
  /** Who was chosen last, with the speciality that this filled in. */
  chosen?: Prescriber
  /** The speciality, once somebody has typed it. */
  info?: string
  prescribedOn?: Date
  notes: string
  /** Of an exemption. */
  reason: string
  isExempted: boolean
  isRenewable: boolean
  renewals: string
  /** How many of these times are served today, the first one among them. */
  times: string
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
  const {
    renewals = 0,
    exempted = false,
    notes,
    prescriberName: name,
    prescriberInfo: info = null,
  } = prescription ?? {}
  return {
    patient: prescription?.patientName || customerName || '',
    prescriber: name ?? '',
    ...(prescription?.isInfoTyped ? { info: info ?? '' } : name && { chosen: { name, info } }),
    prescribedOn: prescription?.prescribedOn ?? new Date(),
    notes: (!exempted && notes) || '',
    reason: (exempted && notes) || '',
    isExempted: exempted && !isNarcotic,
    isRenewable: renewals > 0,
    renewals: String(Math.max(1, renewals)),
    times: String(prescription?.renewed?.times ?? 1),
  }
}

/** What a choice has filled in stays with the one who was chosen. */
export function specialityIn({ info, chosen, prescriber }: PrescriptionForm): string {
  const isChosen = chosen && foldSearchText(chosen.name) === foldSearchText(prescriber)
  return info ?? ((isChosen && chosen.info) || '')
}

/** What was typed stays, unless it was emptied. */
export const choosePrescriber = (chosen: Prescriber, { info }: PrescriptionForm): Partial<PrescriptionForm> => ({
  chosen,
  prescriber: chosen.name,
  info: info?.trim() ? info : undefined,
})

export const mayBeRenewed = ({ isExempted }: PrescriptionForm, { isNarcotic, parentId }: PrescriptionTerms) =>
  !isExempted && !isNarcotic && parentId === null

export function prescriptionFaults(form: PrescriptionForm, terms: PrescriptionTerms): Faults<PrescriptionForm> {
  const { patient, prescriber, prescribedOn, reason, isExempted, isRenewable } = form
  const renewals = Number(form.renewals)
  const times = Number(form.times)
  const isRenewed = mayBeRenewed(form, terms) && isRenewable
  const isCountWrong = isRenewed && !(renewals >= 1 && renewals <= 12)
  const faults: Faults<PrescriptionForm> = {}
  if (!patient.trim()) faults.patient = 'Saisissez le nom du patient'
  if (isExempted && !reason.trim()) faults.reason = 'Indiquez le motif'
  if (!isExempted && !prescriber.trim()) faults.prescriber = 'Saisissez le nom du prescripteur'
  if (!isExempted && !prescribedOn) faults.prescribedOn = "Choisissez la date de l'ordonnance"
  if (isCountWrong) faults.renewals = '1 à 12'
  else if (isRenewed && !(times >= 1 && times <= renewals + 1)) faults.times = `1 à ${renewals + 1}`
  return faults
}

/** The quantities are those of the listed medicines. */
export function prescriptionDraft(
  form: PrescriptionForm,
  terms: PrescriptionTerms,
  quantities: Map<number, number>,
): PrescriptionDraft {
  const patientName = form.patient.trim()
  if (form.isExempted) {
    return {
      ...{ patientName, prescriberName: null, prescriberInfo: null, prescribedOn: null, renewals: 0, parentId: null },
      exempted: true,
      exemptedQuantities: [...quantities],
      notes: form.reason.trim(),
    }
  }
  const isRenewed = mayBeRenewed(form, terms) && form.isRenewable
  const times = Number(form.times)
  return {
    patientName,
    prescriberName: form.prescriber.trim(),
    prescriberInfo: specialityIn(form).trim(),
    isInfoTyped: Boolean(form.info?.trim()),
    prescribedOn: form.prescribedOn ?? null,
    exempted: false,
    notes: form.notes.trim(),
    renewals: isRenewed ? Number(form.renewals) : 0,
    renewed: isRenewed && times > 1 ? { times, most: times } : undefined,
    parentId: terms.parentId,
  }
}
