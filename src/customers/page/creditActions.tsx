/*
 * Two things to do about a sale on credit: take a payment for it, or remind the customer through
 * WhatsApp. The payment needs a permission before its dialog opens, while the reminder gathers its
 * data first and then shows a message to send.
 */
import { requirePermission } from '../../auth/page/authorisePermission'
import { host, startRecording } from '../../link/page/host'
import { showFailure } from '../../link/page/showFailure'
import { showDialog } from '../../ui/showDialog'
import { type CreditSale, creditReminderText } from '../CreditSale'
import { CreditPaymentDialog } from './CreditPaymentDialog'
import { showWhatsAppSendDialog } from './showWhatsAppSendDialog'

export async function collectCreditPayment(sale: CreditSale): Promise<void> {
  // One recording serves both steps: permission is asked for under its key, and the payment dialog
  // then records with it. A fresh one for the dialog would part the payment from that permission.
  const recording = startRecording()
  const reason = `Encaissement du crédit ${sale.reference}`
  if (!(await requirePermission('credits.collect', reason, recording.key))) return
  await showDialog(close => <CreditPaymentDialog sale={sale} recording={recording} close={close} />)
}

/** Of all that the customer owes, not of this sale alone. */
export async function remindCreditCustomer(sale: CreditSale): Promise<void> {
  const { customerId, customerName } = sale
  try {
    // A sale without a customer has nobody to look up, so it stands alone in the reminder. The
    // three are loaded together, and if one fails no dialog opens and the failure is shown.
    const [shop, customer, sales] = await Promise.all([
      host.shop.loadDocumentHeader(),
      customerId === null ? undefined : host.customers.find(customerId),
      customerId === null ? [sale] : host.credits.creditSalesOfCustomer(customerId),
    ])
    // Should the customer's list come back empty, the message falls back on the sale that was
    // pressed, so it has at least one to speak of.
    await showWhatsAppSendDialog({
      title: customerName ? `Relancer ${customerName}` : 'Relance de crédit par WhatsApp',
      message: creditReminderText(customerName, shop, sales.length > 0 ? sales : [sale]),
      customer,
    })
  } catch (error) {
    showFailure(error)
  }
}
