/*
 * Sums up the money of a sale and offers to cancel it. Subtotal, total and paid amount are shown
 * in any case; the other amounts get a line only when they are above zero. Cancelling first asks
 * the host what it would entail, and the dialog opens with that answer.
 */
import { Ban, Calculator } from 'lucide-react'
import type { ReactNode } from 'react'
import { formatMoney } from '../../common/format'
import type { Sale } from '../../data/db/tables'
import { host } from '../../link/page/host'
import { showFailure } from '../../link/page/showFailure'
import { OvButton } from '../../ui/OvButton'
import { OvChip } from '../../ui/OvChip'
import { OvMoneyText } from '../../ui/OvMoneyText'
import { OvSectionCard } from '../../ui/OvSectionCard'
import { OvSectionHeading } from '../../ui/OvSectionHeading'
import { showDialog } from '../../ui/showDialog'
import { type OvTone, toneColorPair } from '../../ui/tokens'
import type { SaleDetails } from '../host/SaleRepository'
import { takenBack } from '../saleFigures'
import { SaleCancellationDialog } from './SaleCancellationDialog'

export function SaleSummaryCard({ sale, refunded }: Pick<SaleDetails, 'sale' | 'refunded'>) {
  const { subtotal, discountAmount, taxAmount, total, paidAmount, changeAmount, dueAmount } = sale
  // The value of the returned articles isn't among the sale's fields read above; takenBack derives
  // it from the sale and the refunded amount.
  const returned = takenBack({ sale, refunded })
  // Discount and returns are positive figures, negated only for display: a discount of 500 passes
  // the test and reads as -500. A cancelled sale shows neither an amount still due nor the button
  // to cancel it again.
  return (
    <OvSectionCard className="flex flex-col gap-2.5">
      <OvSectionHeading
        icon={Calculator}
        hue="indigo"
        title="Résumé"
        trailing={sale.status === 'cancelled' && <OvChip label="Annulée" tone="err" />}
      />
      <SaleSummaryRow label="Sous-total" amount={subtotal} />
      {discountAmount > 0 && <SaleSummaryRow label="Remise" amount={-discountAmount} tone="err" />}
      {taxAmount > 0 && <SaleSummaryRow label="Taxes" amount={taxAmount} />}
      <div className="border-t border-divider" />
      <Row label="Total">
        <OvMoneyText amount={total} size={26} />
      </Row>
      <SaleSummaryRow label="Payé" amount={paidAmount} tone="ok" />
      {changeAmount > 0 && <SaleSummaryRow label="Monnaie rendue" amount={changeAmount} />}
      {returned > 0 && <SaleSummaryRow label="Articles rendus" amount={-returned} />}
      {refunded > 0 && <SaleSummaryRow label="Rendu ou en avoir" amount={refunded} />}
      {sale.status !== 'cancelled' && (
        <>
          {dueAmount > 0 && <SaleSummaryRow label="Reste à payer" amount={dueAmount} tone="warn" />}
          <div className="mt-1.5 flex flex-col gap-2 border-t border-divider pt-4">
            <OvButton
              label="Annuler cette vente"
              icon={Ban}
              variant="dangerGhost"
              expand
              action={() => openCancelDialog(sale)}
              data-testid="sale-cancel"
            />
            <p className="text-center body-12 text-muted">Requiert le PIN d'un responsable</p>
          </div>
        </>
      )}
    </OvSectionCard>
  )
}

/** Nobody types a PIN and a reason for a sale that can't be cancelled. */
async function openCancelDialog(sale: Sale): Promise<void> {
  try {
    // If this rejects, the dialog is never opened and the failure is shown instead. Its answer is
    // spread into the dialog as props, so the field names of the two must match.
    const consequences = await host.cancellations.foresee(sale.id)
    await showDialog(close => <SaleCancellationDialog sale={sale} {...consequences} close={() => close()} />)
  } catch (error) {
    showFailure(error)
  }
}

/**
 * Without a tone the colour stays undefined, React sets no style, and the amount takes the colour
 * around it.
 */
const SaleSummaryRow = ({ label, amount, tone }: { label: string; amount: number; tone?: OvTone }) => (
  <Row label={label}>
    <span className="font-semibold tabular-nums" style={{ color: tone && toneColorPair(tone) }}>
      {formatMoney(amount)}
    </span>
  </Row>
)

/**
 * Takes the amount as children so that the total can be drawn larger than the other lines.
 */
const Row = ({ label, children }: { label: string; children: ReactNode }) => (
  <div className="flex items-baseline justify-between gap-3">
    <span className="text-secondary">{label}</span>
    {children}
  </div>
)
