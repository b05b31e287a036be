import clsx from 'clsx'
import type { ComponentProps, CSSProperties } from 'react'
import { formatMoney, formatUnitPrice } from '../common/format'

type Props = Omit<ComponentProps<'span'>, 'children'> & {
  /** Until it is known, its place stays empty. */
  amount?: number
  /** The price of one piece: with the decimals it has. */
  unitPrice?: boolean
  size: number
  color?: string
  currencyColor?: string
  align?: 'left' | 'center' | 'right'
}

const currency = 'FCFA'

/** An amount with its currency in small letters. */
export function OvMoneyText({
  amount,
  unitPrice,
  size,
  color,
  currencyColor,
  align,
  className,
  style,
  ...rest
}: Props) {
  const figure = amount !== undefined && (unitPrice ? formatUnitPrice : formatMoney)(amount).replace(currency, '')
  const currencySize = Math.min(16, Math.max(11, size * 0.45))
  return (
    <span
      {...rest}
      className={clsx('block truncate figure-(--size)', className)}
      style={{ '--size': size, color, textAlign: align, ...style } as CSSProperties}
    >
      {figure}
      <span
        className="font-semibold tracking-[0.2px]"
        style={{ fontSize: currencySize, color: currencyColor ?? color ?? 'var(--muted)' }}
      >
        {figure ? currency : '\u00a0'}
      </span>
    </span>
  )
}
