/*
 * Lets a component reprint one sale: the dialog gives printer and duplicate flag, the host prints,
 * and `showPrintResult` receives the outcome.
 */
import type { Sale } from '../../data/db/tables'
import { host } from '../../link/page/host'
import { useWork } from '../../link/page/useWork'
import { showPrintResult } from '../../printing/page/showPrintResult'
import { showDialog } from '../../ui/showDialog'
import { type Reprint, ReprintDialog } from './ReprintDialog'

/** Prints the ticket of a sale of the past, once it is known where. */
export function useReprint(sale: Sale) {
  const { busy, run } = useWork()

  async function openReprintDialog() {
    const printers = await host.printers.list()
    const chosen = await showDialog<Reprint>(close => <ReprintDialog sale={sale} printers={printers} close={close} />)
    // Leaving the dialog without a choice prints nothing. Only the printing goes through `run`,
    // not the wait for the user's choice.
    if (chosen) await run(() => reprint(chosen))
  }
  const reprint = ({ printerId, isDuplicate }: Reprint) =>
    host.receipts.reprint(sale.id, printerId, isDuplicate).then(showPrintResult)

  return { busy, openReprintDialog }
}
