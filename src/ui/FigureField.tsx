/*
 * Wraps `OvTextField` for whole amounts: each edit is regrouped, checked against the largest
 * amount and only then handed to the caller, who holds the text.
 */
import clsx from 'clsx'
import type { ComponentProps } from 'react'
import { formatAmountInput, largestAmount, parseAmountText, readAmountField } from '../common/fieldFormat'
import { largeFigures } from './largeFigures'
import { OvTextField } from './OvTextField'

type Props = Omit<ComponentProps<typeof OvTextField>, 'inputMode' | 'unit'> & { centred?: boolean }

/** Whole francs that somebody has counted: large figures, grouped as they are typed. Typing replaces the old ones. */
export function FigureField({ value, onChange, centred, error, className, ...props }: Props) {
  // An empty field is no fault. A text that cannot be parsed gives no integer, so it is marked
  // just like a fraction.
  const isUnread = value !== '' && !Number.isInteger(parseAmountText(value))
  function edit(typed: string) {
    const text = formatAmountInput(typed)
    // An edit above the limit is dropped, and the field keeps its previous text.
    if (readAmountField(text) <= largestAmount) onChange(text)
  }
  return (
    <OvTextField
      unit="FCFA"
      inputMode="numeric"
      data-replaced
      {...props}
      value={value}
      onChange={edit}
      data-unread={isUnread || undefined}
      error={error || (isUnread && 'Montant invalide')}
      className={clsx(largeFigures, centred && '[&_input]:text-center [&_input]:figure-36!', className)}
    />
  )
}
