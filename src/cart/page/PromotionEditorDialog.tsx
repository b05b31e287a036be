/*
 * Creates a promotion or changes an existing one in a single form, the presence of `edited`
 * deciding which. The helpers of promotionForm fill the form, find its faults and turn it into a
 * draft or a set of changes, while this component binds the fields to them. Saving either shows
 * the faults and stops, or sends the record and closes once that has succeeded.
 */
import { hueForColorHex } from '../../catalog/hueForColorHex'
import { guessCategoryStyle } from '../../catalog/page/guessCategoryStyle'
import { useCategories } from '../../catalog/page/useCatalogue'
import { lastSecondOf, startOfDay } from '../../common/days'
import type { Promotion } from '../../data/db/tables'
import { useRecording } from '../../link/page/host'
import { useSubmission } from '../../link/page/useSubmission'
import { AmountField } from '../../ui/AmountField'
import { DateField } from '../../ui/DateField'
import { FormDialog } from '../../ui/FormDialog'
import { OvIconBadge } from '../../ui/OvIconBadge'
import { OvSegmentedControl } from '../../ui/OvSegmentedControl'
import { OvSelect } from '../../ui/OvSelect'
import { OvTextField } from '../../ui/OvTextField'
import { QuantityField } from '../../ui/QuantityField'
import { useForm } from '../../ui/useForm'
import {
  newPromotionForm,
  openedPromotionForm,
  promotionChanges,
  promotionDraft,
  promotionFaults,
} from './promotionForm'

/**
 * Days from today used for the `initial` of the end date. It is not written to the form by itself.
 */
const usualDays = 30

/** Beside each other, where both labels can be read. */
const pair = 'grid grid-cols-[repeat(auto-fit,minmax(150px,1fr))] gap-4'
/**
 * `as const` keeps the value as the literal 'product'. Widened to a string, it would no longer fit
 * the type of the segments.
 */
const productTarget = { value: 'product', label: 'Produit' } as const

/** `edited`: none for a new promotion. */
export function PromotionEditorDialog({ edited, close }: { edited?: Promotion; close: () => void }) {
  const recording = useRecording()
  const { form, change, setFaults, field } = useForm(edited ? openedPromotionForm(edited) : newPromotionForm)
  const { busy, error, submit } = useSubmission()
  // The type decides how the value is read: 10 is 10 % or 10 FCFA. Only the label and the unit
  // follow it here; switching the type does not convert the number.
  const isPercentage = form.type === 'percentage'
  // Limits shared by both date fields. Months count from 0, so the last day is 1 January five
  // years after the current year: in 2025 that gives 1 January 2030.
  const days = { first: new Date(2020, 0, 1), last: new Date(new Date().getFullYear() + 5, 0, 1) }

  // Faults are set even when there are none, so that messages from an earlier attempt disappear.
  // The promotion is sent only when no field has a fault.
  function save() {
    const faults = promotionFaults(form)
    setFaults(faults)
    if (Object.keys(faults).length > 0) return
    // Closing is part of the submitted work and comes after the awaited call. When that call
    // fails, `close` is not reached and the dialog stays open with what was typed.
    submit(async () => {
      // Changes are worked out with the promotion as it was opened, whereas a new one is built
      // from the form alone.
      if (edited) await recording.promotions.update(edited.id, promotionChanges(form, edited))
      else await recording.promotions.create(promotionDraft(form))
      close()
    })
  }

  // The code's own onChange stands after the spread of `field`, so it replaces the one given there
  // and puts the code in capitals as it is typed. A chosen end date is moved to the last second of
  // its day, so a promotion ending on the 15th still covers that day; a cleared date is passed on
  // as it is.
  return (
    <FormDialog
      title={edited ? 'Modifier la promotion' : 'Nouvelle promotion'}
      width={450}
      confirm={edited ? 'Enregistrer' : 'Créer'}
      submit={save}
      busy={busy}
      error={error}
      close={close}
    >
      <OvTextField label="Nom *" autoCapitalize="sentences" maxLength={100} autoFocus={!edited} {...field('name')} />
      <OvTextField
        label="Code promo (optionnel)"
        autoCapitalize="characters"
        {...field('code')}
        onChange={code => change({ code: code.toUpperCase() })}
      />
      <Choice<Promotion['type']>
        title="Type de remise"
        segments={[
          { value: 'percentage', label: 'Pourcentage' },
          { value: 'fixed', label: 'Montant fixe' },
        ]}
        selected={form.type}
        onChange={type => change({ type })}
      />
      <AmountField
        label={isPercentage ? 'Pourcentage *' : 'Montant *'}
        unit={isPercentage ? '%' : 'FCFA'}
        {...field('value')}
      />
      <Choice<Promotion['appliesTo']>
        title="S'applique à"
        segments={[
          { value: 'all', label: 'Tout' },
          { value: 'category', label: 'Catégorie' },
          // Chosen for it elsewhere, and kept here.
          ...(edited?.productId ? [productTarget] : []),
        ]}
        selected={form.appliesTo}
        onChange={appliesTo => change({ appliesTo })}
      />
      {form.appliesTo === 'category' && (
        <CategoryField value={form.categoryId} onChange={categoryId => change({ categoryId })} />
      )}
      <div className={pair}>
        <AmountField label="Achat min." {...field('minPurchase')} />
        <AmountField label="Remise max." {...field('maxDiscount')} />
      </div>
      <QuantityField label="Limite d'utilisations (optionnel)" whole {...field('usageLimit')} />
      <div className={pair}>
        <DateField
          label="Date début"
          {...days}
          value={form.startDate}
          onChange={startDate => change({ startDate })}
          help={!form.startDate && 'Non définie'}
        />
        <DateField
          label="Date fin"
          {...days}
          initial={startOfDay(new Date(), usualDays)}
          value={form.endDate}
          onChange={endDate => change({ endDate: endDate && lastSecondOf(endDate) })}
          help={!form.endDate && 'Non définie'}
        />
      </div>
    </FormDialog>
  )
}

interface ChoiceProps<T> {
  title: string
  segments: { value: T; label: string }[]
  selected: T
  onChange: (value: T) => void
}

/**
 * The title serves twice, as the visible heading and as the label of the control. T ties the
 * segments, the selection and `onChange` to the same set of values.
 */
function Choice<T>({ title, ...control }: ChoiceProps<T>) {
  return (
    <div>
      <p className="pb-1.5 body-13 font-semibold text-strong">{title}</p>
      <OvSegmentedControl label={title} {...control} />
    </div>
  )
}

/**
 * The value is null until a category is chosen. `onChange` only hands on an id, so a choice can be
 * replaced here but not emptied.
 */
function CategoryField({ value, onChange }: { value: number | null; onChange: (id: number) => void }) {
  const options = useCategories().map(({ id, name, color }) => ({
    value: id,
    label: name,
    mark: <OvIconBadge icon={guessCategoryStyle(name)} hue={hueForColorHex(color)} size={26} />,
  }))
  return <OvSelect label="Catégorie" value={value} options={options} onChange={onChange} />
}
