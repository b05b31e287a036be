/*
 * Form that takes in a device for repair or edits an existing record, the presence of opened
 * deciding which. One useRecordForm holds the values and the edits; the four sections get the same
 * form, change and field and keep almost nothing themselves. Saving a new repair sends the draft
 * with an advance and the session, then goes to its page. Saving an existing one reloads the
 * record first and lays only the user's edits over it.
 */
import {
  CalendarClock,
  LockKeyhole,
  type LucideIcon,
  MonitorSmartphone,
  Phone,
  TriangleAlert,
  User,
} from 'lucide-react'
import { type ReactNode, useRef, useState } from 'react'
import { PasswordField } from '../../auth/page/PasswordField'
import { useActiveUsers } from '../../auth/page/useActiveUsers'
import { useAuth } from '../../auth/page/useAuth'
import { startOfDay } from '../../common/days'
import { readAmountField } from '../../common/fieldFormat'
import { CustomerNameField } from '../../customers/page/CustomerNameField'
import { host, useRecording } from '../../link/page/host'
import { showFailure } from '../../link/page/showFailure'
import { AmountField } from '../../ui/AmountField'
import { DateField } from '../../ui/DateField'
import { Form } from '../../ui/Form'
import { go, goBack } from '../../ui/navigation'
import { OvButton } from '../../ui/OvButton'
import { OvCallout } from '../../ui/OvCallout'
import { OvFilterChip } from '../../ui/OvFilterChip'
import { OvSectionCard } from '../../ui/OvSectionCard'
import { OvSectionHeading } from '../../ui/OvSectionHeading'
import { OvSelect } from '../../ui/OvSelect'
import { OvSuggestField } from '../../ui/OvSuggestField'
import { OvTextArea } from '../../ui/OvTextArea'
import { OvTextField } from '../../ui/OvTextField'
import { namedOptions } from '../../ui/optionsOf'
import { ResponsiveFieldRow } from '../../ui/ResponsiveFieldRow'
import { showAppSnack } from '../../ui/showAppSnack'
import type { textFields } from '../../ui/useForm'
import { useLastWork } from '../../ui/useLastWork'
import { useRecordForm } from '../../ui/useRecordForm'
import { accessoryChoices, type ChipChecklist, conditionChoices } from '../ChipChecklist'
import type { OpenedRepair } from './RepairFormScreen'
import { formFaults, openedForm, type RepairForm, repairDraft } from './repairForm'

interface SectionProps {
  /**
   * Current values, which the sections read but never alter directly.
   */
  form: RepairForm
  /**
   * Takes only the fields that differ, so one call can set several together, as picking a customer
   * does.
   */
  change: (edit: Partial<RepairForm>) => void
  field: ReturnType<typeof textFields<RepairForm>>
  /** None for a new repair. */
  opened?: OpenedRepair
}

export function RepairFormBody({ opened }: { opened?: OpenedRepair }) {
  // Shared with useRecordForm through the options, and its busy flag drives the save button.
  const lastWork = useLastWork(showFailure)
  const options = { faultsOf: formFaults, lastWork }
  // form holds every value, changes those edited here; the update below relies on that difference.
  const { place, form, changes, change, field, save } = useRecordForm(openedForm(opened), options)
  const recording = useRecording()
  // Undefined while no session is open, which rules out an advance on a new repair.
  const sessionId = useAuth(({ openSession }) => openSession?.id)

  // Used by both the form's submit and the button. The callback returns the navigation as a
  // function instead of leaving at once, so it's up to save when the page is left.
  const saveRepair = () =>
    save(async () => {
      if (!opened) {
        // Without an open session the advance is forced to 0, whatever the field holds, so no cash
        // is recorded outside a session.
        const advance = sessionId === undefined ? 0 : readAmountField(form.advance)
        // The false says that no earlier code is to be kept, since a new repair has none. The new
        // id is needed for the address, and ?new=1 brings up the deposit banner there.
        const id = await recording.repairs.create(repairDraft(form, false), advance, sessionId ?? null)
        return () => go(`/repairs/${id}?new=1`)
      }
      const { id } = opened.job.repair
      // What wasn't touched here may have been changed by somebody else since.
      const job = (await host.repairs.load(id)) ?? opened.job
      // Undefined means the code field wasn't touched. The form never shows the stored code, so
      // without this flag an untouched field couldn't be told from one that was emptied on
      // purpose.
      const keepsCode = changes.unlockCode === undefined
      // The spread order matters: fresh values first, this user's edits over them. If a colleague
      // changed the diagnosis while the notes were edited here, the saved draft has the
      // colleague's diagnosis and these notes. Spreading the whole form instead would put the old
      // diagnosis back. If the reload finds nothing, the job opened at the start serves as the
      // base.
      await host.repairs.update(id, repairDraft({ ...openedForm({ job }), ...changes }, keepsCode))
      showAppSnack('Fiche enregistrée')
      return () => goBack(`/repairs/${id}`)
    })

  // One bundle for all sections, each of which picks out what it needs.
  const section = { form, change, field, opened }
  return (
    <div ref={place} className="mx-auto flex max-w-225 flex-col gap-4 p-3 pb-6">
      <Form submit={saveRepair}>
        <CustomerSection {...section} />
        <DeviceSection {...section} />
        <ProblemSection {...section} />
        <FollowUpSection {...section} />
      </Form>
      <div className="flex justify-end">
        <OvButton
          label={opened ? 'Enregistrer' : 'Enregistrer le dépôt'}
          size="large"
          busy={lastWork.busy}
          shortcut="Ctrl+Entrée"
          action={saveRepair}
          data-testid="repair-save"
        />
      </div>
    </div>
  )
}

