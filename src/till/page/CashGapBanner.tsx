/*
 * Draws a coloured banner for the gap between counted and expected cash, and passes the same
 * message as text to useAnnounced. Wording, tone, sign and icon come from cashGap, so this
 * component decides only on size and layout.
 */
import clsx from 'clsx'
import { formatMoney } from '../../common/format'
import { Icon } from '../../ui/Icon'
import { OvMoneyText } from '../../ui/OvMoneyText'
import { toneBackgroundColor, toneColorPair } from '../../ui/tokens'
import { useAnnounced } from '../../ui/useAnnounced'
import { cashGap } from './cashGap'

/** Counted less expected; large where the drawer is being counted. */
export function CashGapBanner({ difference, large }: { difference: number; large?: boolean }) {
  const { tone, label, sign, icon } = cashGap(difference)
  const color = toneColorPair(tone)
  // The sign carries the direction, so the amount goes without its own: -500 becomes 500 behind
  // the sign. When cashGap gives no sign, the filter drops the empty part and the label is
  // announced alone, while the banner shows 0.
  useAnnounced([label, sign && `${sign} ${formatMoney(Math.abs(difference))}`].filter(Boolean).join(' '))
  return (
    <div
      className={clsx(
        'flex flex-wrap items-center gap-x-2.5 rounded-[14px] px-3.5 font-bold',
        large ? 'py-3.5' : 'py-2.5',
      )}
      style={{ background: toneBackgroundColor(tone), color }}
      data-testid="cash-gap"
    >
      <Icon icon={icon} size={large ? 24 : 20} />
      <span className="flex-1">{label}</span>
      <span className={clsx('ml-auto flex items-baseline gap-1', large ? 'text-[24px]' : 'text-[18px]')}>
        {sign && <span>{sign}</span>}
        <OvMoneyText amount={sign ? Math.abs(difference) : 0} size={large ? 24 : 18} color={color} />
      </span>
    </div>
  )
}
