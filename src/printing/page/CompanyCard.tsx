/*
 * Shows the inputs for the name, address and phone of the shop that receipts carry. The card keeps
 * no state: `field`, handed in by the caller, gives each input its other props by key.
 */
import { Building2, MapPin, Phone, Store } from 'lucide-react'
import { OvSectionCard } from '../../ui/OvSectionCard'
import { OvSectionHeading } from '../../ui/OvSectionHeading'
import { OvTextField } from '../../ui/OvTextField'
import type { IdentityFields } from './LogoScreen'

/**
 * The props from `field` are spread last, so they would win over a label, hint or icon of the same
 * name.
 */
export function CompanyCard({ field }: IdentityFields) {
  return (
    <OvSectionCard className="flex flex-col gap-4">
      <OvSectionHeading
        icon={Building2}
        hue="slate"
        title="Informations entreprise"
        subtitle="Ces informations s'affichent sur les tickets de caisse"
      />
      <OvTextField
        label="Nom de l'entreprise"
        hint="Ex : Pharmacie du Plateau"
        icon={Store}
        {...field('companyName')}
      />
      <OvTextField
        label="Adresse"
        hint="Ex : 12 avenue du Marché, Abidjan"
        icon={MapPin}
        {...field('companyAddress')}
      />
      <OvTextField
        label="Téléphone"
        hint="Ex : 27 20 00 00 00"
        icon={Phone}
        inputMode="tel"
        {...field('companyPhone')}
      />
    </OvSectionCard>
  )
}
