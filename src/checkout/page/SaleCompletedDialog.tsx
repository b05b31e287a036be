import { Banknote, Coins, MessageCircle } from 'lucide-react'
import type { Prescription } from '../../data/db/tables'
import { showFailure } from '../../link/page/showFailure'
import { OvButton } from '../../ui/OvButton'
import { OvDialog } from '../../ui/OvDialog'
import { OvMoneyText } from '../../ui/OvMoneyText'
import { OvSuccessMark } from '../../ui/OvSuccessMark'
import type { SaleAnswer } from '../SaleAnswer'
import { PaymentAmountBanner } from './PaymentAmountBanner'
import { PrintStatusLine } from './PrintStatusLine'
import { sendTicketByWhatsApp } from './sendTicketByWhatsApp'

interface SaleCompletedDialogProps {
  sold: SaleAnswer
  close: () => void
}

/** Confirms a recorded sale, says what to give back, and follows its ticket. */
export function SaleCompletedDialog({ sold, close }: SaleCompletedDialogProps) {
  const { sale, prescription } = sold
  return (
    <OvDialog
      title="Vente enregistrée"
      icon={<OvSuccessMark />}
      width={470}
      persistent
      onClose={close}
      data-testid="sale-completed"
    >
      <div className="flex flex-col items-center gap-3">
        <p className="font-mono body-13 text-muted">Ticket {sale.reference}</p>
        {prescription && <p className="body-13 text-muted">{prescriptionText(prescription)}</p>}
        <OvMoneyText amount={sale.total} size={36} />
        {sale.changeAmount > 0 && (
          <PaymentAmountBanner
            label="Monnaie à rendre"
            amount={sale.changeAmount}
            tone="ok"
            icon={Banknote}
            emphasised
          />
        )}
        {sale.dueAmount > 0 && (
          <PaymentAmountBanner label="Ajouté au crédit du client" amount={sale.dueAmount} tone="info" icon={Coins} />
        )}
        <PrintStatusLine saleId={sale.id} />
        <div className="mt-2 flex flex-wrap justify-center gap-2.5">
          <OvButton
            label="WhatsApp"
            icon={MessageCircle}
            variant="secondary"
            action={() => sendTicketByWhatsApp(sale.id).catch(showFailure)}
            data-testid="receipt-whatsapp"
          />
          <OvButton label="Nouvelle vente" shortcut="Entrée" autofocus action={close} />
        </div>
      </div>
    </OvDialog>
  )
}

const prescriptionText = ({ exempted, number }: Prescription) =>
  `${exempted ? 'Sans ordonnance, enregistré' : 'Ordonnance'} ${number}`
