/*
 * Draws a label on the left and its amount on the right on a shared baseline, with `emphasised`
 * enlarging both and giving the line more height.
 */
import clsx from 'clsx'
import { OvMoneyText } from './OvMoneyText'

interface AmountSummaryLineProps {
  label: string
  amount: number
  emphasised?: boolean
  /**
   * Applies to label and amount alike, and makes the label semibold even without `emphasised`.
   */
  color?: string
}

export function AmountSummaryLine({ label, amount, emphasised, color }: AmountSummaryLineProps) {
  return (
    <div className={clsx('flex items-baseline gap-3', emphasised ? 'py-1.5' : 'py-0.5')}>
      <span
        className={clsx(
          'min-w-0 flex-1 whitespace-pre-wrap',
          emphasised ? 'body-14.5 text-strong' : 'body-13.5 text-secondary',
          (emphasised || color) && 'font-semibold',
        )}
        style={{ color }}
      >
        {label}
      </span>
      <OvMoneyText amount={amount} size={emphasised ? 20 : 15} color={color} align="right" />
    </div>
  )
}
