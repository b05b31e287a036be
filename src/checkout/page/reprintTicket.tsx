/*
 * Prints a ticket again in two steps that the caller joins: `chooseReprint` fetches the printers
 * and asks, then `reprintTicket` hands the choice to the host.
 */
import type { Sale } from '../../data/db/tables'
import { host } from '../../link/page/host'
import { showAppSnack } from '../../ui/showAppSnack'
import { showDialog } from '../../ui/showDialog'
import { type Reprint, ReprintDialog } from './ReprintDialog'

/** Asks for the choices of a reprint; nothing when the user left. */
export async function chooseReprint(sale: Sale): Promise<Reprint | undefined> {
  const printers = await host.printers.list()
  return showDialog<Reprint>(close => <ReprintDialog sale={sale} printers={printers} close={close} />)
}

export async function reprintTicket(saleId: number, { printerId, isDuplicate }: Reprint): Promise<void> {
  const { success, message } = await host.receipts.reprint(saleId, printerId, isDuplicate)
  // The host's message is shown either way; a call that fails outright shows nothing here and
  // reaches the caller.
  showAppSnack(message, { error: !success })
}
