/*
 * Lists the quotes and lets the user narrow them by reference or client name. The screen loads the
 * whole list once through the host, and the search then filters it in memory without another
 * request. A row opens its quote, while the header button and the empty state both lead to a new
 * one.
 */
import { useQuery } from '@tanstack/react-query'
import { FileSignature, Plus, RefreshCw } from 'lucide-react'
import { useState } from 'react'
import { matchesSearch, searchableText, searchWords } from '../../common/foldSearchText'
import { formatDate } from '../../common/format'
import { host } from '../../link/page/host'
import { readAgain } from '../../link/page/queries'
import { HeaderActionButton } from '../../ui/HeaderActionButton'
import { openPage } from '../../ui/navigation'
import { OvButton } from '../../ui/OvButton'
import { OvEmptyState } from '../../ui/OvEmptyState'
import { OvIconBadge } from '../../ui/OvIconBadge'
import { OvIconButton } from '../../ui/OvIconButton'
import { OvListRow } from '../../ui/OvListRow'
import { OvLoaded } from '../../ui/OvLoaded'
import { OvMoneyText } from '../../ui/OvMoneyText'
import { OvPageScaffold } from '../../ui/OvPageScaffold'
import { OvSearchField } from '../../ui/OvSearchField'
import { OvSectionCard } from '../../ui/OvSectionCard'
import { clientNameOf, type QuoteDetails } from '../Quote'
import { QuoteStatusBadge } from './QuoteStatusBadge'

/**
 * Shared by the header and the empty state, so both open the same page.
 */
const newQuote = () => openPage('/quotes/new')

export function QuotesScreen() {
  // The first part of the key names the kinds of data the list depends on. The refresh button asks
  // for `quotes` by that same name, so the two have to stay in step.
  const quotes = useQuery({ queryKey: [['quotes', 'customers'], 'list'], queryFn: () => host.quotes.listQuotes() })
  return (
    <OvPageScaffold
      title="Devis"
      backRoute="/dashboard"
      actions={
        <>
          <OvIconButton icon={RefreshCw} label="Actualiser" action={() => readAgain('quotes')} />
          <HeaderActionButton icon={Plus} label="Nouveau devis" primary action={newQuote} data-testid="quote-new" />
        </>
      }
    >
      <OvLoaded query={quotes} failure="Impossible de charger les devis">
        {quotes =>
          quotes.length > 0 ? (
            <QuoteList quotes={quotes} />
          ) : (
            <OvEmptyState
              pattern="corner"
              title="Aucun devis"
              text="Préparez un devis ou une facture proforma pour un client, envoyez-le en PDF ou par WhatsApp, puis transformez-le en vente une fois accepté."
              action={<OvButton label="Nouveau devis" icon={Plus} variant="secondary" action={newQuote} />}
            />
          )
        }
      </OvLoaded>
    </OvPageScaffold>
  )
}

/**
 * Mounted only when there is at least one quote. Its own empty state therefore means that the
 * search found nothing, not that no quote exists.
 */
function QuoteList({ quotes }: { quotes: QuoteDetails[] }) {
  const [search, setSearch] = useState('')
  // The search is split into words once per render, outside the filter, instead of once for each
  // quote.
  const words = searchWords(search)
  // The client name searched is the one the row shows, as both come from `clientNameOf`. The count
  // above the list is that of the quotes left after this filter.
  const shown = quotes.filter(details =>
    matchesSearch(searchableText([details.quote.reference, clientNameOf(details)]), words),
  )
  return (
    <div className="flex flex-col gap-3 p-3">
      <OvSearchField
        hint="Rechercher un devis ou un client"
        value={search}
        onChange={setSearch}
        className="max-w-105"
      />
      <p className="body-13 text-muted">{shown.length} devis</p>
      {shown.length > 0 ? (
        <OvSectionCard spacing={0} className="overflow-hidden">
          {shown.map(details => (
            <QuoteCard key={details.quote.id} details={details} />
          ))}
        </OvSectionCard>
      ) : (
        <OvEmptyState pattern="centre" title="Aucun devis trouvé" text="Essayez une autre référence ou un autre nom." />
      )}
    </div>
  )
}

function QuoteCard({ details }: { details: QuoteDetails }) {
  const { id, reference, createdAt, validUntil, total } = details.quote
  // A quote without an end date puts an empty value here, which the filter below drops before
  // joining. Such a row reads as reference and creation date, with no separator left hanging.
  const facts = [reference, formatDate(createdAt), validUntil && `valable jusqu'au ${formatDate(validUntil)}`]
  // The amount is the total held on the quote itself; it is not summed again from the lines.
  return (
    <OvListRow
      leading={<OvIconBadge icon={FileSignature} hue="officine" size={40} />}
      title={clientNameOf(details)}
      detail={facts.filter(Boolean).join('  ·  ')}
      trailing={
        <>
          <OvMoneyText amount={total} size={16} />
          <QuoteStatusBadge quote={details.quote} />
        </>
      }
      action={() => openPage(`/quotes/${id}`)}
    />
  )
}
