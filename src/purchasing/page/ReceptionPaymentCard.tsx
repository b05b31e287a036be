/*
 * Draws the payment part of a goods reception, as a card that keeps no state of its own: each
 * input hands a partial edit to `change` or is wired through `field`. The mode decides what is
 * drawn: the amount for a deposit, the method and its reference for anything but credit, and the
 * till switch when the method is cash. Mode and method arrive already resolved beside the raw
 * form, so the card shows what applies.
 */
import { Wallet } from 'lucide-react'
import { AmountField } from '../../ui/AmountField'
import { OvSectionCard } from '../../ui/OvSectionCard'
import { OvSectionHeading } from '../../ui/OvSectionHeading'
import { OvSegmentedControl } from '../../ui/OvSegmentedControl'
import { OvSelect } from '../../ui/OvSelect'
import { OvTextField } from '../../ui/OvTextField'
import { ResponsiveFieldRow } from '../../ui/ResponsiveFieldRow'
import { SwitchRow } from '../../ui/SwitchRow'
import type { textFields } from '../../ui/useForm'
import type { ReceptionPaymentMode } from '../Reception'
import type { ReceptionForm } from './ReceptionScreen'
import { TillPaymentSwitch } from './TillPaymentSwitch'
import type { useSupplierPaymentMethods } from './useSupplierPaymentMethods'

const modes: { value: ReceptionPaymentMode; label: string }[] = [
  { value: 'all', label: 'Payé' },
  { value: 'partial', label: 'Acompte' },
  { value: 'credit', label: 'À crédit' },
]

interface ReceptionPaymentCardProps {
  form: ReceptionForm
  change: (edit: Partial<ReceptionForm>) => void
  field: ReturnType<typeof textFields<ReceptionForm>>
  /**
   * Without a supplier nobody can be owed the rest, so the deposit and credit segments are
   * disabled and a hint says why.
   */
  hasSupplier: boolean
  /**
   * Worked out by the caller from the whole reception. `form.payment` keeps the raw choice, so the
   * two may differ.
   */
  mode: ReceptionPaymentMode
  methods: ReturnType<typeof useSupplierPaymentMethods>
  /**
   * The method chosen in the form or, failing that, the usual one; null when there is neither.
   */
  methodId: number | null
}

export function ReceptionPaymentCard(props: ReceptionPaymentCardProps) {
  const { form, change, field, hasSupplier, mode, methods, methodId } = props
  return (
    <OvSectionCard className="flex flex-col gap-3.5">
      <OvSectionHeading icon={Wallet} hue="sky" title="Paiement" />
      <OvSegmentedControl
        label="Paiement"
        segments={modes.map(segment => ({ ...segment, disabled: segment.value !== 'all' && !hasSupplier }))}
        selected={mode}
        onChange={payment => change({ payment })}
        className="self-start"
      />
      {!hasSupplier && (
        <p className="body-12.5 text-muted">Choisissez un fournisseur pour payer plus tard ou en plusieurs fois.</p>
      )}
      {mode === 'partial' && (
        <AmountField label="Montant payé maintenant" {...field('partPaid')} data-testid="purchase-paid" />
      )}
      {mode !== 'credit' && (
        <>
          <ResponsiveFieldRow>
            <OvSelect
              label="Moyen de paiement"
              value={methodId}
              options={methods.options}
              onChange={methodId => change({ methodId })}
            />
            <OvTextField label="Référence du paiement" {...field('paymentReference')} />
          </ResponsiveFieldRow>
          {methods.isCash(methodId) && (
            <TillPaymentSwitch
              till={methods.tillFor(methodId)}
              value={form.fromTill}
              onChange={fromTill => change({ fromTill })}
            />
          )}
        </>
      )}
      <OvTextField label="Notes" {...field('notes')} />
      <SwitchRow
        title="Mettre à jour les prix d'achat (coût moyen)"
        subtitle="Le prix d'achat de chaque article devient la moyenne entre le stock existant et la marchandise reçue. Il sert au calcul du bénéfice."
        checked={form.updateCostPrice}
        onChange={updateCostPrice => change({ updateCostPrice })}
      />
    </OvSectionCard>
  )
}
