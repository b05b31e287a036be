/*
 * Asks for the prescription that goes with the cart's listed medicines, or for the reason to do
 * without one. The cart and its schedules set the terms, which steer the starting form, the faults
 * and the final draft alike. Saving goes from faults to draft, then, for an exemption, to a
 * permission request, and closes with the draft only when all have passed. While a renewable
 * prescription is typed, the host is asked whether the same paper is already known. The cart
 * itself isn't changed here: the caller gets the draft.
 */
import { useQuery } from '@tanstack/react-query'
import { FileCheck, FileText, ShieldCheck, User } from 'lucide-react'
import { useState } from 'react'
import { requirePermission } from '../../auth/page/authorisePermission'
import { type Cart, type CartLine, quantitiesByProduct } from '../../cart/Cart'
import { PrescriptionListBadge } from '../../catalog/page/PrescriptionListBadge'
import { daysBetween } from '../../common/days'
import { formatQuantity } from '../../common/format'
import { host } from '../../link/page/host'
import { useSubmission } from '../../link/page/useSubmission'
import { DateField } from '../../ui/DateField'
import { FormDialog } from '../../ui/FormDialog'
import { OvButton } from '../../ui/OvButton'
import { OvIconBadge } from '../../ui/OvIconBadge'
import { OvSwitch } from '../../ui/OvSwitch'
import { OvTextField } from '../../ui/OvTextField'
import { QuantityField } from '../../ui/QuantityField'
import { ResponsiveFieldRow } from '../../ui/ResponsiveFieldRow'
import { textFields, useForm } from '../../ui/useForm'
import type { PrescriptionDraft } from '../PrescriptionDraft'
import { holdsNarcotic, type Schedules } from '../Schedules'
import { PrescriberField } from './PrescriberField'
import {
  choosePrescriber,
  mayBeRenewed,
  type PrescriptionForm,
  prescriptionDraft,
  prescriptionFaults,
  prescriptionForm,
  specialityIn,
} from './prescriptionForm'

interface PrescriptionDialogProps {
  cart: Pick<Cart, 'key' | 'items' | 'prescription' | 'customerName'>
  /** What the cart holds that takes a prescription. */
  schedules: Schedules
  /** The prescription to be renewed can't be served again: this is another one. */
  isRenewalSpent: boolean
  /**
   * Receives the draft once everything is settled; no draft means that the dialog was left without
   * a result.
   */
  close: (draft?: PrescriptionDraft) => void
}

