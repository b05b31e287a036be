/*
 * Offers the cashier chips for splitting the change: nothing as a voucher, the amounts that
 * changeVoucherOptions suggests, or another amount typed in a dialog. It keeps no state of its
 * own: the choice comes in as a prop and each new one goes out through onChange. An amount from
 * the dialog therefore lights a chip only if it equals one of the suggestions.
 */
import { Coins } from 'lucide-react'
import { formatMoney } from '../../common/format'
import { Icon } from '../../ui/Icon'
import { OvFilterChip } from '../../ui/OvFilterChip'
import { showDialog } from '../../ui/showDialog'
import { changeVoucherOptions } from '../changeVoucherOptions'
import { OtherVoucherAmountDialog } from './OtherVoucherAmountDialog'
import { VoucherFrame } from './VoucherFrame'

interface ChangeVoucherSelectorProps {
  /** In whole francs. */
  change: number
  voucherMax: number
  /** 0: all the change is given in cash. */
  chosen: number
  /**
   * Gets 0 when the whole change is to be cash, otherwise the francs that go on the voucher.
   */
  onChange: (amount: number) => void
}

/** Lets the cashier give a part of the change as a voucher. */
export function ChangeVoucherSelector({ change, voucherMax, chosen, onChange }: ChangeVoucherSelectorProps) {
  async function askOtherAmount() {
    // Neither the change nor the limit may be exceeded: with change 730 and limit 500 it is 500,
    // with change 300 it is 300.
    const most = Math.min(change, voucherMax)
    const amount = await showDialog<number>(close => (
      <OtherVoucherAmountDialog most={most} initial={chosen} close={close} />
    ))
    // Closed without an amount, the dialog gives undefined and the earlier choice stands.
    if (amount !== undefined) onChange(amount)
  }
  return (
    <VoucherFrame data-testid="monnaie-change-picker">
      <p className="mb-2.5 flex items-center gap-2 body-13 font-semibold text-strong">
        <Icon icon={Coins} size={18} className="shrink-0 text-(--hue-amber-ink)" />
        Pas de pièces ? Rendez en monnaie Olvex (QR sur le ticket)
      </p>
      {/* Narrow enough for one row beside the keypad. */}
      <div className="flex flex-wrap gap-2 touch:[&_button]:px-3">
        <OvFilterChip label="Tout en espèces" hue="amber" selected={chosen === 0} action={() => onChange(0)} />
        {changeVoucherOptions(change, voucherMax).map(amount => (
          <OvFilterChip
            key={amount}
            label={amount === change ? `Tout en Olvex (${formatMoney(amount)})` : `${formatMoney(amount)} en Olvex`}
            hue="amber"
            selected={amount === chosen}
            action={() => onChange(amount)}
            data-testid={`monnaie-option-${amount}`}
          />
        ))}
        <OvFilterChip label="Autre…" hue="amber" selected={false} action={askOtherAmount} />
      </div>
    </VoucherFrame>
  )
}
