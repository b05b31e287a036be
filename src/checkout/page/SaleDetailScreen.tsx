/*
 * Shows one recorded sale, found by the id in the route, with header actions for its invoice,
 * WhatsApp and reprinting. Two queries feed the page: the sale decides whether there is anything
 * to show, while the coverages only add to the main card and count as an empty list until they
 * arrive. The header actions wait for the sale, since two of them need its record.
 */
import { useQuery } from '@tanstack/react-query'
import { FileText, MessageCircle } from 'lucide-react'
import type { Sale } from '../../data/db/tables'
import { host } from '../../link/page/host'
import { printPdfA4 } from '../../link/page/printPdfA4'
import { showFailure } from '../../link/page/showFailure'
import { useWork } from '../../link/page/useWork'
import { HeaderActionButton } from '../../ui/HeaderActionButton'
import { useRouteId } from '../../ui/navigation'
import { OvEmptyState } from '../../ui/OvEmptyState'
import { OvLoaded } from '../../ui/OvLoaded'
import { OvPageScaffold } from '../../ui/OvPageScaffold'
import { showAppSnack } from '../../ui/showAppSnack'
import { ReprintButton } from './ReprintButton'
import { SaleMainCard } from './SaleMainCard'
import { SalePaymentsCard } from './SalePaymentsCard'
import { SaleSummaryCard } from './SaleSummaryCard'
import { sendTicketByWhatsApp } from './sendTicketByWhatsApp'

export function SaleDetailScreen() {
  // The assertion holds only while this screen is mounted on a route that carries an id.
  const id = useRouteId()!
  const sold = useQuery({
    queryKey: [['sales', 'customers', 'paymentMethods', 'prescriptions'], 'sale', id],
    // React Query doesn't accept undefined as a result. With null, a sale that isn't found is a
    // successful answer and leads to the empty state, not to the loading failure.
    queryFn: async () => (await host.salesHistory.find(id)) ?? null,
  })
  const coverages = useQuery({
    queryKey: [['coverages', 'insurers'], 'sale', id],
    queryFn: () => host.insurerBills.coveragesOfSale(id),
  })
  return (
    <OvPageScaffold
      title="Détails de la vente"
      backRoute="/sales"
      actions={
        sold.data && (
          <>
            <InvoiceButton sale={sold.data.sale} />
            <HeaderActionButton
              icon={MessageCircle}
              label="WhatsApp"
              action={() => sendTicketByWhatsApp(id).catch(showFailure)}
              data-testid="sale-whatsapp"
            />
            <ReprintButton sale={sold.data.sale} />
          </>
        )
      }
    >
      <OvLoaded query={sold} failure="Impossible de charger la vente">
        {sold =>
          sold ? (
            <div className="@container">
              <div className="grid items-start gap-3 p-3 @min-[800px]:grid-cols-[minmax(0,1fr)_340px]">
                <SaleMainCard sold={sold} coverages={coverages.data ?? []} />
                <div className="@min-[800px]:row-span-2">
                  <SaleSummaryCard {...sold} />
                </div>
                {sold.payments.length > 0 && <SalePaymentsCard {...sold} />}
              </div>
            </div>
          ) : (
            <OvEmptyState pattern="centre" title="Vente non trouvée" />
          )
        }
      </OvLoaded>
    </OvPageScaffold>
  )
}

/** The first invoice gives the sale its number; a cancelled sale gets none any more. */
function InvoiceButton({ sale: { id, invoiceNumber, status } }: { sale: Sale }) {
  // The hook has to stay above the early return: the status can change while the button is
  // mounted, and React needs the same hooks at each render.
  const { busy, run } = useWork()
  // A cancelled sale that already has an invoice number keeps its button.
  if (status === 'cancelled' && !invoiceNumber) return null
  async function printInvoice() {
    try {
      // Drawing comes first, as its result is what gets printed. A failure of either step ends in
      // the same message.
      await printPdfA4(await host.invoices.draw(id))
    } catch (error) {
      showAppSnack(`Facture impossible : ${(error as Error).message}`, { error: true })
    }
  }
  return (
    <HeaderActionButton
      icon={FileText}
      label={invoiceNumber ? `Facture ${invoiceNumber}` : 'Facture A4'}
      busy={busy}
      action={() => run(printInvoice)}
      data-testid="sale-invoice"
    />
  )
}
