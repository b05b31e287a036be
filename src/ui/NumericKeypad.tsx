import clsx from 'clsx'
import { Delete } from 'lucide-react'
import type { ReactNode } from 'react'
import { hapticLightImpact } from './hapticLightImpact'
import { Icon } from './Icon'
import { isForControlBefore } from './spareSecondPress'
import './tooltip'

interface NumericKeypadProps {
  enabled: boolean
  onDigit: (digit: string) => void
  onBackspace: () => void
  /** Gives the pad a "C" key, and the larger keys of a pad that has the page to itself. */
  onClear?: () => void
  /** Gives the pad a "00" key and the whole width of its place. */
  forAmounts?: boolean
}

export function NumericKeypad({ enabled, onDigit, onBackspace, onClear, forAmounts }: NumericKeypadProps) {
  const size = forAmounts
    ? 'h-13 figure-22 [@media(height<750px)]:h-11'
    : onClear
      ? 'h-14 w-20 figure-26 touch:h-16 touch:w-22'
      : 'h-12 w-18 figure-22 touch:h-14 touch:w-20 [@media(height<750px)]:h-11!'
  const key = (label: string, content: ReactNode, press: () => void, quiet?: boolean) => (
    <PadKey key={label} label={label} enabled={enabled} press={press} quiet={quiet} className={size}>
      {content}
    </PadKey>
  )
  const digit = (value: string) => key(value, value, () => onDigit(value))
  return (
    <div
      className={clsx(
        'grid grid-cols-3',
        !forAmounts && 'w-fit',
        onClear ? 'gap-3' : 'gap-2.5 [@media(height<750px)]:gap-2',
      )}
    >
      {[...'123456789'].map(digit)}
      {onClear ? key('Tout effacer', 'C', onClear, true) : forAmounts ? digit('00') : <span />}
      {digit('0')}
      {key('Effacer un chiffre', <Icon icon={Delete} size={24} />, onBackspace, true)}
    </div>
  )
}

interface PadKeyProps {
  label: string
  enabled: boolean
  press: () => void
  quiet?: boolean
  className: string
  children: ReactNode
}

/**
 * Acts as soon as the finger is down: of two thumbs in quick turn, a click would lose one. The pointer leaves the focus
 * where it is, so Enter never repeats the last digit.
 */
function PadKey({ label, enabled, press, quiet, className, children }: PadKeyProps) {
  return (
    <button
      type="button"
      aria-label={label}
      data-tooltip={quiet ? label : undefined}
      disabled={!enabled}
      data-repeats
      onPointerDown={event => {
        if (event.button !== 0 || isForControlBefore(event.nativeEvent)) return
        hapticLightImpact()
        press()
      }}
      onMouseDown={event => event.preventDefault()}
      onClick={event => event.detail === 0 && press()}
      className={clsx(
        'flex touch-none items-center justify-center rounded-[16px] border disabled:text-muted',
        'focus-visible:border-brand enabled:hover:bg-fill enabled:active:bg-press',
        quiet ? 'border-card text-secondary' : 'border-control bg-surface',
        className,
      )}
    >
      {children}
    </button>
  )
}
