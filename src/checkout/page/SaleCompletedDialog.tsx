/*
 * Shows what is left to do after a sale: which amounts to hand back or book, the change voucher if
 * there is one, and the ticket's printing. Everything shown comes from the one SaleAnswer, and a
 * banner or card appears only when its amount or record is there. The dialog's own closing and the
 * main button share begin, while F4 closes and goes straight on to paying what the cart holds.
 * Printing again and sending by WhatsApp both pass through handOut.
 */
import { Banknote, Coins, MessageCircle, TriangleAlert } from 'lucide-react'
import { useRef } from 'react'
import { useCart } from '../../cart/page/useCart'
import { formatMoney } from '../../common/format'
import type { Prescription } from '../../data/db/tables'
import { host } from '../../link/page/host'
import { showFailure } from '../../link/page/showFailure'
import { OvButton } from '../../ui/OvButton'
import { OvCallout } from '../../ui/OvCallout'
import { OvDialog } from '../../ui/OvDialog'
import { OvMoneyText } from '../../ui/OvMoneyText'
import { OvSuccessMark } from '../../ui/OvSuccessMark'
import { useJustShown } from '../../ui/useJustShown'
import { useKeysOnTop } from '../../ui/useKeysOnTop'
import { ChangeVoucherCard } from '../../vouchers/page/ChangeVoucherCard'
import type { SaleAnswer } from '../SaleAnswer'
import { PaymentAmountBanner } from './PaymentAmountBanner'
import { PrintStatusLine } from './PrintStatusLine'
import { sendTicketByWhatsApp } from './sendTicketByWhatsApp'

interface SaleCompletedDialogProps {
  sold: SaleAnswer
  close: () => void
  /** What has been scanned meanwhile. */
  payNext?: () => void
}

/** Confirms a recorded sale, says what to give back, and follows its ticket. */
export function SaleCompletedDialog({ sold, close, payNext }: SaleCompletedDialogProps) {
  // While isJustShown() answers true, begin does nothing, so that a key press or click landing
  // just as the dialog appears doesn't dismiss it before the change has been read.
  const isJustShown = useJustShown()
  const begin = () => isJustShown() || close()
  const next = useRef<HTMLButtonElement>(null)
  const { sale, insurerShare = 0, prescription, creditNote, voucher, voucherError } = sold
  // The cart is read at the key press, not subscribed to, so it includes what was scanned since
  // the dialog opened. With an empty cart F4 does nothing here. Without payNext it only closes.
  useKeysOnTop(next, ({ key }) => {
    if (key !== 'F4' || useCart.getState().items.length === 0) return false
    close()
    payNext?.()
    return true
  })
  // A voucher takes its part out of the change: 700 to give back with a voucher of 500 leaves 200
  // in cash. At 0 the cash banner is left out.
  const cashChange = sale.changeAmount - (voucher?.amount ?? 0)

  /** Enter begins the next sale afterwards, as it says. */
  function handOut(ticket: Promise<unknown>) {
    // The pressed button would otherwise keep the focus, and Enter would press it again. The
    // ticket is already under way by now; nothing waits for it, and a failure is shown when it
    // comes.
    next.current?.focus()
    ticket.catch(showFailure)
  }

  return (
    <OvDialog
      title="Vente enregistrée"
      icon={<OvSuccessMark />}
      width={470}
      persistent
      onClose={begin}
      data-testid="sale-completed"
    >
      <div className="flex flex-col items-center gap-3">
        <p className="font-mono body-13 text-muted">Ticket {sale.reference}</p>
        {prescription && <p className="body-13 text-muted">{prescriptionText(prescription)}</p>}
        <OvMoneyText amount={sale.total} size={36} />
        {insurerShare > 0 && (
          <p className="-mt-2 body-13 text-muted">
            Assurance {formatMoney(insurerShare)} · patient {formatMoney(sale.total - insurerShare)}
          </p>
        )}
        {cashChange > 0 && (
          <PaymentAmountBanner
            label={voucher ? 'Monnaie à rendre en espèces' : 'Monnaie à rendre'}
            amount={cashChange}
            tone="ok"
            icon={Banknote}
            emphasised
          />
        )}
        {voucher && <ChangeVoucherCard voucher={voucher} />}
        {voucherError && (
          <OvCallout
            icon={TriangleAlert}
            tone="warn"
            title="Bon Olvex non créé : rendez toute la monnaie en espèces"
            text={voucherError}
          />
        )}
        {creditNote && (
          <PaymentAmountBanner
            label={`Réglé par l’avoir · il en reste ${formatMoney(creditNote.left)}`}
            amount={creditNote.paid}
            tone="ok"
            icon={Coins}
          />
        )}
        {sale.dueAmount > 0 && (
          <PaymentAmountBanner label="Ajouté au crédit du client" amount={sale.dueAmount} tone="info" icon={Coins} />
        )}
        <PrintStatusLine sale={sale} retry={() => handOut(host.printers.printReceiptAgain(sale.id))} />
        <div className="mt-2 flex flex-wrap justify-center gap-2.5">
          <OvButton
            label="WhatsApp"
            icon={MessageCircle}
            variant="secondary"
            action={() => handOut(sendTicketByWhatsApp(sale.id))}
            data-testid="receipt-whatsapp"
          />
          <OvButton ref={next} label="Nouvelle vente" shortcut="Entrée" autofocus action={begin} />
        </div>
      </div>
    </OvDialog>
  )
}

/**
 * An exempted sale has a number too, so both wordings end with it.
 */
const prescriptionText = ({ exempted, number }: Prescription) =>
  `${exempted ? 'Sans ordonnance, enregistré' : 'Ordonnance'} ${number}`
