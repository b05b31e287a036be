import clsx from 'clsx'
import type { LucideIcon } from 'lucide-react'
import type { ReactNode } from 'react'
import { Icon } from '../../ui/Icon'
import { type OvTone, toneBackgroundColor, toneColorPair } from '../../ui/tokens'

interface CartNoticeProps {
  icon: LucideIcon
  tone: OvTone
  title: string
  text: ReactNode
  /** Both on one line, where many stand one under the other. */
  brief?: boolean
  /** What pressing it does, as the word at its end says. */
  action?: { label: string; run: () => void }
  'data-testid'?: string
}

/** One thing about the medicines in the cart, in two short lines or one. */
export function CartNotice({ icon, tone, title, text, brief, action, ...rest }: CartNoticeProps) {
  const Card = action ? 'button' : 'div'
  return (
    <Card
      type={action && 'button'}
      onClick={action?.run}
      className={clsx('flex w-full items-center gap-2.5 rounded-[12px] px-3 text-left', brief ? 'py-1' : 'py-2')}
      style={{ background: toneBackgroundColor(tone), color: toneColorPair(tone) }}
      {...rest}
    >
      <Icon icon={icon} />
      <span className={clsx('min-w-0 flex-1', brief && 'flex items-baseline gap-2')}>
        <span className={clsx('block truncate text-[13px] font-semibold', brief && 'max-w-4/5 shrink-0')}>{title}</span>
        <span className="block truncate text-[12px] text-secondary">{text}</span>
      </span>
      {action && <span className="text-[13px] font-semibold">{action.label}</span>}
    </Card>
  )
}
