/*
 * Edits what makes a product a medicine: molecule, dosage, prescription list, storage and
 * reimbursement. One switch decides whether the detailed fields are drawn, and a second,
 * reimbursable, does the same for the reference price. All values live in the product form, so
 * fields that are hidden and shown again read them from there. A product under review also gets a
 * checkbox, by which somebody confirms its list.
 */
import { Pill } from 'lucide-react'
import { AmountField } from '../../ui/AmountField'
import { OvCheckbox } from '../../ui/OvCheckbox'
import { OvFilterChip } from '../../ui/OvFilterChip'
import { OvSectionCard } from '../../ui/OvSectionCard'
import { OvSectionHeading } from '../../ui/OvSectionHeading'
import { OvSelect } from '../../ui/OvSelect'
import { OvTextField } from '../../ui/OvTextField'
import { optionsOf } from '../../ui/optionsOf'
import { ResponsiveFieldRow } from '../../ui/ResponsiveFieldRow'
import { SwitchRow } from '../../ui/SwitchRow'
import type { OvTone } from '../../ui/tokens'
import { PrescriptionList } from '../PrescriptionList'
import { StorageCondition } from '../StorageCondition'
import { DosageFormField } from './DosageFormField'
import type { FormHandle } from './useProductForm'

/**
 * The flag is given from outside, while the tick that answers it, isListVerified, belongs to the
 * form.
 */
interface MedicineSectionProps extends FormHandle {
  /** Imported without its list, and not sold until somebody has confirmed it. */
  isUnderReview: boolean
}

/**
 * Turning the switch on also turns on stock and lot tracking, in one change. Turning it off sends
 * isMedicine alone, so both trackings stay as they are and have to be switched off by hand in the
 * options. The review checkbox does not depend on the switch: it is there even while the product
 * is not marked as a medicine.
 */
export function MedicineSection({ isUnderReview, ...handle }: MedicineSectionProps) {
  // The handle is kept whole as well, because MedicineFields takes all of it.
  const { form, change } = handle
  return (
    <OvSectionCard className="flex flex-col gap-4">
      <OvSectionHeading icon={Pill} hue="cyan" title="Médicament" />
      <SwitchRow
        title="C'est un médicament"
        subtitle="Molécule, dosage et régime de délivrance. Laissez éteint pour la parapharmacie et les accessoires."
        checked={form.isMedicine}
        // A medicine is followed by lot and expiry date.
        onChange={isMedicine =>
          change(isMedicine ? { isMedicine, trackStock: true, tracksBatches: true } : { isMedicine })
        }
        data-testid="is-medicine"
      />
      {isUnderReview && (
        <div>
          <OvCheckbox
            label="Liste vérifiée"
            checked={form.isListVerified}
            onChange={isListVerified => change({ isListVerified })}
            className="font-semibold"
            data-testid="review-done"
          />
          <p className="-mt-1 pl-8 body-12.5 text-secondary touch:-mt-2.5">
            Importé sans sa liste : la caisse ne le vend pas tant que cette case n'est pas cochée.
          </p>
        </div>
      )}
      {form.isMedicine && <MedicineFields {...handle} />}
    </OvSectionCard>
  )
}

/**
 * Drawn only while the product is a medicine. Texts are bound through field, whereas list, storage
 * and reimbursable go through change with a patch of one key. Switching reimbursable off hides the
 * reference price without clearing it here: the patch does not name that field.
 */
function MedicineFields({ form, change, field }: FormHandle) {
  return (
    <>
      <ResponsiveFieldRow>
        <OvTextField
          label="Molécule (DCI) *"
          hint="Ex : Amoxicilline"
          autoCapitalize="sentences"
          {...field('dci')}
          data-testid="medicine-dci"
        />
        <OvTextField label="Dosage" hint="Ex : 500 mg" {...field('dosage')} data-testid="medicine-dosage" />
        <DosageFormField {...field('form')} />
        <OvTextField label="Laboratoire" autoCapitalize="words" {...field('laboratory')} />
      </ResponsiveFieldRow>
      <ListChoice list={form.list} choose={list => change({ list })} />
      <ResponsiveFieldRow>
        <OvSelect
          label="Conservation"
          value={form.storage}
          options={optionsOf(StorageCondition)}
          onChange={storage => change({ storage })}
        />
        <OvTextField
          label="Classe thérapeutique"
          hint="Ex : Antibiotique"
          autoCapitalize="sentences"
          {...field('therapeuticClass')}
        />
        <OvTextField label="Numéro d'AMM" {...field('registrationNumber')} />
        <OvTextField
          label="Posologie ou conseil"
          hint="Ex : 1 gélule matin et soir pendant 7 jours"
          autoCapitalize="sentences"
          {...field('posology')}
        />
      </ResponsiveFieldRow>
      <SwitchRow
        title="Remboursable"
        subtitle="Pris en charge par la CMU, une mutuelle ou un assureur"
        checked={form.reimbursable}
        onChange={reimbursable => change({ reimbursable })}
      />
      {form.reimbursable && (
        <AmountField
          label="Tarif de référence CMU"
          help="Facultatif. La CMU rembourse sur ce tarif si le prix de vente est plus élevé."
          {...field('referencePrice')}
          data-testid="medicine-reference-price"
        />
      )}
    </>
  )
}

/**
 * Record demands an entry for every list, so a list added to PrescriptionList does not compile
 * until its tone is decided here, even if that is undefined. The first list and narcotics share a
 * tone, and so are told apart by their labels.
 */
const listTones: Record<PrescriptionList, OvTone | undefined> = {
  none: undefined,
  list1: 'err',
  list2: 'info',
  narcotic: 'err',
}

/**
 * Chips that act as a single choice: the one whose key equals the current list is selected, and
 * pressing another replaces it. They follow the order in which PrescriptionList declares its
 * entries. Object.entries types its keys as plain strings, hence the casts, which hold as long as
 * that object has no other keys. The sentence below changes with the choice, and for anything but
 * 'none' is built from the list's own detail.
 */
function ListChoice({ list, choose }: { list: PrescriptionList; choose: (list: PrescriptionList) => void }) {
  return (
    <fieldset>
      <legend className="mb-2 body-13 font-semibold text-strong">Délivrance</legend>
      <div className="flex flex-wrap gap-2">
        {Object.entries(PrescriptionList).map(([key, { label }]) => (
          <OvFilterChip
            key={key}
            label={label}
            tone={listTones[key as PrescriptionList]}
            selected={key === list}
            action={() => choose(key as PrescriptionList)}
            data-testid={`list-${key}`}
          />
        ))}
      </div>
      <p className="mt-2 body-12.5 text-secondary">
        {list === 'none'
          ? 'Vendu sans ordonnance.'
          : `${PrescriptionList[list].detail}. La caisse la demande avant le paiement.`}
      </p>
    </fieldset>
  )
}
