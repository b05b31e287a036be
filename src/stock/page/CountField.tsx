import { type ComponentProps, type RefObject, useRef } from 'react'
import { QuantityField } from '../../ui/QuantityField'
import { useKeptOverCode } from '../../ui/useHandScanner'

/** A quantity as somebody has typed it, and what the page showed then: the shop goes on selling until it is saved. */
export interface Counted {
  text: string
  shown: number
}

interface Props extends Omit<ComponentProps<typeof QuantityField>, 'value' | 'onChange' | 'ref'> {
  /** What stands in the field until somebody types. */
  former: string
  /** The quantity as it is now. */
  shown: number
  counted?: Counted
  onChange: (counted?: Counted) => void
  ref?: RefObject<HTMLInputElement | null>
}

/** How much of something there really is. */
export function CountField({ former, shown, counted, onChange, ref, ...props }: Props) {
  const ownRef = useRef<HTMLInputElement>(null)
  const field = ref ?? ownRef
  const value = counted?.text ?? former
  const count = (text: string) => onChange({ text, shown })
  useKeptOverCode(field, counted, onChange)
  return (
    <QuantityField
      {...props}
      ref={field}
      value={value}
      onChange={text => text !== value && count(text)}
      // The same figure may be counted again, which is no change to React.
      onInput={({ currentTarget }) => currentTarget.value === value && count(value)}
    />
  )
}