const Section = ({ icon, title, children }: { icon: LucideIcon; title: string; children: ReactNode }) => (
  <OvSectionCard className="flex flex-col gap-4">
    <OvSectionHeading icon={icon} hue="sky" title={title} />
    {children}
  </OvSectionCard>
)

function CustomerSection({ form, change, field, opened }: SectionProps) {
  // The phone of the customer last chosen, as a way to tell a number filled in from one typed by
  // hand. It's a ref because nothing on screen depends on it. A new repair starts with an empty
  // one, so any number in the field then counts as typed.
  const phoneOnRecord = useRef(opened?.job.customer?.phone ?? '')

  /** The number that came with one customer isn't that of the next; one that was typed stays. */
  function changeCustomer(customerId: number | null, customerName: string, phone: string | null) {
    // Trimmed for the comparison only; a number that stays is passed on exactly as typed.
    const typed = form.customerPhone.trim()
    // With "111" on record and "111" in the field, picking a customer who has "222" gives "222",
    // while a typed "333" stays. An empty field takes the new number. Typing a name passes a null
    // phone, so an untouched "111" is cleared along with the link to its customer.
    const customerPhone = typed && typed !== phoneOnRecord.current.trim() ? form.customerPhone : (phone ?? '')
    // Has to follow the comparison above, which needs the previous customer's number; set earlier,
    // an untouched old number would look typed and stay with the next customer.
    phoneOnRecord.current = phone ?? ''
    change({ customerId, customerName, customerPhone })
  }

  return (
    <Section icon={User} title="Client">
      <ResponsiveFieldRow>
        <CustomerNameField
          label="Client *"
          {...field('customerName')}
          customerId={form.customerId}
          onChange={name => changeCustomer(null, name, null)}
          onPick={({ id, name, phone }) => changeCustomer(id, name, phone)}
          known="Client enregistré"
          free="Client de passage (sans fiche)"
          data-testid="repair-customer"
        />
        <OvTextField
          label="Téléphone (pour le prévenir)"
          icon={Phone}
          type="tel"
          {...field('customerPhone')}
          data-testid="repair-phone"
        />
      </ResponsiveFieldRow>
    </Section>
  )
}

/**
 * Suggestions only: the field accepts other text too, and the chosen words are stored as they
 * stand.
 */
const deviceTypes = [
  ...['Téléphone', 'Tablette', 'Ordinateur portable', 'Ordinateur de bureau', 'Montre connectée'],
  ...['Console de jeux', 'Télévision', 'Électroménager', 'Autre'],
]

function DeviceSection({ form, change, field, opened }: SectionProps) {
  // Read from the form on each render, so the list narrows as the user types.
  const typed = form.deviceType.trim().toLowerCase()
  // Matches anywhere in the name, ignoring case: "ordi" leaves the two kinds of computer. An empty
  // field fits every type, so the full list is offered.
  const fitting = deviceTypes.filter(type => type.toLowerCase().includes(typed))
  return (
    <Section icon={MonitorSmartphone} title="Appareil">
      <ResponsiveFieldRow>
        <OvSuggestField
          label="Type d'appareil"
          help="Téléphone, ordinateur, TV… ou autre"
          {...field('deviceType')}
          suggestions={fitting.map(type => ({ value: type, label: type }))}
          onPick={deviceType => change({ deviceType })}
          data-replaced
          data-testid="repair-device-type"
        />
        <OvTextField
          label="Marque"
          hint="Samsung, iPhone, Tecno, HP…"
          autoCapitalize="words"
          {...field('brand')}
          data-testid="repair-brand"
        />
      </ResponsiveFieldRow>
      <ResponsiveFieldRow>
        <OvTextField label="Modèle" hint="Galaxy A12, iPhone 11…" {...field('model')} data-testid="repair-model" />
        <OvTextField
          label="IMEI ou n° de série"
          help="Sur un téléphone : tapez *#06#"
          scannable
          {...field('serialNumber')}
          data-testid="repair-serial"
        />
      </ResponsiveFieldRow>
      <Checklist
        title="Accessoires laissés"
        otherLabel="Autre accessoire"
        choices={accessoryChoices}
        list={form.accessories}
        onChange={accessories => change({ accessories })}
      />
      <Checklist
        title="État à l'arrivée"
        otherLabel="Autre remarque sur l'état"
        choices={conditionChoices}
        list={form.condition}
        onChange={condition => change({ condition })}
      />
      <UnlockCodeField form={form} change={change} field={field} opened={opened} />
    </Section>
  )
}

