/*
 * Shows the inputs for what is printed on invoices and quotes, and below them those for repairs:
 * warranty, time until a device counts as abandoned, and terms of deposit. Like the other identity
 * card, it holds no values: `field` supplies the props of each input by its key, so a new input
 * needs a key that `field` knows.
 */
import {
  CalendarClock,
  FileText,
  Hash,
  Landmark,
  Mail,
  MessageSquareText,
  Percent,
  ShieldCheck,
  Wallet,
} from 'lucide-react'
import { OvSectionCard } from '../../ui/OvSectionCard'
import { OvSectionHeading } from '../../ui/OvSectionHeading'
import { OvTextArea } from '../../ui/OvTextArea'
import { OvTextField } from '../../ui/OvTextField'
import type { IdentityFields } from './LogoScreen'

/** What the law and the customers want to read on invoices, quotes and repair slips. */
export function InvoiceCard({ field }: IdentityFields) {
  // The numbers of days are text inputs: `inputMode` merely picks the keyboard on touch screens
  // and keeps no letters out, so nothing is checked here. Two labels promise a meaning that
  // readers of the values must keep: a warranty of 0 days is none, and empty deposit terms stand
  // for the default text. The test id of the NCC comes after the spread, so `field` can't replace
  // it.
  return (
    <OvSectionCard className="flex flex-col gap-4">
      <OvSectionHeading
        icon={FileText}
        hue="slate"
        title="Factures et devis"
        subtitle="Mentions imprimées sur les factures A4 et les devis."
      />
      <OvTextField
        label="N° de compte contribuable (NCC)"
        hint="Ex : 1234567 A"
        icon={Hash}
        {...field('ncc')}
        data-testid="company-ncc"
      />
      <OvTextField label="RCCM" hint="Ex : CI-ABJ-2020-B-12345" icon={Landmark} {...field('rccm')} />
      <OvTextField
        label="Régime d'imposition"
        hint="Ex : Réel normal, RSI, TEE"
        icon={Percent}
        {...field('taxRegime')}
      />
      <OvTextField label="E-mail" icon={Mail} inputMode="email" autoCapitalize="none" {...field('email')} />
      <OvTextArea
        label="Coordonnées de paiement"
        hint="Banque, RIB, numéro Wave ou Orange Money…"
        icon={Wallet}
        {...field('paymentDetails')}
      />
      <OvTextArea
        label="Conditions / message en bas de facture"
        hint="Ex : Paiement à 30 jours. Merci de votre confiance."
        icon={MessageSquareText}
        {...field('invoiceFooter')}
      />
      <OvTextField
        label="Validité des devis (jours)"
        icon={CalendarClock}
        inputMode="numeric"
        {...field('quoteValidityDays')}
      />
      <h3 className="mt-1 body-14 font-bold text-strong">Réparations</h3>
      <OvTextField
        label="Garantie des réparations (jours, 0 = sans garantie)"
        icon={ShieldCheck}
        inputMode="numeric"
        {...field('repairWarrantyDays')}
      />
      <OvTextField
        label="Appareil considéré abandonné après (jours)"
        icon={CalendarClock}
        inputMode="numeric"
        {...field('repairAbandonDays')}
      />
      <OvTextArea
        label="Conditions du bon de dépôt (vide = texte par défaut)"
        icon={FileText}
        {...field('repairConditions')}
      />
    </OvSectionCard>
  )
}
