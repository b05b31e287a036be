/*
 * Adds or edits the insurance contract of a patient. openedForm fills the fields from the
 * contract, or with defaults for a new one, and save checks them, turns texts into numbers and
 * compares the result with the contract that came before. If the member number alone was corrected
 * for the same insurer, isForSalesToo may ask whether sales not yet sent should take the new
 * number too. Only after that answer is the contract written, together with the decision, and its
 * id handed to whoever opened the dialog.
 */
import { Shield } from 'lucide-react'
import { amountFieldText, parseAmountText, parseQuantityText } from '../../common/fieldFormat'
import { formatQuantity, plural } from '../../common/format'
import { roundHalfAway } from '../../common/roundHalfAway'
import type { PatientInsurance } from '../../data/db/tables'
import { host, useRecording } from '../../link/page/host'
import { useSubmission } from '../../link/page/useSubmission'
import { AmountField } from '../../ui/AmountField'
import { DateField } from '../../ui/DateField'
import { FormDialog } from '../../ui/FormDialog'
import { OvButton } from '../../ui/OvButton'
import { OvSelect } from '../../ui/OvSelect'
import { OvTextField } from '../../ui/OvTextField'
import { optionsOf } from '../../ui/optionsOf'
import { ResponsiveFieldRow } from '../../ui/ResponsiveFieldRow'
import { showChoiceDialog } from '../../ui/showChoiceDialog'
import { showDialog } from '../../ui/showDialog'
import { differing, useForm } from '../../ui/useForm'
import { insurerDisplayName, insurerKindOf } from '../insurers'
import { type PatientContract, patientRelationLabels, validateCoverageRate } from '../PatientContract'
import { showInsurerFormDialog } from './InsurerFormDialog'
import { useTitleOf } from './useCustomer'
import { useInsurers } from './useInsurers'

interface ContractFormProps {
  customerId: number
  edited?: PatientContract
  /** Of a new one: 1 is the main insurance, 2 comes after it. */
  priority?: number
}

/** Gives the id of the contract that was saved; nothing when the user left without saving. */
export const showPatientInsuranceDialog = (asked: ContractFormProps) =>
  showDialog<number>(close => <PatientInsuranceFormDialog {...asked} close={close} />)

const ranks = [
  { value: 1, label: 'Principale' },
  { value: 2, label: 'Complémentaire' },
]

type DialogProps = ContractFormProps & { close: (savedId?: number) => void }

/**
 * The priority counts for a new contract only; an edited one opens with the rank it was stored
 * with, even when the caller leaves the default of 1.
 */
function PatientInsuranceFormDialog({ customerId, edited, priority = 1, close }: DialogProps) {
  const title = useTitleOf(edited ? 'Assurance du patient' : 'Ajouter une assurance', customerId)
  const recording = useRecording()
  const { data: insurers = [] } = useInsurers()
  const { form, change, field, faults, setFaults } = useForm(() => openedForm(priority, edited))
  const { busy, error, submit } = useSubmission()
  // Inactive insurers are not offered, except the one the form holds now, or an older contract
  // would open with its insurer missing. With 1 active and 2 and 3 inactive, a contract with 2
  // offers 1 and 2; once the user picks 1, insurer 2 drops out of the list as well.
  const offered = insurers.filter(({ id, isActive }) => isActive || id === form.insurerId)
  // Undefined until an insurer is chosen and the list has loaded, so the label and the rate hint
  // that use it have to do without.
  const insurer = offered.find(({ id }) => id === form.insurerId)
  // Bounds the validity date: from the start of last year to the start of the tenth year from now,
  // with the end of the current year proposed. Months count from 0 in Date, hence the 11 for
  // December.
  const year = new Date().getFullYear()

  async function addMissingInsurer() {
    // Leaving that dialog without saving gives undefined, and the insurer chosen before stays.
    // Otherwise the new id is selected at once, while its option appears when useInsurers delivers
    // the insurer.
    const insurerId = await showInsurerFormDialog()
    if (insurerId !== undefined) change({ insurerId })
  }

  function save() {
    // A blank rate is a valid answer: it is saved as null, meaning that the contract states none
    // of its own, and the field shows the insurer's usual rate as a hint. That is why the check
    // below runs only when something was typed.
    const rate = form.rate.trim() ? parseQuantityText(form.rate) : null
    const found = {
      insurerId: form.insurerId === null ? "Choisissez l'assureur" : undefined,
      memberNumber: form.memberNumber.trim() ? undefined : 'Le numéro est requis',
      rate: form.rate.trim() ? validateCoverageRate(rate) : undefined,
    }
    setFaults(found)
    if (found.insurerId || found.memberNumber || found.rate) return
    // The form has undefined for a contract without an end date where the record has null. The
    // default turns it back, so that comparing an untouched date finds null on both sides.
    const { insurerId, saleCeiling, yearCeiling, validUntil = null, ...values } = form
    submit(async () => {
      const ceilings = { saleCeiling: parseAmountText(saleCeiling), yearCeiling: parseAmountText(yearCeiling) }
      // insurerId! holds because a null insurer was reported as a fault and returned before this
      // point.
      const draft = { ...values, ...ceilings, insurerId: insurerId!, rate, validUntil }
      // The office may be changing the contract that is renewed at the till.
      const changes = edited ? differing(draft, edited.insurance) : draft
      // What the member number is compared with: the opened contract for an edit, and for a new
      // one whatever contract the host finds as its forerunner for this customer. There may be
      // none.
      const former = edited?.insurance ?? (await host.insurance.formerContract({ ...draft, customerId }))
      const correctsSales = await isForSalesToo(draft, former)
      // The question was left without an answer. Nothing has been written yet, so stopping here
      // keeps the form open and the contract as it was.
      if (correctsSales === undefined) return
      // The customer is not a field of the form, so the id is added to the changes here. An
      // undefined contract id makes this a new contract.
      close(await recording.insurance.saveContract({ ...changes, customerId }, edited?.insurance.id, correctsSales))
    })
  }

  return (
    <FormDialog
      title={title}
      width={560}
      confirm="Enregistrer"
      submit={save}
      busy={busy}
      error={error}
      close={close}
      data-testid="contract-save"
    >
      <div>
        <OvSelect
          label="Assureur *"
          icon={Shield}
          value={form.insurerId}
          options={offered.map(insurer => ({
            value: insurer.id,
            label: `${insurerDisplayName(insurer)} (${formatQuantity(insurer.defaultRate)} %)`,
          }))}
          onChange={insurerId => change({ insurerId })}
          error={faults.insurerId}
          data-testid={`contract-insurer-${form.insurerId}-${offered.length}`}
        />
        <OvButton label="Assureur absent de la liste" variant="ghost" size="small" action={addMissingInsurer} />
      </div>
      <OvTextField
        label={insurer && insurerKindOf(insurer) === 'cmu' ? 'Numéro CMU *' : 'Matricule ou numéro de police *'}
        autoCapitalize="characters"
        scannable
        {...field('memberNumber')}
        data-testid="contract-member"
      />
      <ResponsiveFieldRow>
        <OvSelect
          label="Le patient est"
          value={form.relation}
          options={optionsOf(patientRelationLabels)}
          onChange={relation => change({ relation })}
        />
        <OvSelect label="Rang" value={form.priority} options={ranks} onChange={priority => change({ priority })} />
      </ResponsiveFieldRow>
      {form.priority === 2 && (
        <p className="body-13 text-muted">La complémentaire s'applique sur ce que la principale laisse au patient.</p>
      )}
      {form.relation !== 'self' && (
        <OvTextField label="Assuré principal" autoCapitalize="words" {...field('holderName')} />
      )}
      <ResponsiveFieldRow>
        <OvTextField
          label="Taux du contrat"
          hint={insurer && formatQuantity(insurer.defaultRate)}
          unit="%"
          inputMode="decimal"
          {...field('rate')}
          data-testid="contract-rate"
        />
        <DateField
          label="Valable jusqu'au"
          value={form.validUntil}
          onChange={validUntil => change({ validUntil })}
          first={new Date(year - 1, 0, 1)}
          last={new Date(year + 10, 0, 1)}
          initial={new Date(year, 11, 31)}
          clear="Sans date"
        />
      </ResponsiveFieldRow>
      <ResponsiveFieldRow>
        <AmountField label="Plafond par vente" {...field('saleCeiling')} />
        <AmountField label="Plafond par an" {...field('yearCeiling')} />
      </ResponsiveFieldRow>
    </FormDialog>
  )
}

