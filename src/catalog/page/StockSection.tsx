import { Boxes } from 'lucide-react'
import { OvSectionCard } from '../../ui/OvSectionCard'
import { OvSectionHeading } from '../../ui/OvSectionHeading'
import { QuantityField } from '../../ui/QuantityField'
import { ResponsiveFieldRow } from '../../ui/ResponsiveFieldRow'
import type { FormHandle } from './useProductForm'

/** The stock of a narcotic is changed in its register alone. */
export function StockSection({ field, isNarcotic }: FormHandle & { isNarcotic: boolean }) {
  return (
    <OvSectionCard className="flex flex-col gap-4">
      <OvSectionHeading icon={Boxes} hue="orange" title="Gestion du stock" />
      <ResponsiveFieldRow>
        <QuantityField
          label="Quantité en stock"
          help={isNarcotic ? 'Stupéfiant : modifiez-le dans le registre' : 'Stock actuel'}
          readOnly={isNarcotic}
          {...field('stock')}
        />
        <QuantityField label="Seuil d'alerte" help="Alerte si stock ≤ ce seuil" whole {...field('threshold')} />
      </ResponsiveFieldRow>
    </OvSectionCard>
  )
}
