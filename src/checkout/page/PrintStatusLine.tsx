/*
 * Tells in one line what became of a sale's ticket, as the host reports it. The query has three
 * results that must stay apart: undefined shows nothing, null offers to print through the reprint
 * dialog, and a status picks its text and colour from a table. Only a failed print offers the
 * retry, which the parent carries out.
 */
import { useQuery } from '@tanstack/react-query'
import { Printer, RefreshCw, TriangleAlert } from 'lucide-react'
import type { Sale } from '../../data/db/tables'
import { host } from '../../link/page/host'
import type { PrintOutcome } from '../../printing/ReceiptPrintStatus'
import { Icon } from '../../ui/Icon'
import { OvButton } from '../../ui/OvButton'
import { OvSpinner } from '../../ui/OvSpinner'
import { type OvTone, toneColorPair } from '../../ui/tokens'
import { useReprint } from './useReprint'

/**
 * The Record type demands a text for each PrintOutcome, so a new outcome doesn't compile until it
 * is added here.
 */
const outcomes: Record<PrintOutcome, { text: string; tone: OvTone }> = {
  disabled: { text: 'Impression automatique désactivée', tone: 'neutral' },
  noPrinter: { text: 'Aucune imprimante configurée : ticket non imprimé', tone: 'neutral' },
  printing: { text: 'Impression du ticket…', tone: 'neutral' },
  printed: { text: 'Ticket envoyé à l’imprimante de caisse', tone: 'ok' },
  failed: { text: 'Ticket non imprimé', tone: 'warn' },
}

/** Follows the ticket of a sale just made. */
export function PrintStatusLine({ sale, retry }: { sale: Sale; retry: () => void }) {
  const { data: status } = useQuery({
    queryKey: [['receipts'], sale.id],
    // TanStack Query doesn't accept undefined as a result. Turning it into null also keeps "the
    // host knows nothing" apart from "no answer yet".
    queryFn: async () => (await host.printers.receiptStatus(sale.id)) ?? null,
  })
  // No answer so far, or the first request failed.
  if (status === undefined) return null
  if (status === null) return <ForgottenTicket sale={sale} />
  const { outcome, message } = status
  // A message from the host is put after this text: with "hors ligne", a failure reads "Ticket non
  // imprimé : hors ligne".
  const { text, tone } = outcomes[outcome]
  return (
    <div className="flex flex-col items-center gap-2 text-center" role="status">
      <div className="flex items-center gap-2 body-13 font-medium" style={{ color: toneColorPair(tone) }}>
        {outcome === 'printing' ? (
          <OvSpinner size={16} />
        ) : (
          <Icon icon={outcome === 'failed' ? TriangleAlert : Printer} size={16} />
        )}
        {message ? `${text} : ${message}` : text}
      </div>
      {outcome === 'failed' && (
        <OvButton
          label="Réessayer l’impression"
          icon={RefreshCw}
          variant="secondary"
          size="small"
          action={retry}
          data-testid="receipt-retry"
        />
      )}
    </div>
  )
}

/** The host has started anew since the sale, and no longer knows what became of its ticket. */
function ForgottenTicket({ sale }: { sale: Sale }) {
  // Goes through the reprint dialog and not through retry, so the user chooses the printer and may
  // mark the ticket as a duplicate.
  const { busy, openReprintDialog } = useReprint(sale)
  return (
    <div className="flex flex-col items-center gap-2 text-center" role="status">
      <span className="body-13 font-medium">La caisse a redémarré : vérifiez que le ticket est sorti</span>
      <OvButton
        label="Imprimer le ticket"
        icon={Printer}
        variant="secondary"
        size="small"
        busy={busy}
        action={openReprintDialog}
      />
    </div>
  )
}
