/*
 * Offers category, unit of sale and tax rate as three select lists, built from the catalogue's
 * lookups. Each choice goes back to the product form through change, as a patch with a single key.
 * Each list begins with an entry whose value is null, which is how a choice is taken back.
 */
import { FolderTree } from 'lucide-react'
import { memo } from 'react'
import { OvIconBadge } from '../../ui/OvIconBadge'
import { OvSectionCard } from '../../ui/OvSectionCard'
import { OvSectionHeading } from '../../ui/OvSectionHeading'
import { OvSelect } from '../../ui/OvSelect'
import { ResponsiveFieldRow } from '../../ui/ResponsiveFieldRow'
import { hueForColorHex } from '../hueForColorHex'
import { guessCategoryStyle } from './guessCategoryStyle'
import type { ProductForm } from './productForm'
import { useCategories, useTaxRates, useUnits } from './useCatalogue'
import type { FormHandle } from './useProductForm'

/**
 * Takes three ids and not the whole form, because memo compares props one by one and a form object
 * renewed at each keystroke would defeat it. For the same reason change has to remain the same
 * function from one drawing to the next.
 */
type ClassificationSectionProps = Pick<ProductForm, 'categoryId' | 'unitId' | 'taxRateId'> & Pick<FormHandle, 'change'>

/** Its lists are long: it is drawn anew only when one of its own choices changes. */
export const ClassificationSection = memo(({ categoryId, unitId, taxRateId, change }: ClassificationSectionProps) => {
  const categories = useCategories().map(({ id, name, color }) => ({
    value: id,
    label: name,
    mark: <OvIconBadge icon={guessCategoryStyle(name)} hue={hueForColorHex(color)} size={24} />,
  }))
  const units = useUnits().map(({ id, name, symbol }) => ({ value: id, label: `${name} (${symbol})` }))
  // The rate is a percentage and is shown without decimals: 18 reads "(18%)". The value chosen is
  // the id, so this rounding stays in the label.
  const taxRates = useTaxRates().map(({ id, name, rate }) => ({ value: id, label: `${name} (${rate.toFixed(0)}%)` }))
  return (
    <OvSectionCard className="flex flex-col gap-4">
      <OvSectionHeading icon={FolderTree} hue="orange" title="Classification" />
      <ResponsiveFieldRow>
        <OvSelect
          label="Catégorie"
          value={categoryId}
          options={[{ value: null, label: '-- Aucune --' }, ...categories]}
          onChange={categoryId => change({ categoryId })}
        />
        <OvSelect
          label="Unité de vente"
          value={unitId}
          options={[{ value: null, label: '-- Aucune --' }, ...units]}
          onChange={unitId => change({ unitId })}
        />
        <OvSelect
          label="Taux de taxe"
          value={taxRateId}
          options={[{ value: null, label: '-- Aucun --' }, ...taxRates]}
          onChange={taxRateId => change({ taxRateId })}
        />
      </ResponsiveFieldRow>
    </OvSectionCard>
  )
})
