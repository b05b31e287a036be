import { type ComponentProps, type FocusEvent, useState } from 'react'
import { largestQuantity, parseQuantityText, wholeNumberText } from '../common/fieldFormat'
import { afterPress } from './afterPress'
import { OvTextField } from './OvTextField'

type Props = Omit<ComponentProps<typeof OvTextField>, 'inputMode'> & {
  /** Of pieces that can't be parted. */
  whole?: boolean
}

/** A quantity, as `parseQuantityText` reads it, with three decimals at most. Typing replaces the old one. */
export function QuantityField({ whole, ...props }: Props) {
  return whole ? <WholeQuantityField {...props} /> : <WeightField {...props} />
}

function WeightField({ onChange, ...props }: Props) {
  function edit(typed: string) {
    const text = /^\d*[.,]?\d{0,3}/.exec(typed.replace(/[^\d.,]/g, ''))?.[0] ?? ''
    if ((parseQuantityText(text) ?? 0) <= largestQuantity) onChange(text)
  }
  return <OvTextField inputMode="decimal" {...props} onChange={edit} data-replaced />
}

/** The form gets digits alone: "12" of "12,00", nothing of "2,5", which stays in the field to be put right. */
function WholeQuantityField({ value, onChange, onBlur, error, ...props }: Props) {
  const [typed, setTyped] = useState('')
  const [isLeft, setLeft] = useState(false)
  const isTyped = typed !== '' && wholeNumberText(typed) === value
  const isUnread = isTyped && value === ''

  function edit(text: string) {
    const figures = text.replace(/[^\d\s.,]/g, '')
    const number = wholeNumberText(figures)
    if (Number(number) > largestQuantity) return
    setTyped(figures)
    onChange(number)
  }
  function leave(event: FocusEvent<HTMLInputElement>) {
    onBlur?.(event)
    if (!isUnread) setTyped('')
    afterPress(() => setLeft(true))
  }
  return (
    <OvTextField
      inputMode="numeric"
      {...props}
      value={isTyped ? typed : value}
      onChange={edit}
      onBlur={leave}
      data-replaced
      data-unread={isUnread || undefined}
      error={error ?? (isUnread && isLeft ? 'Nombre entier' : undefined)}
    />
  )
}
