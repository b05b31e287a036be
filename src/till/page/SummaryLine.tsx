/*
 * Shows a label and its value on one line, with an optional detail beneath. Numbers are formatted
 * as money; texts, such as a count formatted by the caller, are printed unchanged.
 */
import clsx from 'clsx'
import { formatMoney } from '../../common/format'
import { OvMoneyText } from '../../ui/OvMoneyText'

interface SummaryLineProps {
  label: string
  /** A text stands as it is. */
  value: number | string
  emphasised?: boolean
  /**
   * Applies to the whole line; left out, the colour is inherited. OvMoneyText gets it separately.
   */
  color?: string
  /** Stands small under the label. */
  detail?: string
}

export function SummaryLine({ label, value, emphasised, color, detail }: SummaryLineProps) {
  // An emphasised number goes through OvMoneyText, while an emphasised text is merely set in bold.
  return (
    <div className="flex items-baseline justify-between gap-3 py-1.5" style={{ color }}>
      <div className="min-w-0">
        <div className={clsx(emphasised && 'font-bold')}>{label}</div>
        {detail && <div className="body-12.5 text-muted">{detail}</div>}
      </div>
      {emphasised && typeof value === 'number' ? (
        <OvMoneyText amount={value} size={16} color={color} className="shrink-0" />
      ) : (
        <span className={clsx('shrink-0 tabular-nums', emphasised && 'font-bold')}>
          {typeof value === 'number' ? formatMoney(value) : value}
        </span>
      )}
    </div>
  )
}