/** Whether a corrected number is also that of sales which the insurer hasn't seen yet; nothing when nobody said. */
async function isForSalesToo(
  { memberNumber, insurerId }: Pick<PatientInsurance, 'memberNumber' | 'insurerId'>,
  former?: PatientInsurance,
): Promise<boolean | undefined> {
  // Only a changed number for the same insurer is a correction. If the former contract has number
  // A12 with insurer 4, then A21 with insurer 4 goes on to the count, while A21 with insurer 5
  // gives false: sales made under the old insurer keep the number they had there.
  if (!former || memberNumber === former.memberNumber || insurerId !== former.insurerId) return false
  const { id, memberNumber: before } = former
  // Counted by the former contract, as that is the one the sales were made under. With no such
  // sales there is nothing to ask, and the save goes on with false.
  const count = await host.insurance.unsentSales(id)
  if (count === 0) return false
  // Noun and verb have to agree with the count: 1 gives "1 vente … n'est pas encore envoyée", 2
  // gives "2 ventes … ne sont pas encore envoyées".
  const [s, are] = [plural(count), count > 1 ? 'ne sont pas encore envoyées' : "n'est pas encore envoyée"]
  return showChoiceDialog(
    'Corriger aussi les ventes à facturer ?',
    [
      { label: 'Seulement les prochaines', variant: 'secondary', answer: false },
      { label: 'Corriger', answer: true, 'data-testid': 'contract-correct-sales' },
    ],
    `${count} vente${s} au numéro ${before} ${are} à l'assureur.`,
  )
}

function openedForm(priority: number, edited?: PatientContract) {
  const insurance = edited?.insurance
  // The default makes a missing contract look like a contract without a ceiling: both reach the
  // test as null and leave the field blank. Comparing with null, not by truth, keeps a ceiling of
  // 0 from being taken for none.
  const ceiling = (amount: number | null = null) => (amount === null ? '' : amountFieldText(roundHalfAway(amount)))
  // A new contract starts with no insurer, which save refuses, so that one has to be chosen
  // deliberately. The patient is taken to be the insured person until another relation is picked,
  // which also brings up the field for the holder's name.
  return {
    insurerId: insurance?.insurerId ?? null,
    memberNumber: insurance?.memberNumber ?? '',
    relation: insurance?.relation ?? ('self' as const),
    priority: insurance?.priority ?? priority,
    holderName: insurance?.holderName ?? '',
    rate: insurance?.rate ? formatQuantity(insurance.rate) : '',
    validUntil: insurance?.validUntil ?? undefined,
    saleCeiling: ceiling(insurance?.saleCeiling),
    yearCeiling: ceiling(insurance?.yearCeiling),
  }
}
