import type { ComponentProps } from 'react'
import { largestQuantity } from '../common/fieldFormat'
import { OvTextField } from './OvTextField'

type Props = Omit<ComponentProps<typeof OvTextField>, 'inputMode' | 'onFocus'> & {
  /** Of pieces that can't be parted: digits alone. */
  whole?: boolean
}

/** A quantity, as `parseQuantityText` reads it. Typing replaces the old one. */
export function QuantityField({ whole, onChange, ...props }: Props) {
  function edit(typed: string) {
    const text = whole ? typed.replace(/\D/g, '') : (/^\d*[.,]?\d{0,3}/.exec(typed.replace(/\s/g, ''))?.[0] ?? '')
    if (Number.parseFloat(text || '0') <= largestQuantity) onChange(text)
  }
  return (
    <OvTextField
      inputMode={whole ? 'numeric' : 'decimal'}
      {...props}
      onChange={edit}
      onFocus={event => event.target.select()}
    />
  )
}
