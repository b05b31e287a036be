/*
 * Shows one customer request with its state and the actions that this state allows. An open
 * request can be closed, tied to a catalogue article while it has none, and announced to the
 * customer once it has arrived; a closed one can only be reopened. Failures of the calls made from
 * its buttons go to showFailure.
 */
import { useQuery } from '@tanstack/react-query'
import { MessageCircle } from 'lucide-react'
import { formatDateTime, formatQuantity } from '../../common/format'
import { host } from '../../link/page/host'
import { showFailure } from '../../link/page/showFailure'
import { hasArrived, type MissingRequestView } from '../../stock/MissingRequestView'
import { notifyMissingArrival } from '../../stock/page/notifyMissingArrival'
import { OvButton } from '../../ui/OvButton'
import { OvChip } from '../../ui/OvChip'
import { OvSectionCard } from '../../ui/OvSectionCard'
import { chooseRequestedArticle } from './chooseRequestedArticle'

export function MissingRequestCard({ view }: { view: MissingRequestView }) {
  const { request, contactName, phone, orderReference } = view
  const isClosed = request.status === 'closed'
  // Entries may be null or false: they are filtered out before joining, so no stray separator
  // shows for a customer without a phone. The order's reference is left out once the request is
  // closed.
  const details = [
    contactName,
    phone,
    formatDateTime(request.createdAt),
    !isClosed && orderReference && `commande ${orderReference}`,
  ]
  // The arrival chip takes precedence over the one for articles outside the catalogue, so they
  // never show together. The button to notify needs a phone number besides the arrival.
  return (
    <OvSectionCard spacing={16} className="mb-2 flex flex-wrap items-center gap-x-4 gap-y-2">
      <div className="min-w-60 flex-1">
        <div className="flex flex-wrap items-center gap-x-2 gap-y-1">
          <span className="font-semibold wrap-anywhere">
            {formatQuantity(request.quantity)} × {request.label}
          </span>
          {hasArrived(view) ? (
            <OvChip label="Arrivé" tone="ok" />
          ) : (
            !isClosed && request.productId === null && <OvChip label="Hors catalogue" tone="warn" />
          )}
          {!isClosed && request.notifiedAt && <OvChip label="Client prévenu" tone="info" />}
        </div>
        <div className="mt-0.5 body-13 wrap-anywhere text-muted tabular-nums">
          {details.filter(Boolean).join(' · ')}
        </div>
      </div>
      <div className="ml-auto flex items-center gap-2">
        {hasArrived(view) && phone && <NotifyButton view={view} />}
        {!isClosed && request.productId === null && (
          <OvButton
            label="Choisir l'article"
            variant="secondary"
            action={() => chooseRequestedArticle(request).catch(showFailure)}
            data-testid={`missing-choose-${request.id}`}
          />
        )}
        {isClosed ? (
          <OvButton label="Rouvrir" variant="ghost" action={() => host.missing.reopen(request.id).catch(showFailure)} />
        ) : (
          <OvButton
            label="Clore"
            variant="ghost"
            action={() => host.missing.close(request.id).catch(showFailure)}
            data-testid={`missing-close-${request.id}`}
          />
        )}
      </div>
    </OvSectionCard>
  )
}

/**
 * A component of its own so that the shop's header is queried only for cards that show the button.
 * They share one query key, hence one cached answer.
 */
function NotifyButton({ view }: { view: MissingRequestView }) {
  // Read beforehand: the press must open the chat at once.
  const { data: shop } = useQuery({ queryKey: [['settings'], 'header'], queryFn: () => host.shop.loadDocumentHeader() })
  // Until the header is loaded the action is undefined, so no message can be started without the
  // shop's name.
  return (
    <OvButton
      label="Prévenir"
      icon={MessageCircle}
      variant="secondary"
      action={shop && (() => notifyMissingArrival(view, shop.name))}
      data-testid={`missing-notify-${view.request.id}`}
    />
  )
}
