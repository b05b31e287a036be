/*
 * Shows the state of the printer link as a coloured pill, and asks the host to reconnect when it
 * is clicked. The state comes from a query; its status picks an entry from a table of labels,
 * tones and tooltips.
 */
import { useQuery } from '@tanstack/react-query'
import { Printer } from 'lucide-react'
import { host } from '../../link/page/host'
import { OvStatusPill } from '../../ui/OvStatusPill'
import type { OvTone } from '../../ui/tokens'
import type { PrinterLinkState, PrinterLinkStatus } from '../PrinterLink'

type LinkLook = { label: string; tone: OvTone; tooltip: (state: PrinterLinkState) => string }

/**
 * Excluding 'none' makes the compiler demand a look for each other status, so a new one cannot be
 * forgotten here.
 */
const looks: Record<Exclude<PrinterLinkStatus, 'none'>, LinkLook> = {
  connected: { label: 'Imprimante connectée', tone: 'ok', tooltip: () => 'connectée, prête à imprimer' },
  connecting: { label: 'Connexion imprimante…', tone: 'brand', tooltip: () => 'connexion en cours' },
  unreachable: {
    label: 'Imprimante injoignable',
    tone: 'err',
    // With no message and a printer named "Comptoir", the tooltip reads "Comptoir : injoignable",
    // with the hint to click on a second line.
    tooltip: ({ message }) => `${message ?? 'injoignable'}\nCliquez pour réessayer`,
  },
  idle: {
    label: 'Imprimante en attente',
    tone: 'neutral',
    tooltip: () => 'pas reliée pour l’instant\nCliquez pour la connecter',
  },
}

/** How the Bluetooth link to the receipt printer stands; nothing for a shop that prints in another way. */
export function PrinterLinkChip({ compact }: { compact?: boolean }) {
  const { data: state } = useQuery({ queryKey: [['printerLink']], queryFn: () => host.printers.linkState() })
  // Covers the time before the first answer too. It also narrows the status, which the lookup
  // below needs.
  if (!state || state.status === 'none') return null
  const { label, tone, tooltip } = looks[state.status]
  return (
    <OvStatusPill
      icon={Printer}
      tone={tone}
      label={compact ? undefined : label}
      aria-label={label}
      tooltip={`${state.printerName ?? 'Imprimante'} : ${tooltip(state)}`}
      busy={state.status === 'connecting'}
      action={() => host.printers.reconnectNow()}
      data-testid="printer-link"
    />
  )
}