export function PrescriptionDialog({ cart, schedules, isRenewalSpent, close }: PrescriptionDialogProps) {
  // Fixed by the cart and not by what is typed. A null `parentId` means a new prescription,
  // anything else a renewal, which also shows in the title.
  const terms = { isNarcotic: holdsNarcotic(schedules), parentId: cart.prescription?.parentId ?? null }
  const { form, change } = useForm(() => prescriptionForm(cart, terms))
  // What is missing is said once it has been tried to save, then as it is typed.
  const [isChecked, setChecked] = useState(false)
  const { busy, error, submit } = useSubmission()
  // Worked out at each render from the current form, so it is up to date when `save` reads it.
  const faults = prescriptionFaults(form, terms)
  // Faults stay hidden until the first attempt, but exist before it: `save` tests `faults`, not
  // what is shown.
  const field = textFields(form, change, isChecked ? faults : {})
  // Lines without a schedule are left out everywhere below: in the list shown, the quantities of
  // the draft and the permission request.
  const lines = cart.items.filter(line => schedules.has(line.productId))
  const { isExempted } = form

  function save() {
    // Comes before the return: a refused attempt is exactly when the faults must appear.
    setChecked(true)
    if (Object.keys(faults).length > 0) return
    submit(async () => {
      // The quantities are those of the listed lines, added up by product and frozen in the draft
      // as they are at this moment.
      const draft = prescriptionDraft(form, terms, quantitiesByProduct({ items: lines }))
      // An ordinary prescription closes at once. For an exemption the permission is awaited first,
      // and a refusal keeps the dialog open with what was typed.
      if (!isExempted || (await authoriseExemption(lines, draft, cart.key))) close(draft)
    })
  }

  // The exemption swaps the prescription's fields for a reason; patient and form state are kept
  // when switching back. With a narcotic the switch isn't offered at all. The number of months is
  // asked when a line has more than one unit, and stays visible while `times` isn't « 1 », so that
  // such a value can't remain set out of sight after the quantities have dropped.
  return (
    <FormDialog
      title={isExempted ? 'Sans ordonnance' : terms.parentId === null ? 'Ordonnance' : 'Renouvellement'}
      icon={<OvIconBadge icon={FileText} hue="officine" size={40} />}
      width={520}
      confirm={isExempted ? 'Autoriser' : "Enregistrer l'ordonnance"}
      confirmIcon={isExempted ? ShieldCheck : FileCheck}
      submit={save}
      busy={busy}
      error={error}
      close={close}
      data-testid="rx-save"
    >
      {isRenewalSpent && (
        <p className="body-13 text-warn-ink">Cette ordonnance ne peut plus être renouvelée : saisissez la nouvelle.</p>
      )}
      <ListedLines lines={lines} schedules={schedules} />
      <OvTextField
        label="Nom du patient *"
        icon={User}
        autoCapitalize="words"
        autoFocus={!form.patient}
        {...field('patient')}
        data-testid="rx-patient"
      />
      {isExempted ? (
        <OvTextField
          label="Motif *"
          hint="Ex : urgence, médecin joint par téléphone"
          help="Le motif et le responsable qui autorise sont enregistrés."
          autoFocus
          {...field('reason')}
          data-testid="rx-reason"
        />
      ) : (
        <PrescriptionFields form={form} change={change} field={field} isChecked={isChecked} />
      )}
      {mayBeRenewed(form, terms) && <TypedBefore form={form} lines={lines} />}
      {mayBeRenewed(form, terms) && (
        <div className="flex min-h-button flex-wrap items-start gap-4">
          <OvSwitch
            label="Renouvelable"
            checked={form.isRenewable}
            onChange={isRenewable => change({ isRenewable })}
            data-testid="rx-renewable"
          />
          {form.isRenewable && (
            <QuantityField
              aria-label="Nombre de renouvellements"
              whole
              unit="fois"
              className="w-30"
              {...field('renewals')}
              data-testid="rx-renewals"
            />
          )}
          {form.isRenewable && (form.times !== '1' || lines.some(({ quantity }) => quantity > 1)) && (
            <QuantityField label="Servie aujourd’hui pour" whole unit="mois" className="w-44" {...field('times')} />
          )}
        </div>
      )}
      {terms.isNarcotic ? (
        <p className="body-13 text-error-text">Stupéfiant : l'ordonnance est obligatoire, sans exception.</p>
      ) : (
        <OvButton
          label={isExempted ? 'Saisir une ordonnance' : 'Délivrer sans ordonnance…'}
          variant="ghost"
          size="small"
          className="self-start"
          action={() => change({ isExempted: !isExempted })}
          data-testid="rx-exempt"
        />
      )}
    </FormDialog>
  )
}

/**
 * Warns that this paper seems to be in the register already, which would count its renewals twice.
 * It informs without blocking the save.
 */
function TypedBefore({ form, lines }: { form: PrescriptionForm; lines: CartLine[] }) {
  const { patient, prescriber, prescribedOn } = form
  // Trimmed, so a trailing space neither changes the key nor starts another search. The date may
  // still be undefined despite the `!`; that is harmless because the query is then disabled.
  const paper = { patientName: patient.trim(), prescriberName: prescriber.trim(), prescribedOn: prescribedOn! }
  const productIds = lines.map(line => line.productId)
  // Waits for the patient, the prescriber and the date, since a part of them wouldn't tell one
  // paper from another. Every change to them, or to the products, is a new key and so a new
  // search.
  const { data: before } = useQuery({
    queryKey: [['prescriptions', 'sales', 'returns'], 'typedBefore', paper, productIds],
    queryFn: () => host.prescriptions.typedBefore(paper, productIds),
    enabled: Boolean(paper.patientName && paper.prescriberName && prescribedOn),
  })
  // Covers a query that is disabled or still running as well as a paper not found.
  if (!before) return null
  // With 2 left, the text sends the user to « Ordonnances » to renew there; with 0 it says that
  // the renewals have all been served.
  const left = before.left > 0 ? `${before.left} à renouveler, sous « Ordonnances »` : 'ses renouvellements sont servis'
  return (
    <p className="body-13 text-warn-ink">
      Déjà saisie ({before.number}) : {left}.
    </p>
  )
}

