/*
 * Prints a customer's account statement or offers it for sending by WhatsApp, both from what the
 * host draws up. A failure ends in an error snack and does not reach the caller.
 */
import { host } from '../../link/page/host'
import { printPdfA4 } from '../../link/page/printPdfA4'
import { showAppSnack } from '../../ui/showAppSnack'
import { showWhatsAppSendDialog } from './showWhatsAppSendDialog'

const sayWhy = (error: Error) => showAppSnack(`Relevé impossible : ${error.message}`, { error: true })

export const printStatement = (customerId: number): Promise<void> =>
  host.credits.drawStatement(customerId).then(printPdfA4).catch(sayWhy)

export async function sendStatementByWhatsApp(customerId: number): Promise<void> {
  try {
    // Neither needs the other, so both load together; if one fails, no dialog opens.
    const [message, customer] = await Promise.all([
      host.credits.statementWhatsAppText(customerId),
      host.customers.find(customerId),
    ])
    await showWhatsAppSendDialog({ title: `Relevé de ${customer.name}`, message, customer })
  } catch (error) {
    sayWhy(error as Error)
  }
}
