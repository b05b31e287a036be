/*
 * Sums up a ledger above its table: opening balance, entries, exits and closing balance, then a
 * chip telling whether the register holds together. The totals are worked out from the ledger
 * given, so they cover the same period as its lines. The year chips keep no state of their own;
 * they hand the choice to the parent, which comes back with another ledger.
 */
import { formatQuantity } from '../../common/format'
import { OvChip } from '../../ui/OvChip'
import { OvFilterChip } from '../../ui/OvFilterChip'
import { OvSectionCard } from '../../ui/OvSectionCard'
import {
  closingBalance,
  isBalanced,
  isGap,
  type NarcoticLedger,
  offTheList,
  totalIn,
  totalOut,
} from '../NarcoticLedger'

interface NarcoticProductCardProps {
  ledger: NarcoticLedger
  year?: number
  /** Without one, the whole past is shown. */
  setYear: (year?: number) => void
}

export function NarcoticProductCard({ ledger, year, setYear }: NarcoticProductCardProps) {
  // In 2025 the chips are 2025, 2024 and « Tout ». The last stands for undefined, which equals a
  // missing `year`, so it is the one selected when no year is set.
  const thisYear = new Date().getFullYear()
  const { endedAt } = ledger.product
  return (
    <OvSectionCard spacing={16} className="flex shrink-0 flex-wrap items-center gap-x-7 gap-y-3">
      <Figure label="Solde de départ" value={ledger.openingBalance} />
      <Figure label="Entrées" value={totalIn(ledger)} />
      <Figure label="Sorties" value={totalOut(ledger)} />
      <Figure label="Solde" value={closingBalance(ledger)} isMain />
      <RegisterState ledger={ledger} />
      {endedAt && <OvChip label={offTheList(endedAt)} tone="neutral" large />}
      <div className="ml-auto flex gap-2">
        {[thisYear, thisYear - 1, undefined].map(choice => (
          <OvFilterChip
            key={choice ?? 'all'}
            label={String(choice ?? 'Tout')}
            selected={choice === year}
            action={() => setYear(choice)}
          />
        ))}
      </div>
    </OvSectionCard>
  )
}

/**
 * `isMain` changes the size of the figure, not how it is written.
 */
function Figure({ label, value, isMain }: { label: string; value: number; isMain?: boolean }) {
  return (
    <div>
      <div className="body-12 text-muted">{label}</div>
      <div className={isMain ? 'figure-26' : 'figure-18'}>{formatQuantity(value)}</div>
    </div>
  )
}

/**
 * A balanced ledger is settled first, so what follows deals with gaps alone. A gap with the stock
 * is named with its amount, even if the lines have gaps too; otherwise the chip points to the
 * register, where the rows carry their own amounts.
 */
function RegisterState({ ledger }: { ledger: NarcoticLedger }) {
  const { stockGap } = ledger
  if (isBalanced(ledger)) return <OvChip label="Registre continu, stock conforme" tone="ok" large />
  const label = isGap(stockGap) ? `Écart de ${formatQuantity(stockGap)} avec le stock` : 'Écart dans le registre'
  return <OvChip label={label} tone="err" large />
}
