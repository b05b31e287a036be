import type { ComponentProps } from 'react'
import { largestQuantity, parseQuantityText } from '../common/fieldFormat'
import { OvTextField } from './OvTextField'

type Props = Omit<ComponentProps<typeof OvTextField>, 'inputMode'> & {
  /** Of pieces that can't be parted: digits alone. */
  whole?: boolean
}

/** A quantity, as `parseQuantityText` reads it, with three decimals at most. Typing replaces the old one. */
export function QuantityField({ whole, onChange, ...props }: Props) {
  function edit(typed: string) {
    const figures = typed.replace(whole ? /\D/g : /[^\d.,]/g, '')
    const text = /^\d*[.,]?\d{0,3}/.exec(figures)?.[0] ?? ''
    if ((parseQuantityText(text) ?? 0) <= largestQuantity) onChange(text)
  }
  return <OvTextField inputMode={whole ? 'numeric' : 'decimal'} {...props} onChange={edit} data-replaced />
}
