import { Printer } from 'lucide-react'
import type { Sale } from '../../data/db/tables'
import { HeaderActionButton } from '../../ui/HeaderActionButton'
import { useReprint } from './useReprint'

/** Prints the ticket of a sale of the past. */
export function ReprintButton({ sale }: { sale: Sale }) {
  const { busy, openReprintDialog } = useReprint(sale)
  return <HeaderActionButton icon={Printer} label="Imprimer" primary busy={busy} action={openReprintDialog} />
}
