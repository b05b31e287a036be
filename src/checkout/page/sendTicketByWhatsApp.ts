/*
 * Loads a sale, the shop's header and the sale's voucher together, and opens the WhatsApp dialog
 * with the ticket as text.
 */
import { showWhatsAppSendDialog } from '../../customers/page/showWhatsAppSendDialog'
import { host } from '../../link/page/host'
import { chatTicketText } from '../chatTicketText'

export async function sendTicketByWhatsApp(saleId: number): Promise<void> {
  const [details, shop, voucher] = await Promise.all([
    host.salesHistory.find(saleId),
    host.shop.loadDocumentHeader(),
    host.monnaie.voucherForSale(saleId),
  ])
  // Without the sale there is neither reference nor text, so no dialog opens.
  if (!details) return
  await showWhatsAppSendDialog({
    title: `Ticket ${details.sale.reference} par WhatsApp`,
    message: chatTicketText(details, shop, voucher),
    customer: details.customer ?? undefined,
  })
}
