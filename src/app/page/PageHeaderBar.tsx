/*
 * Draws the bar at the top of a page, in the order back arrow, domain icon, title, sync button,
 * actions. The caller hands in what the page needs, and the parts left out take no room.
 */
import { ArrowLeft } from 'lucide-react'
import type { ReactNode } from 'react'
import { SyncNowButton } from '../../sync/page/SyncNowButton'
import { OvGlassCard } from '../../ui/OvGlassCard'
import { OvIconBadge } from '../../ui/OvIconBadge'
import { OvIconButton } from '../../ui/OvIconButton'
import { OvDomain } from '../../ui/tokens'
import type { MenuEntry } from './menuModel'

/**
 * The arrow appears only with a backAction.
 */
type Props = { title: string; menuEntry?: MenuEntry; actions?: ReactNode; backAction?: () => void }

/**
 * With neither arrow nor icon the title is the first child of its row and gets a left padding of
 * its own, so that it doesn't stick to the edge of the card.
 */
export function PageHeaderBar({ title, menuEntry, actions, backAction }: Props) {
  return (
    <header className="px-3 pt-3">
      <OvGlassCard onDecor spacing={0}>
        <div className="flex min-h-16 items-center gap-3 max-[1100px]:gap-2 py-2.5 pr-3 pl-2.5 touch:min-h-17">
          {backAction && <OvIconButton icon={ArrowLeft} label="Retour" action={backAction} className="-mr-2" />}
          {menuEntry && <OvIconBadge icon={menuEntry.icon} hue={OvDomain[menuEntry.domain]} size={40} />}
          {/* The state of the exchange gives way first, and its longest word stays whole. */}
          <h1 className="line-clamp-3 min-w-min flex-auto text-balance wrap-break-word display-19 first:pl-2.5">
            {title}
          </h1>
          <SyncNowButton />
          {actions}
        </div>
      </OvGlassCard>
    </header>
  )
}
