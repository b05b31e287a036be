/*
 * Lists profit by article, sorted by profit or by quantity, and cut to the first dozen until the
 * reader asks for all. The two choices live with the caller, and each control hands back a
 * complete new listing; the table only receives lines already sorted and cut.
 */
import { Package } from 'lucide-react'
import { useRef } from 'react'
import { flushSync } from 'react-dom'
import { OvButton } from '../../ui/OvButton'
import { OvSegmentedControl } from '../../ui/OvSegmentedControl'
import { byProfit, byQuantity, type ReportLine } from '../SalesReport'
import { ProfitByArticleTable } from './ProfitByArticleTable'
import { ReportNotice, ReportSectionCard } from './ReportSectionCard'

const orders = [
  { value: false, label: 'Bénéfice' },
  { value: true, label: 'Quantité' },
]
/**
 * With exactly 12 lines the list is complete and no button appears; the 13th line brings it.
 */
const fewProducts = 12

export interface ProductListing {
  sortsByQuantity: boolean
  showsAll: boolean
}

export interface ProductListingState {
  listing: ProductListing
  setListing: (listing: ProductListing) => void
}

export function ProductProfits({ lines, listing, setListing }: ProductListingState & { lines: ReportLine[] }) {
  const { sortsByQuantity, showsAll } = listing
  const foot = useRef<HTMLDivElement>(null)
  // Sorting comes before the cut, so the short list holds the leaders of the chosen order.
  const sorted = sortsByQuantity ? byQuantity(lines) : byProfit(lines)
  // flushSync puts the shortened list into the DOM before the scroll; otherwise scrollIntoView
  // would measure the old, long page. showsAll still holds the value from before the click, so
  // true means that the list has just been folded. The foot exists then, because it wraps the
  // clicked button.
  function toggleAll() {
    flushSync(() => setListing({ ...listing, showsAll: !showsAll }))
    // Thousands of lines above are gone, and the place that was looked at with them.
    if (showsAll) foot.current!.scrollIntoView({ block: 'center' })
  }
  return (
    <ReportSectionCard
      icon={Package}
      hue="orange"
      title="Bénéfice par article"
      trailing={
        <OvSegmentedControl
          label="Classer par"
          segments={orders}
          selected={sortsByQuantity}
          onChange={sortsByQuantity => setListing({ ...listing, sortsByQuantity })}
        />
      }
    >
      {lines.length === 0 && <ReportNotice text="Aucune vente sur cette période" />}
      {lines.length > 0 && (
        <ProfitByArticleTable lines={showsAll ? sorted : sorted.slice(0, fewProducts)} showsQuantity />
      )}
      {lines.length > fewProducts && (
        <div ref={foot}>
          <OvButton
            label={showsAll ? 'Voir moins' : `Voir les ${lines.length} articles`}
            variant="ghost"
            size="small"
            action={toggleAll}
          />
        </div>
      )}
    </ReportSectionCard>
  )
}
