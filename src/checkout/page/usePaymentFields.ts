import { type FocusEvent, useRef } from 'react'
import { typeAtCursor } from '../../ui/typeAtCursor'

/** The two fields that are typed into. The keypad on the screen is the amount's: a reference has letters too. */
export function usePaymentFields() {
  const amount = useRef<HTMLInputElement>(null)
  /** Of the methods that need one. */
  const reference = useRef<HTMLInputElement>(null)
  const last = useRef<HTMLInputElement>(null)
  return {
    amount,
    reference,
    noteCursor({ target }: FocusEvent) {
      if (target instanceof HTMLInputElement) last.current = target
    },
    /** From a button that was reached by the keyboard. */
    goBack: () => (last.current?.isConnected ? last.current : amount.current)?.focus(),
    /** What is typed next takes the place of what stands there, or of the amount if it comes from the keypad. */
    replace(field: HTMLInputElement | null) {
      selectAll(amount.current)
      field?.focus()
      selectAll(field)
    },
    /** The cursor stays where it is. */
    selectAmount: () => selectAll(amount.current),
    typeAmount(text: string) {
      amount.current?.focus()
      typeAtCursor(amount.current, text)
    },
  }
}

const selectAll = (field: HTMLInputElement | null) => field?.setSelectionRange(0, field.value.length)

export type PaymentFields = ReturnType<typeof usePaymentFields>
