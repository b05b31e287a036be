import type { ComponentProps } from 'react'
import { OvTextField } from '../../ui/OvTextField'

/** A number of days: only digits can be typed. */
export function DaysField({ onChange, ...props }: ComponentProps<typeof OvTextField>) {
  return (
    <OvTextField
      unit="jours"
      inputMode="numeric"
      {...props}
      onChange={text => onChange(text.replace(/\D/g, ''))}
      data-replaced
    />
  )
}
