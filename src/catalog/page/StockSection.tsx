import { Boxes } from 'lucide-react'
import { AmountField } from '../../ui/AmountField'
import { OvSectionCard } from '../../ui/OvSectionCard'
import { OvSectionHeading } from '../../ui/OvSectionHeading'
import { OvTextField } from '../../ui/OvTextField'
import { ResponsiveFieldRow } from '../../ui/ResponsiveFieldRow'
import type { FormHandle } from './useProductForm'

/** The stock of a narcotic is changed in its register alone. */
export function StockSection({ text, isNarcotic }: FormHandle & { isNarcotic: boolean }) {
  const threshold = text('threshold')
  return (
    <OvSectionCard className="flex flex-col gap-4">
      <OvSectionHeading icon={Boxes} hue="orange" title="Gestion du stock" />
      <ResponsiveFieldRow>
        <AmountField
          label="Quantité en stock"
          help={isNarcotic ? 'Stupéfiant : modifiez-le dans le registre' : 'Stock actuel'}
          readOnly={isNarcotic}
          {...text('stock')}
        />
        <OvTextField
          label="Seuil d'alerte"
          help="Alerte si stock ≤ ce seuil"
          inputMode="numeric"
          {...threshold}
          onChange={typed => threshold.onChange(typed.replace(/\D/g, ''))}
          onFocus={event => event.target.select()}
        />
      </ResponsiveFieldRow>
    </OvSectionCard>
  )
}
