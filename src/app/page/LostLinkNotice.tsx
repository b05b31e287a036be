import { useLink } from './host'

/** Lies over the page without covering it: what is typed stays, and work goes on as soon as the host is back. */
export function LostLinkNotice() {
  const isLost = useLink(link => link.state === 'lost')
  if (!isLost) return null
  return (
    <div role="alert" className="fixed inset-x-0 top-0 z-[1000] p-2 text-center" data-testid="link-lost">
      La caisse ne répond plus. Reconnexion en cours…
    </div>
  )
}
