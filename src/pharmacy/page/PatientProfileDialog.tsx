/*
 * Edits a customer's patient record in a dialog. The profile that was read becomes a form of plain
 * text fields, a date and a gender; on saving, the form is compared with that same profile and
 * only the differences are sent. Changed allergies are first checked against the pharmacy's
 * medicines, and a refusal to keep unmatched ones returns to the form with nothing saved. The host
 * also receives the profile as it was read, and the dialog closes once it has answered.
 */
import { Save, TriangleAlert } from 'lucide-react'
import { parseQuantityText } from '../../common/fieldFormat'
import { formatQuantity } from '../../common/format'
import { trimmedOrNull } from '../../common/trimmedOrNull'
import { useTitleOf } from '../../customers/page/useCustomer'
import type { PatientProfile } from '../../data/db/tables'
import { host } from '../../link/page/host'
import { useSubmission } from '../../link/page/useSubmission'
import { DateField } from '../../ui/DateField'
import { FormDialog } from '../../ui/FormDialog'
import { OvSelect } from '../../ui/OvSelect'
import { OvTextArea } from '../../ui/OvTextArea'
import { OvTextField } from '../../ui/OvTextField'
import { QuantityField } from '../../ui/QuantityField'
import { showConfirmDialog } from '../../ui/showConfirmDialog'
import { useForm } from '../../ui/useForm'
import { allergiesOf } from '../AllergyMatch'
import type { PatientRecord } from '../host/PatientCalls'
import { patientGenders } from '../patientProfile'

/**
 * Blank is an empty string for text and weight, undefined for the date and null for the gender.
 * The weight stays as typed until it is saved.
 */
interface PatientForm {
  allergies: string
  birthDate?: Date
  gender: PatientProfile['gender']
  weight: string
  conditions: string
  treatments: string
  doctor: string
  notes: string
}

interface PatientProfileDialogProps {
  customerId: number
  /** As it has been read; null when the customer has none. */
  profile: PatientProfile | null
  close: () => void
}

/**
 * The null here is the one `patientForm` gives when no gender is known, so « Non précisé » is then
 * selected.
 */
const genders = [
  { value: null, label: 'Non précisé' },
  { value: 'F' as const, label: patientGenders.F },
  { value: 'M' as const, label: patientGenders.M },
]

export function PatientProfileDialog({ customerId, profile, close }: PatientProfileDialogProps) {
  const title = useTitleOf('Dossier patient', customerId)
  // Filled once from the profile; `patientForm` is called again on saving to get the starting
  // point back.
  const { form, change, field } = useForm(() => patientForm(profile))
  const { busy, error, submit } = useSubmission()
  // Bounds the birth date to 120 years back, and opens the picker 30 years back when none is set:
  // in 2025, from 1905, opening on 1995.
  const year = new Date().getFullYear()

  const save = () =>
    submit(async () => {
      // Must run before the question below, which depends on whether the allergies were touched.
      const edited = editedFields(patientForm(profile), form)
      // Untouched or cleared allergies are falsy and skip the question. Returning here ends the
      // submission without closing, so what was typed is kept and can be corrected.
      if (edited.allergies && !(await keepsUnheard(edited.allergies))) return
      await host.patients.saveProfile(customerId, edited, profile)
      close()
    })

  return (
    <FormDialog
      title={title}
      width={540}
      confirm="Enregistrer"
      confirmIcon={Save}
      submit={save}
      busy={busy}
      error={error}
      close={close}
      data-testid="patient-save"
    >
      <OvTextField
        label="Allergies"
        icon={TriangleAlert}
        hint="Ex : pénicilline, aspirine"
        help="Molécules ou familles, séparées par des virgules. Cherchées dans la molécule, la classe et le nom."
        {...field('allergies')}
        data-testid="patient-allergies"
      />
      <div className="flex gap-3">
        <DateField
          label="Date de naissance"
          value={form.birthDate}
          onChange={birthDate => change({ birthDate })}
          first={new Date(year - 120, 0, 1)}
          last={new Date()}
          initial={new Date(year - 30, 0, 1)}
          className="flex-1"
        />
        <OvSelect
          label="Sexe"
          value={form.gender}
          options={genders}
          onChange={gender => change({ gender })}
          className="flex-1"
        />
        <QuantityField label="Poids" unit="kg" {...field('weight')} className="w-27.5" />
      </div>
      <OvTextField label="Maladies suivies" hint="Ex : diabète, hypertension" {...field('conditions')} />
      <OvTextArea label="Traitements en cours" {...field('treatments')} />
      <OvTextField label="Médecin traitant" {...field('doctor')} />
      <OvTextField label="Remarque" {...field('notes')} />
    </FormDialog>
  )
}

/** Names the allergies that the till will never warn of: written otherwise, they may be found. */
async function keepsUnheard(allergies: string): Promise<boolean> {
  // Gives back the entries that match no medicine, so one unknown name among several is enough to
  // ask.
  const unheard = await host.patients.unheardAllergies(allergies)
  // Nothing to warn of counts as a yes.
  if (unheard.length === 0) return true
  return showConfirmDialog({
    title: 'La caisse ne préviendra pas',
    message: `Aucun médicament de la pharmacie ne contient : ${unheard.join(', ')}.\nÉcrivez la molécule ou la classe comme sur les fiches des médicaments.`,
    confirm: 'Enregistrer quand même',
    'data-testid': 'allergies-keep',
  })
}

/**
 * Used both to fill the form and to find what changed, so it must give the same text for the same
 * profile. Null, for a customer without a record, gives a blank form. The weight is tested against
 * null rather than for truth, so a 0 would still be shown.
 */
function patientForm(profile: PatientProfile | null): PatientForm {
  return {
    // New lines part them too, but have no place in the field.
    allergies: profile ? allergiesOf(profile).join(', ') : '',
    birthDate: profile?.birthDate ?? undefined,
    gender: profile?.gender ?? null,
    weight: profile?.weight == null ? '' : formatQuantity(profile.weight),
    conditions: profile?.conditions ?? '',
    treatments: profile?.treatments ?? '',
    doctor: profile?.doctor ?? '',
    notes: profile?.notes ?? '',
  }
}

/** Somebody else may be writing in the same record: what wasn't touched here is left to them. */
function editedFields(before: PatientForm, form: PatientForm): Partial<PatientRecord> {
  // An absent field means untouched, a null one means emptied. Clearing the doctor alone gives `{
  // doctor: null }` and leaves the rest of the record out.
  const edited: Partial<PatientRecord> = {}
  for (const name of ['allergies', 'conditions', 'treatments', 'doctor', 'notes'] as const) {
    if (form[name] !== before[name]) edited[name] = trimmedOrNull(form[name])
  }
  if (form.gender !== before.gender) edited.gender = form.gender
  // Compared as text, before parsing: the formatted weight left as it was isn't sent, even if
  // formatting had rounded it.
  if (form.weight !== before.weight) edited.weight = parseQuantityText(form.weight)
  // Dates are compared as objects: an untouched one is still the profile's own, while a new Date
  // for the same day counts as a change. A removed date is sent as null, since undefined would
  // look like no edit.
  if (form.birthDate !== before.birthDate) edited.birthDate = form.birthDate ?? null
  return edited
}
