/*
 * Gathers receptions, suppliers and supplier orders under one page with three tabs. The selected
 * tab is read from the address, not from state, and decides both the list that is drawn and the
 * creation button in the header. Above the tabs, a card shows the total owed to suppliers, from a
 * query of its own. The refresh button asks for purchases, suppliers and supplier orders to be
 * read again, whichever tab is open.
 */
import { useQuery } from '@tanstack/react-query'
import { ClipboardList, PackageCheck, Plus, RefreshCw, Truck } from 'lucide-react'
import { useSearchParams } from 'react-router'
import { host } from '../../link/page/host'
import { readAgain } from '../../link/page/queries'
import { HeaderActionButton } from '../../ui/HeaderActionButton'
import { openPage } from '../../ui/navigation'
import { OvChip } from '../../ui/OvChip'
import { OvIconBadge } from '../../ui/OvIconBadge'
import { OvIconButton } from '../../ui/OvIconButton'
import { OvMoneyText } from '../../ui/OvMoneyText'
import { OvPageScaffold } from '../../ui/OvPageScaffold'
import { OvSectionCard } from '../../ui/OvSectionCard'
import { OvTabs } from '../../ui/OvTabs'
import { toneColorPair } from '../../ui/tokens'
import { createSupplier } from './createSupplier'
import { ReceptionsTab } from './ReceptionsTab'
import { SupplierOrdersTab } from './SupplierOrdersTab'
import { SuppliersTab } from './SuppliersTab'

const tabs = [
  { value: 'receptions', label: 'Réceptions', icon: PackageCheck },
  { value: 'suppliers', label: 'Fournisseurs', icon: Truck },
  { value: 'orders', label: 'Commandes', icon: ClipboardList },
]

/** The address keeps the tab: `/purchases?tab=orders`. */
export function PurchasesScreen() {
  const [parameters, setParameters] = useSearchParams()
  // An absent or unknown tab falls back to the receptions: `?tab=abc` matches nothing. A change of
  // tab replaces the history entry, so going back leaves the page instead of walking through the
  // tabs.
  const tab = tabs.find(({ value }) => value === parameters.get('tab'))?.value ?? 'receptions'
  return (
    <OvPageScaffold
      title="Achats"
      actions={
        <>
          <OvIconButton
            icon={RefreshCw}
            label="Actualiser"
            action={() => readAgain('purchases', 'suppliers', 'supplierOrders')}
          />
          <CreationButton tab={tab} />
        </>
      }
    >
      <div className="flex h-full flex-col">
        <SupplierDebtCard />
        <OvTabs
          label="Achats"
          tabs={tabs}
          selected={tab}
          onChange={tab => setParameters({ tab }, { replace: true })}
          className="flex-1 px-3"
        >
          {tab === 'orders' ? <SupplierOrdersTab /> : tab === 'suppliers' ? <SuppliersTab /> : <ReceptionsTab />}
        </OvTabs>
      </div>
    </OvPageScaffold>
  )
}

/**
 * Suppliers are created by a direct call, orders and receptions on pages of their own. Reception
 * is the last case and so also the default.
 */
function CreationButton({ tab }: { tab: string }) {
  if (tab === 'suppliers') return <HeaderActionButton icon={Plus} label="Nouveau fournisseur" action={createSupplier} />
  if (tab === 'orders')
    return (
      <HeaderActionButton
        icon={Plus}
        label="Nouvelle commande"
        primary
        action={() => openPage('/purchases/orders/new')}
        data-testid="order-new"
      />
    )
  return <HeaderActionButton icon={Plus} label="Nouvelle réception" primary action={() => openPage('/purchases/new')} />
}

function SupplierDebtCard() {
  // The key starts with a list naming 'suppliers', one of the names that the refresh button hands
  // to readAgain.
  const { data: debt } = useQuery({
    queryKey: [['suppliers'], 'debt'],
    queryFn: () => host.suppliers.totalSupplierDebt(),
  })
  // While the debt is undefined it isn't owing, but the chip is held back too: "Tout est réglé"
  // must not appear before the figure is known. A debt of 0 does show it.
  const isOwing = debt !== undefined && debt > 0
  return (
    <div className="px-3 pt-3 pb-2">
      <OvSectionCard spacing={14} className="flex items-center gap-3">
        <OvIconBadge icon={Truck} hue="sky" size={44} />
        <div className="min-w-0 flex-1">
          <div className="body-12.5 font-semibold text-secondary">Dette fournisseurs</div>
          <OvMoneyText amount={debt} size={24} color={isOwing ? toneColorPair('warn') : undefined} />
        </div>
        {debt !== undefined && (
          <OvChip label={isOwing ? 'À régler' : 'Tout est réglé'} tone={isOwing ? 'warn' : 'ok'} />
        )}
      </OvSectionCard>
    </div>
  )
}
