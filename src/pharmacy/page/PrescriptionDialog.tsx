import { useQuery } from '@tanstack/react-query'
import { FileCheck, FileText, ShieldCheck, User } from 'lucide-react'
import { requirePermission } from '../../auth/page/authorisePermission'
import type { Cart } from '../../cart/Cart'
import { PrescriptionListBadge } from '../../catalog/page/PrescriptionListBadge'
import { daysBetween } from '../../common/days'
import { foldSearchText } from '../../common/foldSearchText'
import { formatQuantity } from '../../common/format'
import { host } from '../../link/page/host'
import { useSubmission } from '../../link/page/useSubmission'
import { DateField } from '../../ui/DateField'
import { FormDialog } from '../../ui/FormDialog'
import { OvButton } from '../../ui/OvButton'
import { OvIconBadge } from '../../ui/OvIconBadge'
import { OvSuggestField } from '../../ui/OvSuggestField'
import { OvSwitch } from '../../ui/OvSwitch'
import { OvTextField } from '../../ui/OvTextField'
import { QuantityField } from '../../ui/QuantityField'
import { ResponsiveFieldRow } from '../../ui/ResponsiveFieldRow'
import { type Faults, textFields, useForm } from '../../ui/useForm'
import type { PrescriptionDraft } from '../PrescriptionDraft'
import { holdsNarcotic, type Schedules } from '../Schedules'

interface PrescriptionForm {
  patient: string
  prescriber: string
  info: string
  prescribedOn?: Date
  /** Of an exemption, its reason. */
  notes: string
  isExempted: boolean
  isRenewable: boolean
  renewals: string
  /** Once it has been tried to save, what is missing is said while it is typed. */
  isChecked: boolean
}

interface PrescriptionDialogProps {
  cart: Pick<Cart, 'key' | 'items' | 'prescription' | 'customerName'>
  /** What the cart holds that takes a prescription. */
  schedules: Schedules
  close: (draft?: PrescriptionDraft) => void
}

