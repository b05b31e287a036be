/*
 * Suggests the usual forms while one is typed, and passes typed and picked text through the same
 * onChange.
 */
import type { ComponentProps } from 'react'
import { foldSearchText } from '../../common/foldSearchText'
import { OvSuggestField } from '../../ui/OvSuggestField'
import type { OvTextField } from '../../ui/OvTextField'

/**
 * Value and label are the same text, so a pick stores exactly what is read.
 */
const dosageForms = [
  'Comprimé',
  'Comprimé pelliculé',
  'Comprimé effervescent',
  'Gélule',
  'Sachet',
  'Sirop',
  'Solution buvable',
  'Suspension buvable',
  'Gouttes buvables',
  'Solution injectable',
  'Pommade',
  'Crème',
  'Gel',
  'Collyre',
  'Spray nasal',
  'Suppositoire',
  'Ovule',
  'Patch',
  'Inhalateur',
].map(form => ({ value: form, label: form }))

/** The form of a medicine; others than the usual ones can be typed. */
export function DosageFormField({ value, onChange }: Pick<ComponentProps<typeof OvTextField>, 'value' | 'onChange'>) {
  // Labels are folded the same way before comparing. Text that folds to nothing is contained in
  // every label and leaves the whole list.
  const typed = foldSearchText(value)
  return (
    <OvSuggestField
      label="Forme"
      hint="Ex : Gélule"
      value={value}
      onChange={onChange}
      suggestions={dosageForms.filter(({ label }) => foldSearchText(label).includes(typed))}
      onPick={onChange}
    />
  )
}