/**
 * Names every listed product and the draft's notes in the request, so whoever authorises sees what
 * it is about. It has to come after the draft is made, whose notes it quotes. The result decides
 * whether the dialog closes.
 */
function authoriseExemption(lines: CartLine[], { notes }: PrescriptionDraft, key: string): Promise<boolean> {
  const names = lines.map(line => line.productName).join(', ')
  return requirePermission('pharmacy.no_prescription', `Sans ordonnance : ${names} (${notes})`, key)
}

/**
 * Keyed by position, which suits rows that hold no state. A product without an entry in
 * `schedules` would get a null list.
 */
function ListedLines({ lines, schedules }: { lines: CartLine[]; schedules: Schedules }) {
  return (
    <ul className="flex flex-col gap-1.5 text-strong">
      {lines.map((line, index) => (
        <li key={index} className="flex items-center gap-2">
          <span className="min-w-0 truncate">
            {formatQuantity(line.quantity)} × {line.productName}
          </span>
          <PrescriptionListBadge list={schedules.get(line.productId) ?? null} />
        </li>
      ))}
    </ul>
  )
}

/**
 * The form stays with the dialog, so switching to the exemption and back loses nothing.
 * `isChecked` is needed beside `field` because the date isn't a text field and works out its own
 * error.
 */
interface PrescriptionFieldsProps {
  form: PrescriptionForm
  change: (edit: Partial<PrescriptionForm>) => void
  field: ReturnType<typeof textFields<PrescriptionForm>>
  isChecked: boolean
}

/** Who wrote it and when. */
function PrescriptionFields({ form, change, field, isChecked }: PrescriptionFieldsProps) {
  // Focus goes to the prescriber when the patient is already known, otherwise to the patient field
  // above. Picking a known prescriber passes through `choosePrescriber` with the current form,
  // since it may touch more than the name.
  const { prescribedOn } = form
  return (
    <>
      <ResponsiveFieldRow>
        <PrescriberField
          autoFocus={Boolean(form.patient)}
          {...field('prescriber')}
          onPick={known => change(choosePrescriber(known, form))}
        />
        <OvTextField
          label="Spécialité ou établissement"
          value={specialityIn(form)}
          onChange={info => change({ info })}
        />
      </ResponsiveFieldRow>
      <ResponsiveFieldRow>
        <DateField
          label="Date de l'ordonnance *"
          value={prescribedOn}
          onChange={prescribedOn => change({ prescribedOn })}
          first={earliestDay(prescribedOn)}
          last={new Date()}
          help={prescribedOn && isOld(prescribedOn) && <OldPrescription />}
          error={isChecked && !prescribedOn ? "Choisissez la date de l'ordonnance" : undefined}
          data-testid="rx-date"
        />
        <OvTextField label="Remarque" {...field('notes')} />
      </ResponsiveFieldRow>
    </>
  )
}

/** Two years back at least; a renewal keeps the date of its prescription, however old it is. */
function earliestDay(prescribedOn?: Date): Date {
  // The first of January two years ago: in 2025, 1 January 2023. A renewal dated 10 June 2022
  // moves the limit back to that day, as its own date would otherwise lie outside the range of the
  // field.
  const usual = new Date(new Date().getFullYear() - 2, 0, 1)
  return prescribedOn && prescribedOn < usual ? prescribedOn : usual
}

/**
 * 90 days still pass without a word, 91 bring up the warning. It is a help text and not a fault,
 * so the prescription can be saved all the same.
 */
const isOld = (prescribedOn: Date) => daysBetween(prescribedOn, new Date()) > 90

const OldPrescription = () => (
  <span className="text-warn-ink">Plus de trois mois : vérifiez qu'elle est encore valable.</span>
)