export function PrescriptionDialog({ cart, schedules, close }: PrescriptionDialogProps) {
  const { prescription: existing } = cart
  const parentId = existing?.parentId ?? null
  const isNarcotic = holdsNarcotic(schedules)
  const { form, change } = useForm(() => initialForm(cart, isNarcotic))
  const { busy, error, submit } = useSubmission()
  const { isExempted, isChecked, prescribedOn } = form
  const mayRenew = !isExempted && !isNarcotic && parentId === null
  const faults = faultsIn(form, mayRenew)
  const field = textFields(form, change, isChecked ? faults : {})
  const lines = cart.items.filter(line => schedules.has(line.productId))

  function save() {
    change({ isChecked: true })
    if (Object.keys(faults).length > 0) return
    submit(async () => {
      const reason = form.notes.trim()
      const action = `Sans ordonnance : ${lines.map(line => line.productName).join(', ')} (${reason})`
      if (isExempted && !(await requirePermission('pharmacy.no_prescription', action, cart.key))) return
      close({
        patientName: form.patient.trim(),
        prescriberName: isExempted ? null : form.prescriber.trim(),
        prescriberInfo: isExempted ? null : form.info.trim(),
        prescribedOn: isExempted ? null : (prescribedOn ?? null),
        exempted: isExempted,
        notes: reason,
        renewals: mayRenew && form.isRenewable ? Number(form.renewals) : 0,
        parentId: isExempted ? null : parentId,
      })
    })
  }

  return (
    <FormDialog
      title={isExempted ? 'Sans ordonnance' : parentId === null ? 'Ordonnance' : 'Renouvellement'}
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
          key="reason"
          label="Motif *"
          hint="Ex : urgence, médecin joint par téléphone"
          help="Le motif et le responsable qui autorise sont enregistrés."
          autoFocus
          {...field('notes')}
          data-testid="rx-reason"
        />
      ) : (
        <>
          <ResponsiveFieldRow>
            <PrescriberField {...field('prescriber')} info={form.info} change={change} />
            <OvTextField label="Spécialité ou établissement" {...field('info')} />
          </ResponsiveFieldRow>
          <ResponsiveFieldRow>
            <DateField
              label="Date de l'ordonnance *"
              value={prescribedOn}
              onChange={prescribedOn => change({ prescribedOn })}
              first={earliest(existing?.prescribedOn)}
              last={new Date()}
              error={isChecked ? faults.prescribedOn : undefined}
              help={prescribedOn && <AgeWarning of={prescribedOn} />}
              data-testid="rx-date"
            />
            <OvTextField label="Remarque" {...field('notes')} />
          </ResponsiveFieldRow>
        </>
      )}
      {mayRenew && (
        <div className="flex min-h-button items-start gap-4">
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
        </div>
      )}
      {isNarcotic ? (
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

function initialForm(cart: PrescriptionDialogProps['cart'], isNarcotic: boolean): PrescriptionForm {
  const { prescription, customerName } = cart
  const renewals = prescription?.renewals ?? 0
  return {
    patient: prescription?.patientName ?? customerName ?? '',
    prescriber: prescription?.prescriberName ?? '',
    info: prescription?.prescriberInfo ?? '',
    prescribedOn: prescription?.prescribedOn ?? new Date(),
    notes: prescription?.notes ?? '',
    isExempted: Boolean(prescription?.exempted) && !isNarcotic,
    isRenewable: renewals > 0,
    renewals: String(Math.max(1, renewals)),
    isChecked: false,
  }
}

function faultsIn(form: PrescriptionForm, mayRenew: boolean): Faults<PrescriptionForm> {
  const faults: Faults<PrescriptionForm> = {}
  const renewals = Number(form.renewals)
  if (!form.patient.trim()) faults.patient = 'Saisissez le nom du patient'
  if (form.isExempted) {
    if (!form.notes.trim()) faults.notes = 'Indiquez le motif'
    return faults
  }
  if (!form.prescriber.trim()) faults.prescriber = 'Saisissez le nom du prescripteur'
  if (!form.prescribedOn) faults.prescribedOn = "Choisissez la date de l'ordonnance"
  if (mayRenew && form.isRenewable && !(renewals >= 1 && renewals <= 12)) faults.renewals = '1 à 12'
  return faults
}

/** A renewal keeps the date of its prescription, however old it is. */
function earliest(prescribedOn?: Date | null): Date {
  const usual = new Date(new Date().getFullYear() - 2, 0, 1)
  return prescribedOn && prescribedOn < usual ? prescribedOn : usual
}

function AgeWarning({ of }: { of: Date }) {
  if (daysBetween(of, new Date()) < 91) return null
  return <span className="text-warn-ink">Plus de trois mois : vérifiez qu'elle est encore valable.</span>
}

interface PrescriberFieldProps {
  value: string
  onChange: (name: string) => void
  error?: string
  info: string
  change: (edit: Partial<PrescriptionForm>) => void
}

/** Proposes those of earlier prescriptions, and fills in where they work unless that has been typed. */
function PrescriberField({ info, change, ...field }: PrescriberFieldProps) {
  const { data: known = [] } = useQuery({
    queryKey: [['prescriptions'], 'prescribers'],
    queryFn: () => host.prescriptions.knownPrescribers(),
  })
  const typed = foldSearchText(field.value)
  const fitting = known.filter(({ name }) => typed && foldSearchText(name).includes(typed)).slice(0, 3)
  return (
    <OvSuggestField
      label="Prescripteur *"
      hint="Ex : Dr Aya Kouassi"
      autoCapitalize="words"
      {...field}
      suggestions={fitting.map(prescriber => ({
        value: prescriber.name,
        label: [prescriber.name, prescriber.info].filter(Boolean).join(' · '),
      }))}
      onPick={name => {
        const prescriber = known.find(known => known.name === name)
        change({ prescriber: name, info: info.trim() ? info : (prescriber?.info ?? '') })
      }}
      data-testid="rx-prescriber"
    />
  )
}
