import type { ComponentProps } from 'react'
import { largestAmount, readAmountField } from '../common/fieldFormat'
import { OvTextField } from './OvTextField'

type Props = Omit<ComponentProps<typeof OvTextField>, 'inputMode' | 'onFocus'>

/** An amount in francs, as `readAmountField` reads it. Typing replaces the old one. */
export function AmountField({ onChange, ...props }: Props) {
  function edit(typed: string) {
    const text = typed.replace(/[^\d\s.,]/g, '')
    if (readAmountField(text) <= largestAmount) onChange(text)
  }
  return (
    <OvTextField unit="FCFA" inputMode="decimal" {...props} onChange={edit} onFocus={event => event.target.select()} />
  )
}
