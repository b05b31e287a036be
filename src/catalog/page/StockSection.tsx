/*
 * Shows the stock quantity and the alert threshold on the product form. The quantity is read-only
 * for narcotics and for products being received, and the help text under it tells why.
 */
import { Boxes } from 'lucide-react'
import { parseQuantityText } from '../../common/fieldFormat'
import { CountField } from '../../stock/page/CountField'
import { OvSectionCard } from '../../ui/OvSectionCard'
import { OvSectionHeading } from '../../ui/OvSectionHeading'
import { QuantityField } from '../../ui/QuantityField'
import { ResponsiveFieldRow } from '../../ui/ResponsiveFieldRow'
import type { FormHandle } from './useProductForm'

interface StockSectionProps extends FormHandle {
  /** Its stock is changed in the register alone. */
  isNarcotic: boolean
  /** Its stock comes with a delivery that is being entered. */
  isReceived: boolean
}

export function StockSection({ form, change, field, isNarcotic, isReceived }: StockSectionProps) {
  // The stock text stays as it was opened. What the user types goes to countedStock, beside the
  // quantity it replaces.
  const { value: stock, error } = field('stock')
  // Typing the former text again clears the count: with 40 in stock, 38 is kept as a count, and
  // going back to 40 leaves no stock change to save.
  return (
    <OvSectionCard className="flex flex-col gap-4">
      <OvSectionHeading icon={Boxes} hue="orange" title="Gestion du stock" />
      <ResponsiveFieldRow>
        <CountField
          label="Quantité en stock"
          help={
            isNarcotic
              ? 'Stupéfiant : modifiez-le dans le registre'
              : isReceived
                ? 'Entrera en stock avec la livraison'
                : 'Stock actuel'
          }
          readOnly={isNarcotic || isReceived}
          former={stock}
          shown={parseQuantityText(stock) ?? 0}
          counted={form.countedStock}
          onChange={counted => change({ countedStock: counted?.text === stock ? undefined : counted })}
          error={error}
        />
        <QuantityField label="Seuil d'alerte" help="Alerte si stock ≤ ce seuil" whole {...field('threshold')} />
      </ResponsiveFieldRow>
    </OvSectionCard>
  )
}
