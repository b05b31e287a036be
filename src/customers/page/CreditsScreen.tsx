import { queryOptions, useQuery } from '@tanstack/react-query'
import { CreditCard, RefreshCw, Wallet } from 'lucide-react'
import { useDeferredValue, useMemo, useState } from 'react'
import { formatCount } from '../../common/format'
import { host } from '../../link/page/host'
import { readAgain } from '../../link/page/queries'
import type { Topic } from '../../link/topics'
import { OvEmptyState } from '../../ui/OvEmptyState'
import { OvIconButton } from '../../ui/OvIconButton'
import { OvLoaded } from '../../ui/OvLoaded'
import { OvMoneyText } from '../../ui/OvMoneyText'
import { OvPageScaffold } from '../../ui/OvPageScaffold'
import { OvSearchField } from '../../ui/OvSearchField'
import { OvStatCard } from '../../ui/OvStatCard'
import { OvVirtualList } from '../../ui/OvVirtualList'
import { toneColorPair } from '../../ui/tokens'
import { CreditSaleCard } from './CreditSaleCard'

const shown: Topic[] = ['sales', 'customers']

const totalsOf = (search: string) =>
  queryOptions({
    queryKey: [shown, 'creditSummary', search],
    queryFn: () => host.credits.creditSummary(search),
    placeholderData: before => before,
  })

/** Every sale that isn't paid whole, the most urgent first. */
export function CreditsScreen() {
  const [search, setSearch] = useState('')
  const searched = useDeferredValue(search)
  const found = useQuery(totalsOf(searched))
  return (
    <OvPageScaffold
      title="Gestion des Crédits"
      backRoute="/dashboard"
      actions={<OvIconButton icon={RefreshCw} label="Actualiser" action={() => readAgain(...shown)} />}
    >
      <div className="mx-auto flex h-full max-w-225 flex-col gap-3 px-3 pt-3">
        <CreditFigures />
        <OvSearchField
          hint="Rechercher par client ou référence..."
          value={search}
          onChange={setSearch}
          data-testid="credits-search"
        />
        <div className="min-h-0 flex-1">
          <OvLoaded query={found} failure="Impossible de charger les crédits">
            {({ count }) =>
              count > 0 ? (
                <OpenCredits search={searched} count={count} />
              ) : searched ? (
                <OvEmptyState
                  pattern="centre"
                  title="Aucun crédit trouvé"
                  text="Essayez un autre nom ou une autre référence."
                />
              ) : (
                <OvEmptyState pattern="centre" title="Aucune vente à crédit" text="Toutes les ventes sont payées !" />
              )
            }
          </OvLoaded>
        </div>
      </div>
    </OvPageScaffold>
  )
}

function CreditFigures() {
  const { data: totals } = useQuery(totalsOf(''))
  const isOwed = totals !== undefined && totals.total > 0
  return (
    <div className="@container shrink-0">
      <div className="grid gap-3 @min-[520px]:grid-cols-2">
        <OvStatCard
          icon={CreditCard}
          hue="indigo"
          label="Ventes à crédit"
          value={<span className="figure-22">{totals ? formatCount(totals.count) : '\u00a0'}</span>}
        />
        <OvStatCard
          icon={Wallet}
          hue="amber"
          label="Total à recouvrer"
          value={<OvMoneyText amount={totals?.total} size={22} color={isOwed ? toneColorPair('warn') : undefined} />}
        />
      </div>
    </div>
  )
}

const itself = (place: number) => place

function OpenCredits({ search, count }: { search: string; count: number }) {
  const places = useMemo(() => Array.from({ length: count }, (_, place) => place), [count])
  return (
    <OvVirtualList rows={places} choice={search} keyOf={itself} rowHeight={168} className="h-full">
      {place => <CreditAt search={search} place={place} />}
    </OvVirtualList>
  )
}

/** Thousands may be open: they are read as they come into view. */
const portion = 50

function CreditAt({ search, place }: { search: string; place: number }) {
  const index = place % portion
  const from = place - index
  const { data: sales } = useQuery({
    queryKey: [shown, 'creditSales', search, from],
    queryFn: () => host.credits.creditSales(search, from, portion),
    placeholderData: before => before,
    // A row has no room to say why.
    throwOnError: true,
  })
  const sale = sales?.[index]
  return sale ? <CreditSaleCard sale={sale} /> : <div className="h-42" />
}
