/*
 * Draws a card for one way of connecting printers: a heading, a status chip with an optional
 * explanation, and up to two controls. It does no searching itself and keeps no state; the caller
 * passes the status and the actions and renders it again when they change.
 */
import { type LucideIcon, RefreshCw, Search } from 'lucide-react'
import { OvButton } from '../../ui/OvButton'
import { OvChip } from '../../ui/OvChip'
import { OvIconButton } from '../../ui/OvIconButton'
import { OvSectionCard } from '../../ui/OvSectionCard'
import { OvSectionHeading } from '../../ui/OvSectionHeading'
import type { OvTone } from '../../ui/tokens'

/**
 * The optional actions decide what is shown: without `refresh` the heading has no button at its
 * end, and without `scan` there is no scan button, whatever `scanning` says.
 */
interface ConnectionHelpCardProps {
  icon: LucideIcon
  title: string
  subtitle?: string
  status: { label: string; tone: OvTone }
  refresh?: () => void
  scan?: () => void
  /**
   * While true, the scan button changes its label and is marked busy.
   */
  scanning?: boolean
}

/** Whether printers can be reached in this way at the moment. */
export function ConnectionHelpCard(props: ConnectionHelpCardProps) {
  const { icon, title, subtitle, status, refresh, scan, scanning } = props
  return (
    <OvSectionCard spacing={16} className="flex flex-col gap-3">
      {/* Alike, with a control at the end or without one. */}
      <div className="flex min-h-8 flex-col justify-center touch:min-h-11">
        <OvSectionHeading
          icon={icon}
          hue="slate"
          title={title}
          trailing={refresh && <OvIconButton icon={RefreshCw} label="Actualiser" compact action={refresh} />}
        />
      </div>
      <div className="flex items-center gap-2">
        <OvChip {...status} />
        {subtitle && <span className="line-clamp-2 body-12.5 text-muted">{subtitle}</span>}
      </div>
      {scan && (
        <OvButton
          label={scanning ? 'Scan...' : 'Scanner'}
          icon={Search}
          variant="secondary"
          size="small"
          expand
          busy={scanning}
          action={scan}
        />
      )}
    </OvSectionCard>
  )
}
