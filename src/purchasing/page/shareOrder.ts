/*
 * Passes an order on as a WhatsApp message, as copied text or as a printed form. Message and copy
 * both take their words from orderShareText, so the copy can stand in when WhatsApp doesn't open.
 */
import { host } from '../../link/page/host'
import { printDrawing } from '../../link/page/printPdfA4'
import { showToast } from '../../ui/showToast'
import { normaliseWhatsAppPhone, openWhatsApp } from '../../ui/whatsApp'
import { type OrderMessageFacts, orderShareText, type SupplierOrderWithItems } from '../SupplierOrderWithItems'

/** To be called within the press of a button: what it needs has been read before. */
export function sendOrderByWhatsApp(order: SupplierOrderWithItems, facts: OrderMessageFacts): void {
  // Nothing is awaited before openWhatsApp: a browser may block a window that opens once the press
  // is over.
  const phone = normaliseWhatsAppPhone(order.supplier?.phone ?? '')
  if (openWhatsApp(phone, orderShareText(order, facts))) return
  showToast("WhatsApp ne s'ouvre pas", { detail: 'Copiez le texte de la commande à la place.', tone: 'warn' })
}

export async function copyOrderText(order: SupplierOrderWithItems, facts: OrderMessageFacts): Promise<void> {
  // writeText rejects when the browser refuses the clipboard.
  try {
    await navigator.clipboard.writeText(orderShareText(order, facts))
    showToast('Commande copiée', { detail: 'Collez-la dans un e-mail ou un message.', tone: 'ok' })
  } catch {
    showToast('Impossible', { detail: "Le navigateur n'a pas permis la copie.", tone: 'warn' })
  }
}

export const printPurchaseOrder = (id: number) => printDrawing(host.supplierOrders.orderForm(id))
