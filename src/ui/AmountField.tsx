import type { ComponentProps } from 'react'
import { OvTextField } from './OvTextField'

type Props = Omit<ComponentProps<typeof OvTextField>, 'inputMode' | 'onFocus'>

/** For amounts and quantities: typing replaces the old one, and the tablet shows its numeric keys. */
export function AmountField({ onChange, ...props }: Props) {
  return (
    <OvTextField
      inputMode="decimal"
      {...props}
      onChange={text => onChange(text.replace(/[^\d\s.,]/g, ''))}
      onFocus={event => event.target.select()}
    />
  )
}
