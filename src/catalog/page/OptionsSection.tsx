/*
 * Sets the switches of a product: active, featured, stock tracking and, where it applies, lots
 * with expiry dates. Each switch patches its own key in the product form.
 */
import { SlidersHorizontal } from 'lucide-react'
import { OvSectionCard } from '../../ui/OvSectionCard'
import { OvSectionHeading } from '../../ui/OvSectionHeading'
import { SwitchRow } from '../../ui/SwitchRow'
import type { FormHandle } from './useProductForm'

/**
 * A unit therefore gets no switch for lots, whatever its other options say.
 */
interface OptionsSectionProps extends FormHandle {
  /** It has the lots of its box. */
  isUnit: boolean
}

/**
 * Lots need stock tracking, so their switch appears only along with it. Switching stock off hides
 * it but leaves tracksBatches as it was in the form: whoever reads that value must look at
 * trackStock too.
 */
export function OptionsSection({ form, change, isUnit }: OptionsSectionProps) {
  return (
    <OvSectionCard className="flex flex-col gap-4">
      <OvSectionHeading icon={SlidersHorizontal} hue="slate" title="Options" />
      <SwitchRow
        title="Produit actif"
        subtitle="Visible et vendable dans le POS"
        checked={form.isActive}
        onChange={isActive => change({ isActive })}
      />
      <SwitchRow
        title="Produit vedette"
        subtitle="Affiché en priorité dans le POS"
        checked={form.isFeatured}
        onChange={isFeatured => change({ isFeatured })}
      />
      <SwitchRow
        title="Suivre le stock"
        subtitle="Activer la gestion des quantités"
        checked={form.trackStock}
        onChange={trackStock => change({ trackStock })}
      />
      {form.trackStock && !isUnit && (
        <SwitchRow
          title="Lots et dates de péremption"
          subtitle="Date limite saisie à chaque réception, alertes avant péremption"
          checked={form.tracksBatches}
          onChange={tracksBatches => change({ tracksBatches })}
          data-testid="tracks-batches"
        />
      )}
    </OvSectionCard>
  )
}
