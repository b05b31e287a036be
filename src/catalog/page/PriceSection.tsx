/*
 * Edits the cost and one selling price for each price type. Every price is a form field of its
 * own, found by the key that priceField makes from the type's id. Beside it stand a note on tax
 * and a preview of the margin, both worked out anew from the typed text at each drawing. Nothing
 * derived is written back to the form.
 */
import clsx from 'clsx'
import { Info, Tag } from 'lucide-react'
import { readAmountField } from '../../common/fieldFormat'
import type { PriceType } from '../../data/db/tables'
import { AmountField } from '../../ui/AmountField'
import { Icon } from '../../ui/Icon'
import { OvChip } from '../../ui/OvChip'
import { OvSectionCard } from '../../ui/OvSectionCard'
import { OvSectionHeading } from '../../ui/OvSectionHeading'
import { ResponsiveFieldRow } from '../../ui/ResponsiveFieldRow'
import { MarginPreview } from './MarginPreview'
import { priceField } from './productForm'
import { taxNote } from './taxNote'
import { useCatalogue, usePriceTypes } from './useCatalogue'
import type { FormHandle } from './useProductForm'

interface PriceSectionProps extends FormHandle {
  /** Its box was bought. */
  isUnit: boolean
}

/**
 * The field for the cost is left out for a unit, but form.cost still goes to every card, so a
 * margin appears there too if the form holds a cost.
 */
export function PriceSection({ form, field, isUnit }: PriceSectionProps) {
  // The form knows only the id of the tax rate. With none chosen, or an id that the lookups do not
  // hold, the rate counts as 0.
  const taxRate = useCatalogue(({ lookups }) => lookups.taxRates.find(({ id }) => id === form.taxRateId)?.rate ?? 0)
  return (
    <OvSectionCard className="flex flex-col gap-4">
      <OvSectionHeading icon={Tag} hue="indigo" title="Prix de vente" />
      {!isUnit && (
        <ResponsiveFieldRow>
          <AmountField label="Prix d'achat (coût)" help="Prix auquel vous achetez le produit" {...field('cost')} />
        </ResponsiveFieldRow>
      )}
      <p className="flex items-center gap-2.5 rounded-control bg-info-tint px-3 py-2.5 body-13 text-info-ink">
        <Icon icon={Info} />
        Définissez les prix de vente selon le type de client (Détail, Demi-gros, Gros, etc.)
      </p>
      {usePriceTypes().map(type => (
        <PriceTierCard
          key={type.id}
          type={type}
          cost={form.cost}
          taxRate={taxRate}
          field={field(priceField(type.id))}
        />
      ))}
    </OvSectionCard>
  )
}

interface PriceTierCardProps {
  type: PriceType
  cost: string
  taxRate: number
  /**
   * The field already bound to this price type: it carries the text and its handler, and the card
   * need not know the key.
   */
  field: ReturnType<FormHandle['field']>
}

/**
 * The default type stands out by its border and chip. A minimum quantity below 2 is described as
 * sale by the unit, while 12 reads "À partir de 12 unités".
 */
function PriceTierCard({ type: { name, isDefault, minQuantity }, cost, taxRate, field }: PriceTierCardProps) {
  // Needed as a number for the tax note only. MarginPreview takes the text and reads it itself.
  const price = readAmountField(field.value)
  return (
    <div className={clsx('@container rounded-card border p-4', isDefault ? 'border-2 border-brand' : 'border-card')}>
      <div className="grid gap-4 @min-[560px]:grid-cols-[2fr_3fr_140px] @min-[560px]:items-center">
        <div className="min-w-0">
          <div className="flex flex-wrap items-center gap-2 font-semibold text-strong">
            {name}
            {isDefault && <OvChip label="Par défaut" tone="brand" dot={false} />}
          </div>
          <div className="body-12.5 text-secondary">
            {minQuantity < 2 ? "Vente à l'unité" : `À partir de ${minQuantity} unités`}
          </div>
        </div>
        <AmountField label={`Prix ${name}`} help={taxNote(price, taxRate)} {...field} />
        <MarginPreview cost={cost} price={field.value} />
      </div>
    </div>
  )
}
