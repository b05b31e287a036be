import type { LucideIcon } from 'lucide-react'
import type { ReactNode } from 'react'
import { Icon } from '../../ui/Icon'
import { type OvTone, toneBackgroundColor, toneColorPair } from '../../ui/tokens'

interface CartNoticeProps {
  icon: LucideIcon
  tone: OvTone
  title: string
  text: ReactNode
  /** What pressing it does, as the word at its end says. */
  action?: { label: string; run: () => void }
  'data-testid'?: string
}

/** One thing about the medicines in the cart, in two short lines. */
export function CartNotice({ icon, tone, title, text, action, ...rest }: CartNoticeProps) {
  const Card = action ? 'button' : 'div'
  return (
    <Card
      type={action && 'button'}
      onClick={action?.run}
      className="flex w-full items-center gap-2.5 rounded-[12px] px-3 py-2 text-left"
      style={{ background: toneBackgroundColor(tone), color: toneColorPair(tone) }}
      {...rest}
    >
      <Icon icon={icon} />
      <span className="min-w-0 flex-1">
        <span className="block truncate text-[13px] font-semibold">{title}</span>
        <span className="block truncate text-[12px] text-secondary">{text}</span>
      </span>
      {action && <span className="text-[13px] font-semibold">{action.label}</span>}
    </Card>
  )
}
