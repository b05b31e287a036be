import { Banknote, Coins } from 'lucide-react'
import { OvButton } from '../../ui/OvButton'
import { OvDialog } from '../../ui/OvDialog'
import { OvMoneyText } from '../../ui/OvMoneyText'
import { OvSuccessMark } from '../../ui/OvSuccessMark'
import type { SaleAnswer } from '../SaleAnswer'
import { PaymentAmountBanner } from './PaymentAmountBanner'

interface SaleCompletedDialogProps {
  sold: SaleAnswer
  close: () => void
}

/** Confirms a recorded sale, and says what to give back. */
export function SaleCompletedDialog({ sold, close }: SaleCompletedDialogProps) {
  const { reference, total, changeAmount, dueAmount } = sold.sale
  return (
    <OvDialog
      title="Vente enregistrée"
      icon={<OvSuccessMark />}
      width={470}
      persistent
      onClose={close}
      actions={<OvButton label="Nouvelle vente" shortcut="Entrée" autofocus action={close} />}
      data-testid="sale-completed"
    >
      <div className="flex flex-col items-center gap-3">
        <p className="font-mono body-13 text-muted">Ticket {reference}</p>
        <OvMoneyText amount={total} size={36} />
        {changeAmount > 0 && (
          <PaymentAmountBanner label="Monnaie à rendre" amount={changeAmount} tone="ok" icon={Banknote} emphasised />
        )}
        {dueAmount > 0 && (
          <PaymentAmountBanner label="Ajouté au crédit du client" amount={dueAmount} tone="info" icon={Coins} />
        )}
      </div>
    </OvDialog>
  )
}
