import { useQuery } from '@tanstack/react-query'
import { MessageCircle } from 'lucide-react'
import { host } from '../../link/page/host'
import { showFailure } from '../../link/page/showFailure'
import { HeaderActionButton } from '../../ui/HeaderActionButton'
import { useRouteId } from '../../ui/navigation'
import { OvEmptyState } from '../../ui/OvEmptyState'
import { OvLoaded } from '../../ui/OvLoaded'
import { OvPageScaffold } from '../../ui/OvPageScaffold'
import { ReprintButton } from './ReprintButton'
import { SaleMainCard } from './SaleMainCard'
import { SalePaymentsCard } from './SalePaymentsCard'
import { SaleSummaryCard } from './SaleSummaryCard'
import { sendTicketByWhatsApp } from './sendTicketByWhatsApp'

export function SaleDetailScreen() {
  const id = useRouteId()!
  const sold = useQuery({
    queryKey: [['sales', 'customers', 'paymentMethods', 'prescriptions'], 'sale', id],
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
              <div className="grid items-start gap-3 p-3 @min-[800px]:grid-cols-[1fr_340px]">
                <SaleMainCard sold={sold} coverages={coverages.data ?? []} />
                <div className="@min-[800px]:row-span-2">
                  <SaleSummaryCard sale={sold.sale} />
                </div>
                {sold.payments.length > 0 && <SalePaymentsCard payments={sold.payments} />}
              </div>
            </div>
          ) : (
            <OvEmptyState pattern="diagonal" title="Vente non trouvée" />
          )
        }
      </OvLoaded>
    </OvPageScaffold>
  )
}
