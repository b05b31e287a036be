import { type FocusEvent, useRef } from 'react'
import { typeAtCursor } from '../../ui/typeAtCursor'

/** The two fields that are typed into, by the keyboard or by the keypad on the screen: both act where the cursor is. */
export function usePaymentFields() {
  const amount = useRef<HTMLInputElement>(null)
  /** Of the methods that need one. */
  const reference = useRef<HTMLInputElement>(null)
  const last = useRef<HTMLInputElement>(null)
  const withCursor = () => (last.current?.isConnected ? last.current : amount.current)
  return {
    amount,
    reference,
    noteCursor({ target }: FocusEvent) {
      if (target instanceof HTMLInputElement) last.current = target
    },
    /** From a button that was reached by the keyboard. */
    goBack: () => withCursor()?.focus(),
    /** What is typed next takes the place of what stands there. */
    replace(field: HTMLInputElement | null) {
      field?.focus()
      selectAll(field)
    },
    /** The cursor stays where it is. */
    selectAmount: () => selectAll(amount.current),
    type: (text: string) => typeAtCursor(withCursor(), text),
  }
}

const selectAll = (field: HTMLInputElement | null) => field?.setSelectionRange(0, field.value.length)

export type PaymentFields = ReturnType<typeof usePaymentFields>