/**
 * The list belongs to the parent: each change hands back a whole new one with both the ticked
 * choices and the free text.
 */
interface ChecklistProps {
  title: string
  otherLabel: string
  choices: string[]
  list: ChipChecklist
  onChange: (list: ChipChecklist) => void
}

function Checklist({ title, otherLabel, choices, list, onChange }: ChecklistProps) {
  const { selected, other } = list
  // Keeps a choice when exactly one of the two holds: it was selected, or it's the one clicked.
  // With A, B and C on offer and C selected, clicking A gives A and C, and clicking C again leaves
  // A. Filtering the choices rather than appending keeps their order whatever the order of the
  // clicks.
  const toggle = (toggled: string) => choices.filter(choice => selected.includes(choice) !== (choice === toggled))
  return (
    <div className="flex flex-col gap-2.5">
      <div className="body-13 font-semibold text-secondary">{title}</div>
      <div className="flex flex-wrap gap-2">
        {choices.map(choice => (
          <OvFilterChip
            key={choice}
            label={choice}
            hue="sky"
            selected={selected.includes(choice)}
            action={() => onChange({ other, selected: toggle(choice) })}
          />
        ))}
      </div>
      <OvTextField label={otherLabel} value={other} onChange={other => onChange({ selected, other })} />
    </div>
  )
}

/** Whoever takes a device in may note its code; later, only some may see it. */
function UnlockCodeField({ opened, field }: SectionProps) {
  // Starts hidden, and only affects how the field displays what is typed.
  const [isShown, show] = useState(false)
  const maySee = useAuth(({ permissions }) => permissions.allows('repairs.unlock_code'))
  // Applies to existing repairs only, so on a new one the field is there for everybody. Without
  // the right, an opened record shows just that a code exists.
  if (opened && !maySee) {
    // With no code stored there's nothing to announce, so the whole place stays empty.
    if (!opened.job.repair.hasUnlockCode) return null
    return (
      <OvCallout
        icon={LockKeyhole}
        tone="neutral"
        title="Code de déverrouillage enregistré"
        text="Masqué : droit « Voir les codes » requis"
      />
    )
  }
  return (
    <PasswordField
      label="Code ou schéma de déverrouillage (facultatif)"
      help="Jamais imprimé, visible seulement par les personnes autorisées"
      what="le code"
      isShown={isShown}
      onShow={show}
      autoComplete="new-password"
      {...field('unlockCode')}
      data-testid="repair-unlock"
    />
  )
}

/**
 * The diagnosis appears only on an existing record; a new one starts with the customer's
 * description alone.
 */
const ProblemSection = ({ opened, field }: SectionProps) => (
  <Section icon={TriangleAlert} title="Panne">
    <OvTextArea
      label="Panne décrite par le client *"
      hint="Écran cassé, ne charge plus, tombé dans l'eau…"
      rows={3}
      {...field('problem')}
      data-testid="repair-problem"
    />
    {opened && <OvTextArea label="Diagnostic / travaux réalisés" rows={3} {...field('diagnosis')} />}
  </Section>
)

/**
 * The advance field exists only while creating; afterwards advances go through the dialog on the
 * detail page. It's disabled without an open session, matching the 0 that saving then sends.
 */
function FollowUpSection({ form, change, field, opened }: SectionProps) {
  // The empty default covers the time before the users arrive, when the select offers just "Non
  // assigné".
  const { data: technicians = [] } = useActiveUsers()
  const hasSession = useAuth(({ openSession }) => openSession !== undefined)
  // Base for the date field's limits, a year either way of today, and for its starting point two
  // days ahead. Taking the start of the day keeps the hour out of those limits.
  const today = startOfDay(new Date())
  // A technician who is no longer active, or whose list hasn't loaded yet, has no option to match,
  // so the select shows "Non assigné". That is display only: form.technicianId keeps its value and
  // is saved unless another option is picked.
  const isKnown = technicians.some(({ id }) => id === form.technicianId)
  return (
    <Section icon={CalendarClock} title="Prix, délai et suivi">
      <ResponsiveFieldRow>
        <AmountField label="Prix estimé" {...field('estimatedPrice')} data-testid="repair-estimate" />
        {!opened && (
          <AmountField
            whole
            label="Acompte encaissé maintenant"
            help={hasSession ? 'Entre dans la caisse en espèces' : "Caisse fermée : pas d'acompte possible"}
            disabled={!hasSession}
            {...field('advance')}
            data-testid="repair-deposit"
          />
        )}
        <DateField
          label="Prévu pour le"
          value={form.promisedAt}
          onChange={promisedAt => change({ promisedAt })}
          first={startOfDay(today, -365)}
          last={startOfDay(today, 365)}
          initial={startOfDay(today, 2)}
        />
        <OvSelect
          label="Technicien"
          value={isKnown ? form.technicianId : null}
          options={[{ value: null as number | null, label: 'Non assigné' }, ...namedOptions(technicians)]}
          onChange={technicianId => change({ technicianId })}
          className="@min-[520px]:col-start-2"
        />
      </ResponsiveFieldRow>
      <OvTextArea label="Notes internes" rows={2} {...field('notes')} />
    </Section>
  )
}
