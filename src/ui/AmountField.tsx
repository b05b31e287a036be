import { type ComponentProps, useState } from 'react'
import { largestAmount, parseAmountText, readAmountField } from '../common/fieldFormat'
import { afterPress } from './afterPress'
import { OvTextField } from './OvTextField'

type Props = Omit<ComponentProps<typeof OvTextField>, 'inputMode' | 'onBlur'> & {
  /** Handed over in coins and notes, of which none is less than a franc. */
  whole?: boolean
}

/** An amount in francs, as `readAmountField` reads it. Typing replaces the old one. */
export function AmountField({ whole, value, onChange, error, ...props }: Props) {
  const [isLeft, setLeft] = useState(false)
  const amount = parseAmountText(value)
  const isUnread = value.trim() !== '' && (amount === null || (whole === true && !Number.isInteger(amount)))
  function edit(typed: string) {
    const text = typed.replace(/[^\d\s.,-]/g, '')
    if (readAmountField(text) <= largestAmount) onChange(text)
  }
  return (
    <OvTextField
      unit="FCFA"
      inputMode="decimal"
      {...props}
      value={value}
      onChange={edit}
      data-replaced
      onBlur={() => afterPress(() => setLeft(true))}
      // "5.000.00" is no amount: its form would take it for nothing. "-" never begins one.
      data-unread={isUnread || undefined}
      error={error ?? (isUnread && (isLeft || value.includes('-')) ? 'Montant invalide' : undefined)}
    />
  )
}
