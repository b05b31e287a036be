import { Printer } from 'lucide-react'
import { useState } from 'react'
import type { Sale } from '../../data/db/tables'
import { host } from '../../link/page/host'
import { showFailure } from '../../link/page/showFailure'
import { showPrintResult } from '../../printing/page/showPrintResult'
import { HeaderActionButton } from '../../ui/HeaderActionButton'
import { showDialog } from '../../ui/showDialog'
import { type Reprint, ReprintDialog } from './ReprintDialog'

/** Prints the ticket of a sale of the past. */
export function ReprintButton({ sale }: { sale: Sale }) {
  const [busy, setBusy] = useState(false)

  async function openReprintDialog() {
    const printers = await host.printers.list()
    const chosen = await showDialog<Reprint>(close => <ReprintDialog sale={sale} printers={printers} close={close} />)
    if (chosen) await reprint(chosen)
  }
  async function reprint({ printerId, isDuplicate }: Reprint) {
    setBusy(true)
    await host.receipts.reprint(sale.id, printerId, isDuplicate).then(showPrintResult).catch(showFailure)
    setBusy(false)
  }
  return <HeaderActionButton icon={Printer} label="Imprimer" primary busy={busy} action={openReprintDialog} />
}
