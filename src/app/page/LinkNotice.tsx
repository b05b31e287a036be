/*
 * Tells the user about the state of the link to the host. LinkNotice picks one of two messages, or
 * none, from the link's state, and Notice draws the card through a portal.
 */
import { DatabaseBackup, type LucideIcon, Unplug } from 'lucide-react'
import type { ReactNode } from 'react'
import { createPortal } from 'react-dom'
import { useLink } from '../../link/page/openLink'
import { OvButton } from '../../ui/OvButton'
import { OvGlassCard } from '../../ui/OvGlassCard'
import { OvIconBadge } from '../../ui/OvIconBadge'
import { OvSpinner } from '../../ui/OvSpinner'

/** Lies over the page and its dialogs without covering them: what is typed stays, and work goes on as soon as the host is back. */
export function LinkNotice() {
  const state = useLink(link => link.state)
  if (state === 'lost') {
    return (
      <Notice icon={Unplug} text="La caisse ne répond plus. Reconnexion en cours…" testId="link-lost">
        <OvSpinner size={18} />
      </Notice>
    )
  }
  // Both branches return a Notice in the same place, so a change from 'lost' to 'outdated' updates
  // the card on screen instead of sliding a new one in.
  if (state === 'outdated') {
    return (
      <Notice icon={DatabaseBackup} text="Les données de la caisse ont été restaurées." testId="data-replaced">
        <OvButton label="Recharger la page" size="small" action={() => location.reload()} />
      </Notice>
    )
  }
  return null
}

interface NoticeProps {
  icon: LucideIcon
  text: string
  testId: string
  children: ReactNode
}

/**
 * The portal into the body takes the card out of the layout of whatever renders it. The outer
 * strip lets clicks through to the page on either side, and the card takes them back, or its
 * reload button couldn't be pressed.
 */
const Notice = ({ icon, text, testId, children }: NoticeProps) =>
  createPortal(
    <div
      role="alert"
      className="pointer-events-none fixed inset-x-4 top-4 z-20 flex justify-center transition-[opacity,translate] starting:-translate-y-full starting:opacity-0"
      data-testid={testId}
    >
      <OvGlassCard strong spacing={10} className="pointer-events-auto flex items-center gap-3">
        <OvIconBadge icon={icon} hue="officine" tone="warn" size={36} />
        <span className="body-13.5 font-semibold">{text}</span>
        {children}
      </OvGlassCard>
    </div>,
    document.body,
  )
