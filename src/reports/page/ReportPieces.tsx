/*
 * Building blocks shared by the report sections: responsive grids, a card for one headline figure,
 * and a line for one amount. They only lay out what they are given; the callers compute the
 * figures and choose the colours, often with lossColor, which returns a colour for losses and
 * nothing otherwise.
 */
import clsx from 'clsx'
import type { LucideIcon } from 'lucide-react'
import type { ReactNode } from 'react'
import { formatMoney } from '../../common/format'
import { roundHalfAway } from '../../common/roundHalfAway'
import { OvIconBadge } from '../../ui/OvIconBadge'
import { OvMoneyText } from '../../ui/OvMoneyText'
import { OvScaleToFit } from '../../ui/OvScaleToFit'
import type { OvHue } from '../../ui/tokens'

/**
 * Rounds before testing, so an amount that rounds to zero isn't coloured as a loss. Undefined
 * leaves the colour to the surroundings, and lets a caller put its own in with ??.
 */
export const lossColor = (amount: number) => (roundHalfAway(amount) < 0 ? 'var(--error-text)' : undefined)

/**
 * The outer div is the container because an element can't query its own width; from 700 px on, the
 * children stand in one row of equal columns, however many there are.
 */
export const ReportFigureRow = ({ children }: { children: ReactNode }) => (
  <div className="@container">
    <div className="grid gap-3 @min-[700px]:auto-cols-fr @min-[700px]:grid-flow-col">{children}</div>
  </div>
)

interface ReportKpiCardProps {
  icon: LucideIcon
  hue: OvHue
  label: string
  /** An amount, or a text of its own. */
  value: number | string
  subtitle?: string
  color?: string
}

/**
 * The type of the value picks the drawing: a number goes through the money component, a string
 * such as a margin is shown as it is. Both get the same size and colour, and shrink to fit the
 * card.
 */
export const ReportKpiCard = ({ icon, hue, label, value, subtitle, color }: ReportKpiCardProps) => (
  <div className="min-w-0 rounded-card border border-card bg-surface p-4">
    <div className="flex items-center gap-2.5">
      <OvIconBadge icon={icon} hue={hue} size={32} />
      <span className="min-w-0 truncate body-13 font-semibold text-secondary">{label}</span>
    </div>
    <div className="mt-3 mb-1.5">
      <OvScaleToFit>
        {typeof value === 'number' ? (
          <OvMoneyText amount={value} size={24} color={color} />
        ) : (
          <span className="figure-24" style={{ color }}>
            {value}
          </span>
        )}
      </OvScaleToFit>
    </div>
    {subtitle && <div className="body-12 text-muted">{subtitle}</div>}
  </div>
)

export const ReportTwoColumns = ({ children }: { children: ReactNode }) => (
  <div className="@container">
    <div className="grid gap-4 @min-[800px]:grid-cols-2">{children}</div>
  </div>
)

interface ReportAmountRowProps {
  label: string
  amount: number
  strong?: boolean
  muted?: boolean
  color?: string
  secondLine?: string
}

/**
 * strong decides how the amount is drawn and wins there over muted; muted makes the line smaller
 * and drops the semi-bold weight of an ordinary amount.
 */
export const ReportAmountRow = ({ label, amount, strong, muted, color, secondLine }: ReportAmountRowProps) => (
  <div className={clsx('flex items-center gap-3 py-1', muted ? 'body-12.5 text-muted' : 'body-14')}>
    <span className="min-w-0 flex-1">
      <span className={clsx('block', strong && 'font-bold')}>{label}</span>
      {secondLine && <span className="block truncate body-12 text-muted">{secondLine}</span>}
    </span>
    {strong ? (
      <OvMoneyText amount={amount} size={16} color={color} />
    ) : (
      <span className={clsx('tabular-nums', !muted && 'font-semibold')} style={{ color }}>
        {formatMoney(amount)}
      </span>
    )}
  </div>
)
