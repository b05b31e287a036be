import { Unplug } from 'lucide-react'
import { createPortal } from 'react-dom'
import { useLink } from '../../link/page/host'
import { OvGlassCard } from '../../ui/OvGlassCard'
import { OvIconBadge } from '../../ui/OvIconBadge'
import { OvSpinner } from '../../ui/OvSpinner'

/** Lies over the page and its dialogs without covering them: what is typed stays, and work goes on as soon as the host is back. */
export function LostLinkNotice() {
  const isLost = useLink(link => link.state === 'lost')
  if (!isLost) return null
  return createPortal(
    <div
      role="alert"
      className="pointer-events-none fixed inset-x-4 top-4 z-20 flex justify-center transition-[opacity,translate] starting:-translate-y-full starting:opacity-0"
      data-testid="link-lost"
    >
      <OvGlassCard strong spacing={10} className="flex items-center gap-3">
        <OvIconBadge icon={Unplug} hue="officine" tone="warn" size={36} />
        <span className="body-13.5 font-semibold">La caisse ne répond plus. Reconnexion en cours…</span>
        <OvSpinner size={18} />
      </OvGlassCard>
    </div>,
    document.body,
  )
}
