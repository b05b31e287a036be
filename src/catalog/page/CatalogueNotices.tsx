/*
 * Shows up to two dismissible callouts, one for imported products and one for restocked ones, both
 * fed by a single query to the host. The import callout runs a second query for products still
 * awaiting review, and that count decides its text and, with the user's permissions, where it
 * leads. Both end in the same callout, whose two buttons each dismiss the notice by its kind.
 */
import { useQuery } from '@tanstack/react-query'
import { type LucideIcon, PackagePlus, Truck, X } from 'lucide-react'
import { isRouteVisible } from '../../auth/page/isRouteVisible'
import { usePermissionSet } from '../../auth/page/useAuth'
import { host } from '../../link/page/host'
import { go } from '../../ui/navigation'
import { OvButton } from '../../ui/OvButton'
import { OvCallout } from '../../ui/OvCallout'
import { OvIconButton } from '../../ui/OvIconButton'
import type { OvHue } from '../../ui/tokens'
import { type CatalogPullCounts, importSummary, restockSummary } from '../feedNotices'

/** Under the header of every page, until somebody takes note: what has come from the portal. */
export function CatalogueNotices() {
  const { data } = useQuery({ queryKey: [['feedNotices']], queryFn: () => host.feedNotices.current() })
  // Also covers the time before the first answer, when data is undefined, so no empty padded box
  // appears above the page.
  if (!data?.imported && !data?.restocked) return null
  return (
    <div className="flex flex-col gap-2 px-3 pt-3">
      {data.imported && <ImportNotice counts={data.imported} />}
      {data.restocked && (
        <Notice kind="restocked" icon={Truck} hue="sky" text={restockSummary(data.restocked)} path="/products" />
      )}
    </div>
  )
}

function ImportNotice({ counts }: { counts: CatalogPullCounts }) {
  const permissions = usePermissionSet()
  // Counts as 0 until the answer is there: the notice appears at once and gains its " · 3 à
  // vérifier" afterwards.
  const { data: pending = 0 } = useQuery({
    queryKey: [['reviews', 'catalogue'], 'count'],
    queryFn: () => host.reviews.pendingReviewCount(),
  })
  // Somebody who may not open the review page still reads the count, but is led to the product
  // list.
  const isReview = pending > 0 && isRouteVisible('/products/review', permissions)
  return (
    <Notice
      kind="imported"
      icon={PackagePlus}
      hue="orange"
      text={importSummary(counts) + (pending > 0 ? ` · ${pending} à vérifier` : '')}
      path={isReview ? '/products/review' : '/products'}
    />
  )
}

interface NoticeProps {
  kind: 'imported' | 'restocked'
  icon: LucideIcon
  hue: OvHue
  text: string
  /** Where it can be seen. */
  path: string
}

function Notice({ kind, icon, hue, text, path }: NoticeProps) {
  const dismiss = () => host.feedNotices.dismiss(kind)
  // Dismisses first and moves on after: if dismissing fails, go is not reached and the page stays.
  async function open() {
    await dismiss()
    go(path)
  }
  return (
    <OvCallout
      icon={icon}
      hue={hue}
      title={text}
      trailing={
        <>
          <OvButton label="Voir" variant="ghost" size="small" action={open} />
          <OvIconButton icon={X} label="Fermer" compact action={dismiss} />
        </>
      }
    />
  )
}
